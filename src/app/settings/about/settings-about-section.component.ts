/*
 * Shows the running version and compares it with the newest published one. The newest release is
 * asked for once, when the section is made, and arrives as a signal; the comparison follows from
 * it. The update panel depends on whether the runtime supports self-updates.
 */
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { catchError, EMPTY } from 'rxjs';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { DataService } from '~/core/data/data.service';
import { injectTranslator } from '~/core/locale/translator';
import { SettingsService } from '~/core/settings/settings.service';
import { SettingsGroupComponent } from '../layout/settings-group.component';
import { SettingsItemComponent } from '../layout/settings-item.component';
import { AppUpdatePanelComponent } from './app-update-panel.component';

/** What the program is, which version runs, and whose data it shows. */
@Component({
  selector: 'app-settings-about-section',
  templateUrl: './settings-about-section.component.html',
  styleUrl: './settings-about-section.component.scss',
  imports: [AppUpdatePanelComponent, SettingsGroupComponent, SettingsItemComponent, TranslatePipe],
})
export class SettingsAboutSectionComponent {
  private readonly settings = inject(SettingsService);
  private readonly translate = injectTranslator();
  protected readonly version = inject(DataService).getAppVersion();
  protected readonly canUpdate = inject(RuntimeService).supportsSelfUpdate;
  /** Unknown while no releases are published, or their list can't be read. */
  private readonly newestRelease = toSignal(this.settings.getAppVersion().pipe(catchError(() => EMPTY)));
  /**
   * Empty until a release is known, and it stays so after a failed request, because the error is
   * turned into a stream that ends without a value. If the running 1.2.0 counts as outdated
   * against 1.3.0, the text is the translated notice followed by ': 1.3.0'; otherwise it says that
   * this is the latest.
   */
  protected readonly comparison = computed(() => {
    const newest = this.newestRelease();
    if (newest === undefined) return '';
    return this.settings.isVersionOutdated(this.version, newest)
      ? `${this.translate('SETTINGS.NEW_VERSION_AVAILABLE')}: ${newest}`
      : this.translate('SETTINGS.LATEST_VERSION');
  });
}
