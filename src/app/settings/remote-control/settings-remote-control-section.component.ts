import { Component, computed, inject, signal } from '@angular/core';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { SettingsFormService } from '../form/settings-form.service';
import { SettingsCheckboxComponent } from '../layout/settings-checkbox.component';
import { SettingsGroupComponent } from '../layout/settings-group.component';
import { SettingsItemComponent } from '../layout/settings-item.component';
import { SettingsTextComponent } from '../layout/settings-text.component';

const logger = createLogger('SettingsRemoteControlSection');

/** Lets phones in the same network control the program, and tells where they find it. */
@Component({
  selector: 'app-settings-remote-control-section',
  template: `
    <app-settings-group
      icon="settings_remote"
      titleKey="SETTINGS.REMOTE_CONTROL"
      subtitleKey="SETTINGS.REMOTE_CONTROL_DESCRIPTION"
    >
      <app-settings-checkbox setting="remote-control" [control]="controls.remoteControl" />
      @if (value().remoteControl) {
        <app-settings-text
          setting="remote-control-port"
          kind="number"
          fieldLabelKey="SETTINGS.PORT_RANGE_LABEL"
          [min]="1"
          [max]="65535"
          [control]="controls.remoteControlPort"
          [error]="portError()"
        />
        @if (addresses().length > 0) {
          <app-settings-item setting="remote-control-url">
            @for (address of addresses(); track address) {
              @let url = 'http://' + address + ':' + value().remoteControlPort;
              <a target="_blank" rel="noopener noreferrer" [href]="url">{{ url }}</a>
            }
          </app-settings-item>
        }
      }
    </app-settings-group>
  `,
  styles: `
    a {
      display: block;
      padding: 4px 0;
      color: var(--tvx-accent);
    }
  `,
  imports: [SettingsCheckboxComponent, SettingsGroupComponent, SettingsItemComponent, SettingsTextComponent],
})
export class SettingsRemoteControlSectionComponent {
  private readonly form = inject(SettingsFormService);
  private readonly translate = injectTranslator();
  protected readonly controls = this.form.form.controls;
  protected readonly value = this.form.value;
  /** Of this computer in its networks. */
  protected readonly addresses = signal<readonly string[]>([]);
  protected readonly portError = computed(() => {
    this.value();
    const { errors } = this.controls.remoteControlPort;
    const failed = ['required', 'min', 'max'].find((check) => errors?.[check]) ?? 'pattern';
    return this.translate(`SETTINGS.PORT_${failed.toUpperCase()}`);
  });

  constructor() {
    askDesktopHost('getLocalIpAddresses')
      .then((addresses) => this.addresses.set(addresses))
      .catch((error: unknown) => logger.warn('Could not read the addresses of this computer:', error));
  }
}
