/*
 * Edits the addresses of the programme guides and the way guides are shown, through the shared
 * settings form. Refreshing and clearing go straight to the desktop host instead. Refreshing takes
 * the addresses from the form as it stands, saved or not, and clearing ends with a refresh, so
 * that the guides fill up again. A flag keeps two clearings from running at once.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { EpgViewMode } from '~common/settings/app-settings';
import { redactForLog } from '~common/text/redaction';
import { DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { normalizeUrlList } from '~/core/epg-sources/epg-source-urls';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { formatEpgSourceDisplayUrl } from '~/epg/imports/epg-source-display-url';
import { EpgSourceStatusComponent } from '~/epg/imports/epg-source-status.component';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { GuideSourceFieldComponent } from '~/sources/forms/guide-source-field.component';
import { createGuideControl } from '~/sources/forms/source-fields';
import { SettingsFormService } from '../form/settings-form.service';
import { SettingsCheckboxComponent } from '../layout/settings-checkbox.component';
import type { SettingsChoiceOption } from '../layout/settings-choice-option';
import { SettingsChoiceComponent } from '../layout/settings-choice.component';
import { SettingsGroupComponent } from '../layout/settings-group.component';
import { SettingsItemComponent } from '../layout/settings-item.component';
import { SettingsTextComponent } from '../layout/settings-text.component';

const EPG_VIEW_MODE_OPTIONS: readonly SettingsChoiceOption<EpgViewMode>[] = [
  { value: 'timeline', icon: 'view_timeline', labelKey: 'SETTINGS.EPG_VIEW_MODE_TIMELINE' },
  { value: 'list', icon: 'view_list', labelKey: 'SETTINGS.EPG_VIEW_MODE_LIST' },
];

const logger = createLogger('SettingsEpgSection');

/** The programme guides for all sources and how they are shown. Refreshing and clearing act at once. */
@Component({
  selector: 'app-settings-epg-section',
  templateUrl: './settings-epg-section.component.html',
  styleUrl: './settings-epg-section.component.scss',
  imports: [
    EpgSourceStatusComponent,
    GuideSourceFieldComponent,
    MatButton,
    MatIcon,
    SettingsCheckboxComponent,
    SettingsChoiceComponent,
    SettingsGroupComponent,
    SettingsItemComponent,
    SettingsTextComponent,
    TranslatePipe,
  ],
})
export class SettingsEpgSectionComponent {
  private readonly settings = inject(SettingsStore);
  private readonly dialogs = inject(DialogService);
  private readonly notices = inject(NoticesService);
  private readonly translate = injectTranslator();
  private readonly form = inject(SettingsFormService);
  protected readonly lock = inject(ParentalLockService);
  protected readonly controls = this.form.form.controls;

  protected readonly viewModes = EPG_VIEW_MODE_OPTIONS;
  /**
   * Computed, so the text is worked out when it is first read and then kept until a signal behind
   * it changes.
   */
  protected readonly offsetError = computed(() => this.translate('SETTINGS.EPG_OFFSET_ERROR'));
  protected readonly examples = [
    'https://example.com/guide.xml.gz',
    '/home/you/epg/guide.xml',
    'C:\\epg\\guide.xml.gz',
    'file:///home/you/epg/guide.xml',
  ];
  /**
   * True from the start of a clearing until it has succeeded or failed; the refresh that follows
   * is not covered.
   */
  protected readonly isClearing = signal(false);
  /** The fields of the sources, with what stands in each. */
  protected readonly sources = computed(() => {
    // Read only to be tracked. The list of controls and their values are plain properties, so
    // without this line the result would not change when a field is edited, added or removed.
    this.form.value();
    return this.controls.epgUrl.controls.map((control) => ({ control, url: control.value.trim() }));
  });
  /**
   * Fields with nothing but blanks do not count, since the addresses were trimmed above.
   */
  protected readonly hasSources = computed(() => this.sources().some(({ url }) => url !== ''));

  protected readonly shortNameOf = formatEpgSourceDisplayUrl;

  /** A login gives away all of its source. One that is being typed in is known already. */
  protected isWithheld(url: string): boolean {
    // All three must hold: the lock is active, the address is among the stored ones, and redaction
    // would change it, which means that it carries something secret. Once a stored address is
    // edited, it no longer matches and is shown as typed.
    return this.lock.active() && this.settings.epgUrl().includes(url) && redactForLog(url) !== url;
  }

  /**
   * Changes the form only; the new field counts as a source once something is typed into it.
   */
  protected add(): void {
    this.controls.epgUrl.push(createGuideControl());
  }

  /**
   * Starts one request for each address and waits for none. Each has its own catch, so a guide
   * that fails does not hold up the others. The trust options are read once and are the same for
   * the whole round.
   */
  protected refreshAll(): void {
    const trust = this.settings.getTrustOptions();
    for (const url of normalizeUrlList(this.form.value().epgUrl)) {
      // The panel of running imports tells how each one goes.
      askDesktopHost('forceFetchEpg', url, trust).catch((error: unknown) =>
        logger.warn('Refresh failed:', error),
      );
    }
  }

  protected confirmAndClear(): void {
    this.dialogs.openConfirmDialog({
      title: this.translate('SETTINGS.CLEAR_EPG_DIALOG.TITLE'),
      message: this.translate('SETTINGS.CLEAR_EPG_DIALOG.MESSAGE'),
      // The promise may be dropped, because the clearing handles its own failures.
      onConfirm: () => void this.clear(),
    });
  }

  private async clear(): Promise<void> {
    // The dialog can be confirmed again while the host is still at work; the second call then ends
    // here without a notice.
    if (this.isClearing()) return;
    this.isClearing.set(true);
    try {
      const answer = await askDesktopHost('clearEpgData');
      // The host may report failure in its answer instead of rejecting. Throwing here brings both
      // cases to the same log entry and notice, and skips the refresh.
      if (answer?.success === false) throw new Error('The host could not clear the guide');
      this.notices.show('SETTINGS.EPG_DATA_CLEARED');
      // Comes after the clearing, as guides fetched earlier could be wiped along with the old
      // data. It returns at once, so the flag is lowered while imports may still run.
      this.refreshAll();
    } catch (error) {
      logger.error('Failed to clear EPG data:', error);
      this.notices.show('SETTINGS.EPG_DATA_CLEAR_FAILED', { action: 'CLOSE', error: true });
    } finally {
      // In `finally`, so that a failed clearing can be tried again.
      this.isClearing.set(false);
    }
  }
}
