/*
 * Holds one form while the user moves between sections, fills it, stores it, and asks before
 * changes are lost. The address picks the section, and an unknown one shows the default while the
 * address is put right. Leaving by a route and leaving by way of the unload guard both end in
 * confirmLeaveWithUnsavedChanges, which saves through persistSettings, discards, or refuses. The
 * page also remembers the row last focused, to give the focus back once nothing is unsaved.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
} from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatDialog } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { Router, RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { NoticesService } from '~/core/dialogs/notices.service';
import { isFocusFree } from '~/core/dom/page-state';
import { EpgService } from '~/core/epg/epg.service';
import { EpgSourcesReconcileError } from '~/core/epg-sources/epg-source-urls';
import { SettingsStore } from '~/core/settings/settings.store';
import { UnloadGuardService } from '~/core/unload-guard.service';
import { SettingsFormService } from './form/settings-form.service';
import { SettingsGeneralSectionComponent } from './general/settings-general-section.component';
import { SettingsPlaybackSectionComponent } from './playback/settings-playback-section.component';
import { SettingsEpgSectionComponent } from './epg/settings-epg-section.component';
import { SettingsDashboardSectionComponent } from './dashboard/settings-dashboard-section.component';
import { SettingsTmdbSectionComponent } from './metadata/settings-tmdb-section.component';
import { SettingsParentalLockSectionComponent } from './parental-lock/settings-parental-lock-section.component';
import { SettingsRemoteControlSectionComponent } from './remote-control/settings-remote-control-section.component';
import { SettingsResetSectionComponent } from './reset/settings-reset-section.component';
import { SettingsAboutSectionComponent } from './about/settings-about-section.component';
import { SettingsSearchResultsComponent } from './search/settings-search-results.component';
import { focusRow, SettingsSearchRevealService } from './search/settings-search-reveal.service';
import { SettingsSearchService } from './search/settings-search.service';
import {
  SettingsUnsavedChangesDialogComponent,
  type UnsavedChangesAnswer,
} from './unsaved-changes/settings-unsaved-changes-dialog.component';

const DEFAULT_SECTION = 'general';
const FAILURE = { action: 'CLOSE', error: true, duration: 10_000 };

/** One section of the settings, or what a search finds in all of them, over one form. */
@Component({
  selector: 'app-settings-page',
  templateUrl: './settings-page.component.html',
  styleUrl: './settings-page.component.scss',
  host: { '(focusin)': 'noteRow($event)' },
  providers: [SettingsFormService, SettingsSearchRevealService],
  imports: [
    MatButton,
    MatIcon,
    ReactiveFormsModule,
    RouterLink,
    SettingsGeneralSectionComponent,
    SettingsPlaybackSectionComponent,
    SettingsEpgSectionComponent,
    SettingsDashboardSectionComponent,
    SettingsTmdbSectionComponent,
    SettingsParentalLockSectionComponent,
    SettingsRemoteControlSectionComponent,
    SettingsResetSectionComponent,
    SettingsAboutSectionComponent,
    SettingsSearchResultsComponent,
    TranslatePipe,
  ],
})
export class SettingsPageComponent {
  /** From the address. */
  readonly section = input(DEFAULT_SECTION);

  protected readonly form = inject(SettingsFormService);
  private readonly settings = inject(SettingsStore);
  private readonly notices = inject(NoticesService);
  private readonly dialogs = inject(MatDialog);
  private readonly router = inject(Router);
  private readonly guides = inject(EpgService);

  protected readonly settingsSearch = inject(SettingsSearchService);
  protected readonly reveal = inject(SettingsSearchRevealService);
  /**
   * Read once, when the page is created: the computed values below follow the address, not a later
   * change of capabilities.
   */
  private readonly sections = this.settingsSearch.visibleSections();
  private readonly isKnownSection = computed(() => this.sections.some(({ id }) => id === this.section()));
  /**
   * An address such as 'foo' shows 'general' at once, without waiting for the navigation that
   * corrects it.
   */
  protected readonly activeSection = computed(() =>
    this.isKnownSection() ? this.section() : DEFAULT_SECTION,
  );
  /**
   * Undefined when the form names no section, or one that this device does not show.
   */
  protected readonly sectionToCorrect = computed(() =>
    this.sections.find(({ id }) => id === this.form.sectionToCorrect()),
  );

