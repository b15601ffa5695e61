import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import { type AppSettings, DEFAULT_SETTINGS } from '~common/settings/app-settings';
import { createSerialQueue } from '~/core/async/request-order';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { EpgSourcesReconcileError } from '~/core/epg-sources/epg-source-urls';
import { DateLocalesService } from '~/core/locale/date-locales.service';
import { changesBetween } from '~/core/settings/settings-changes';
import { SettingsService } from '~/core/settings/settings.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { buildSettingsForm, type EditableSettings, sectionToCorrect } from './settings-form';
import { changesInForm, fieldsOf, fillForm, valuesOf } from './settings-form-changes';

/** The form of the settings page. What it holds counts when it is saved; only the theme shows at once. */
@Injectable()
export class SettingsFormService {
  private readonly store = inject(SettingsStore);
  private readonly settings = inject(SettingsService);
  private readonly locales = inject(DateLocalesService);

  readonly form = buildSettingsForm();
  /** The record that the form was last filled from; what differs from it is what the user changed. */
  private readonly filledFrom = signal<AppSettings>(DEFAULT_SETTINGS);
  /** What the storage refused. It is in effect all the same, also when the form was set back by hand. */
  private readonly unstored = signal<readonly (keyof EditableSettings)[]>([]);
  /** The guide did not take over its new sources; saving once more tries again. */
  private readonly isGuideCleanupOpen = signal(false);
  readonly isSaving = signal(false);
  private readonly enqueueSave = createSerialQueue();

  /** The form's content as a signal; disabled fields count too. */
  readonly value = toSignal(this.form.events.pipe(map(() => this.form.getRawValue())), {
    initialValue: this.form.getRawValue(),
  });
  /** The section with the first mistake. */
  readonly sectionToCorrect = toSignal(this.form.events.pipe(map(() => sectionToCorrect(this.form))));
  readonly isValid = computed(() => this.sectionToCorrect() === undefined);
  private readonly changes = computed(() => {
    this.value();
    return changesInForm(this.form, this.filledFrom());
  });
  readonly hasChanges = computed(
    () => Object.keys(this.changes()).length > 0 || this.unstored().length > 0 || this.isGuideCleanupOpen(),
  );
  /** Before that the form shows defaults, which must not be saved. */
  readonly isReady = signal(false);

  constructor() {
    const { theme, remoteControl, remoteControlPort } = this.form.controls;
    theme.valueChanges.subscribe((value) => this.settings.showTheme(value));
    // Its field is hidden then, and nobody could correct it.
    remoteControl.valueChanges.subscribe((isOn) => {
      if (!isOn && remoteControlPort.invalid) remoteControlPort.setValue(this.filledFrom().remoteControlPort);
    });
    // The palette changes settings too.
    effect(() => {
      const settings = this.store.getSettings();
      const isStored = !this.isSaving() && this.store.storageFailure() !== 'save';
      if (!this.isReady() || !isStored) return;
      untracked(() => {
        const news = changesBetween(this.filledFrom(), settings);
        this.takeOver(
          this.filledFrom(),
          fieldsOf(this.form).filter((field) => field in news),
        );
      });
    });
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
  save(): Promise<void> {
    return this.enqueueSave(async () => {
      this.isSaving.set(true);
      try {
        await this.storeChanges();
      } finally {
        this.isSaving.set(false);
      }
    });
  }

  /** Shows the stored settings again, and puts them into effect where others could not be stored. */
  async discard(): Promise<void> {
    if (this.unstored().length > 0) {
      await this.store.updateSettings(pick(this.filledFrom(), this.unstored())).catch(() => undefined);
    }
    this.unstored.set([]);
    this.isGuideCleanupOpen.set(false);
    this.fill();
  }

  private async storeChanges(): Promise<void> {
    const changes = { ...pick(valuesOf(this.form), this.unstored()), ...this.changes() };
    const before = this.filledFrom();
    let guideFailure: unknown;
    try {
      await this.store.updateSettings(changes, { retryEpgCleanup: this.isGuideCleanupOpen() });
    } catch (error) {
      if (!(error instanceof EpgSourcesReconcileError)) {
        this.unstored.set(Object.keys(changes) as (keyof EditableSettings)[]);
        throw error;
      }
      guideFailure = error;
    }
    this.unstored.set([]);
    this.isGuideCleanupOpen.set(guideFailure !== undefined);
    this.takeOver({ ...before, ...changes });
    this.settings.changeTheme(this.store.theme());
    await this.locales.use(this.store.language());
    await this.tellHost();
    if (guideFailure) throw guideFailure;
  }

  private fill(): void {
    const settings = this.store.getSettings();
    fillForm(this.form, settings);
    this.filledFrom.set(settings);
  }

  /** Shows fields as they are now, except for what the user changed since the form held `saved`. */
  private takeOver(saved: AppSettings, fields = fieldsOf(this.form)): void {
    const settings = this.store.getSettings();
    const changed = changesInForm(this.form, saved);
    fillForm(
      this.form,
      settings,
      fields.filter((field) => !(field in changed)),
    );
    this.filledFrom.set(settings);
  }

  /** The host reads its settings from a record of its own: players, window, remote control. */
  private async tellHost(): Promise<void> {
    const { downloadFolder: _, ...settings } = this.store.getSettings();
    const answer = await desktopBridge()?.updateSettings(settings);
    if (answer?.success === false) throw new Error(answer.error ?? 'The host refused the settings');
  }
}

function pick<Field extends keyof EditableSettings>(
  settings: EditableSettings,
  fields: readonly Field[],
): Partial<EditableSettings> {
  return Object.fromEntries(fields.map((field) => [field, settings[field]]));
}
