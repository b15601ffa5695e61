import { computed, inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import { type AppSettings, DEFAULT_SETTINGS } from '~common/settings/app-settings';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { EpgSourcesReconcileError } from '~/core/epg-sources/epg-source-urls';
import { DateLocalesService } from '~/core/locale/date-locales.service';
import { SettingsService } from '~/core/settings/settings.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { buildSettingsForm } from './settings-form';
import { changesInForm, fillForm } from './settings-form-changes';

/** The form of the settings page. What it holds counts when it is saved; only the theme shows at once. */
@Injectable()
export class SettingsFormService {
  private readonly store = inject(SettingsStore);
  private readonly settings = inject(SettingsService);
  private readonly locales = inject(DateLocalesService);

  readonly form = buildSettingsForm();
  /** The record that the form was last filled from; what differs from it is what the user changed. */
  private readonly filledFrom = signal<AppSettings>(DEFAULT_SETTINGS);
  /** The guide did not take over its new sources; saving once more tries again. */
  private readonly isGuideCleanupOpen = signal(false);

  /** The form's content as a signal; disabled fields count too. */
  readonly value = toSignal(this.form.events.pipe(map(() => this.form.getRawValue())), {
    initialValue: this.form.getRawValue(),
  });
  readonly isValid = toSignal(this.form.events.pipe(map(() => !this.form.invalid)), { initialValue: true });
  private readonly changes = computed(() => {
    this.value();
    return changesInForm(this.form, this.filledFrom());
  });
  readonly hasChanges = computed(() => Object.keys(this.changes()).length > 0 || this.isGuideCleanupOpen());
  /** Before that the form shows defaults, which must not be saved. */
  readonly isReady = signal(false);

  constructor() {
    this.form.controls.theme.valueChanges.subscribe((theme) => this.settings.changeTheme(theme));
  }

  /** Never rejects; `storageFailure` of the settings store tells of a failure. */
  async load(): Promise<void> {
    await this.store.loadSettings();
    this.fill();
    this.isReady.set(true);
  }

  /**
   * Stores what was changed, and nothing else. What is typed meanwhile stays a change. Rejects as the settings store
   * does, and with the host's reason when it can't follow.
   */
  async save(): Promise<void> {
    const changes = this.changes();
    const isGuideCleanupOpen = this.isGuideCleanupOpen();
    const before = this.filledFrom();
    try {
      await this.store.updateSettings(changes, { retryEpgCleanup: isGuideCleanupOpen });
      this.isGuideCleanupOpen.set(false);
    } catch (error) {
      if (!(error instanceof EpgSourcesReconcileError)) throw error;
      this.isGuideCleanupOpen.set(true);
      this.takeOver({ ...before, ...changes });
      await this.tellHost();
      throw error;
    }
    this.takeOver({ ...before, ...changes });
    void this.locales.use(this.store.language());
    await this.tellHost();
  }

  /** Shows the stored settings again. What could not be stored is in effect all the same, so it is taken back there too. */
  async discard(): Promise<void> {
    if (this.store.storageFailure() === 'save') {
      const { filledFrom } = this;
      const fields = Object.keys(this.form.controls) as (keyof AppSettings)[];
      const before = Object.fromEntries(fields.map((field) => [field, filledFrom()[field]]));
      await this.store.updateSettings(before).catch(() => undefined);
    }
    this.isGuideCleanupOpen.set(false);
    this.fill();
  }

  private fill(): void {
    const settings = this.store.getSettings();
    fillForm(this.form, settings);
    this.filledFrom.set(settings);
  }

  /** Fills in what another window or a late reading changed, around what the user typed since `saved`. */
  private takeOver(saved: AppSettings): void {
    const settings = this.store.getSettings();
    fillForm(this.form, settings, changesInForm(this.form, saved));
    this.filledFrom.set(settings);
  }

  /** The host reads its settings from a record of its own: players, window, remote control. */
  private async tellHost(): Promise<void> {
    const { downloadFolder: _, ...settings } = this.store.getSettings();
    const answer = await desktopBridge()?.updateSettings?.(settings);
    if (answer?.success === false) throw new Error(answer.error ?? 'The host refused the settings');
  }
}