  /** Of the setting that was used last. */
  private row: HTMLElement | null = null;

  constructor() {
    const endGuard = inject(UnloadGuardService).guard({
      isThere: this.form.hasChanges,
      confirmLoss: () => this.confirmLeaveWithUnsavedChanges(),
    });
    // The guard reads the form of this page, so it has to end with the page.
    inject(DestroyRef).onDestroy(endGuard);
    effect(() => {
      if (!this.isKnownSection()) {
        // Replaces the wrong address in the history; otherwise going back would lead to it and
        // straight here again.
        void this.router.navigate(['/workspace/settings', DEFAULT_SECTION], { replaceUrl: true });
      }
    });
    const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    effect(() => {
      // This and the next line are read only so that the effect runs again when the section or the
      // search changes.
      this.activeSection();
      this.reveal.isSearching();
      page.closest('main')?.scrollTo({ top: 0 });
    });
    // Waits for the rendering, as the buttons are still in the document when hasChanges turns
    // false. The row is a plain field, so focusing another one does not start this again.
    afterRenderEffect({
      write: () => {
        // The buttons that save and discard have gone, and the focus with them.
        if (!this.form.hasChanges() && this.row && isFocusFree(page)) focusRow(this.row);
      },
    });
    // Gives undefined until the form is ready, and the section on show from then on.
    this.reveal.bindReveal(computed(() => (this.form.isReady() ? this.activeSection() : undefined)));
    void this.load();
  }

  protected noteRow({ target }: Event): void {
    // Focus outside of any row keeps the last one; otherwise moving to a button would forget the
    // row to return to.
    this.row = (target as Element).closest<HTMLElement>('[data-setting-id]') ?? this.row;
  }

  /** False when something could not be stored; the user has been told. */
  protected async persistSettings(): Promise<boolean> {
    try {
      // The notice and the guide wait for this: when it fails, neither comes.
      await this.form.save();
    } catch (error) {
      this.reportFailure(error);
      return false;
    }
    this.notices.show('SETTINGS.SETTINGS_SAVED');
    // Read after the save, so it takes what the store holds now. Not awaited, since leaving the
    // page does not depend on the guide.
    void this.guides.fetchEpg(this.settings.epgUrl());
    return true;
  }

  /** Whether the settings may be left; asks when something would be lost. */
  async confirmLeaveWithUnsavedChanges(): Promise<boolean> {
    if (!this.form.hasChanges()) return true;
    // Whether saving is offered is settled as the dialog opens, from the form's validity at that
    // moment.
    const dialog = this.dialogs.open<
      SettingsUnsavedChangesDialogComponent,
      { canSave: boolean },
      UnsavedChangesAnswer
    >(SettingsUnsavedChangesDialogComponent, { width: '440px', data: { canSave: this.form.isValid() } });
    const answer = await firstValueFrom(dialog.afterClosed());
    // A failed save gives false, so the user stays with the form and its changes.
    if (answer === 'save') return this.persistSettings();
    // Cancel, Escape and a click beside the dialog all end here: any answer but the two words
    // means staying.
    if (answer !== 'discard') return false;
    // Awaited, so that the page is not left before the changes are gone.
    await this.form.discard();
    return true;
  }

  private async load(): Promise<void> {
    await this.form.load();
    // The store keeps a failed load as a state, so it is looked up here once loading has ended.
    if (this.settings.storageFailure() === 'load') {
      this.notices.show('SETTINGS.SETTINGS_LOAD_FAILED', FAILURE);
    }
  }

  /**
   * The most specific cause comes first. An error of another kind shows its own message when
   * storage reports no failure; a thrown value that is not an Error gets the general text.
   */
  private reportFailure(error: unknown): void {
    if (error instanceof EpgSourcesReconcileError)
      this.notices.show('SETTINGS.EPG_DATA_CLEAR_FAILED', FAILURE);
    else if (this.settings.storageFailure()) this.notices.show('SETTINGS.SETTINGS_SAVE_FAILED', FAILURE);
    else this.notices.show(error instanceof Error ? error.message : 'SETTINGS.SETTINGS_SAVE_FAILED', FAILURE);
  }
}
