/*
 * Switches the remote control, sets its port and lists a link for each address of this computer,
 * with a QR code on request. The switch and the port live in the shared settings form, while the
 * addresses and a possible problem come from the desktop host. The addresses are asked for once,
 * the problem again after each save. The links are built from the port in the form and are hidden
 * while that port is not valid.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { HostTextPipe } from '~/core/locale/host-text';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { SettingsFormService } from '../form/settings-form.service';
import { SettingsCheckboxComponent } from '../layout/settings-checkbox.component';
import { SettingsGroupComponent } from '../layout/settings-group.component';
import { SettingsItemComponent } from '../layout/settings-item.component';
import { SettingsTextComponent } from '../layout/settings-text.component';
import { QrCodeComponent } from './qr-code.component';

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
        >
          @if (problem(); as text) {
            <p settingsNote role="status">{{ text | hostText }}</p>
          }
        </app-settings-text>
        @if (addresses().length > 0 && controls.remoteControlPort.valid) {
          <app-settings-item setting="remote-control-url" [isWide]="true">
            @for (address of addresses(); track address) {
              @let url = 'http://' + address + ':' + value().remoteControlPort;
              <div class="address">
                <a target="_blank" rel="noopener noreferrer" [href]="url">{{ url }}</a>
                <button
                  matIconButton
                  type="button"
                  [matTooltip]="'SETTINGS.SHOW_QR_CODE' | translate"
                  [attr.aria-label]="('SETTINGS.SHOW_QR_CODE' | translate) + ' ' + url"
                  [attr.aria-expanded]="visibleQrCodeIp() === address"
                  (click)="toggleQrCode(address)"
                >
                  <mat-icon>qr_code_2</mat-icon>
                </button>
              </div>
              @if (visibleQrCodeIp() === address) {
                <app-qr-code [text]="url" />
              }
            }
          </app-settings-item>
        }
      }
    </app-settings-group>
  `,
  styles: `
    .address {
      display: flex;
      gap: 8px;
      align-items: center;
    }

    app-qr-code {
      margin: 4px 0 12px;
    }

    a {
      color: var(--tvx-accent);
    }
  `,
  imports: [
    HostTextPipe,
    MatIcon,
    MatIconButton,
    MatTooltip,
    QrCodeComponent,
    SettingsCheckboxComponent,
    SettingsGroupComponent,
    SettingsItemComponent,
    SettingsTextComponent,
    TranslatePipe,
  ],
})
export class SettingsRemoteControlSectionComponent {
  private readonly form = inject(SettingsFormService);
  private readonly translate = injectTranslator();
  protected readonly controls = this.form.form.controls;
  protected readonly value = this.form.value;
  /** Of this computer in its networks. */
  protected readonly addresses = signal<readonly string[]>([]);
  /**
   * Holds one address at most, so opening a second code closes the first.
   */
  protected readonly visibleQrCodeIp = signal<string | null>(null);
  protected readonly portError = computed(() => {
    // Read for the dependency alone: the errors of the control are no signal, and the message
    // would otherwise not follow the typing.
    this.value();
    const { errors } = this.controls.remoteControlPort;
    // The first failed check in this order names the message. A port of 70000 fails only max and
    // gives SETTINGS.PORT_MAX. What none of the three explains gets SETTINGS.PORT_PATTERN, and so
    // does a control without errors.
    const failed = ['required', 'min', 'max'].find((check) => errors?.[check]) ?? 'pattern';
    return this.translate(`SETTINGS.PORT_${failed.toUpperCase()}`);
  });

  /**
   * The last answer of the host, undefined until one has come. It is kept while the form has
   * changes and merely not shown then.
   */
  private readonly hostProblem = signal<string | undefined>(undefined);
  /** The host tries only what is saved. */
  protected readonly problem = computed(() => (this.form.hasChanges() ? undefined : this.hostProblem()));

  constructor() {
    effect(() => {
      // Reading the signal here makes the effect run again when a save starts and when it ends.
      // The start is skipped, so the host is asked once at the beginning and then after each save,
      // when it can know the new values. If the request fails, the last known problem stays.
      if (this.form.isSaving()) return;
      askDesktopHost('getRemoteControlProblem')
        .then((problem) => this.hostProblem.set(problem))
        .catch((error: unknown) => logger.warn('Could not ask for the remote control:', error));
    });
    // When this fails the list stays empty, and the template leaves out the whole row of links.
    askDesktopHost('getLocalIpAddresses')
      .then((addresses) => this.addresses.set(addresses))
      .catch((error: unknown) => logger.warn('Could not read the addresses of this computer:', error));
  }

  /**
   * A click on the address that is open closes it, a click on another moves the code there.
   */
  protected toggleQrCode(address: string): void {
    this.visibleQrCodeIp.update((visible) => (visible === address ? null : address));
  }
}
