/*
 * Loads the account of a source for a dialog and shows the stored record until the portal has
 * answered. The loader first fills the stored signal, then asks the portal; a fresh answer goes
 * before the stored one wherever the account is read. Everything in the template is derived from
 * these two and from the error of the resource. An error takes the place of the content only if
 * there is no account to show; otherwise it becomes a message beside the older data.
 */
import { Component, computed, inject, resource, signal } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';
import { isConnectivityGuardSkip } from '~common/portals/portal-requests';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import { DataService } from '~/core/data/data.service';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';
import type { StalkerAccountInfoData } from '~/navigation/workspace-frame';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { AccountDialogComponent, type AccountMark } from '~/portal/account/account-dialog.component';
import { messageTexts } from '~/widgets/states/message-texts';
import { stalkerFailureTexts, stalkerRefusalText } from '../protocol/stalker-error-texts';
import { accountFacts, sourceNameOf } from './account-facts';
import { StalkerAccountInfoService } from './stalker-account-info.service';
import { normalizeStalkerAccountInfo, type StalkerAccountInfo } from './stalker-account-record';

const TEXTS = 'STALKER.ACCOUNT_INFO';
const STATE_TONES = { active: 'good', expired: 'warning', inactive: undefined } as const;

/** What the portal reports about the account of a source; at first, and without the portal, what it said before. */
@Component({
  selector: 'app-stalker-account-info',
  template: `
    <app-account-dialog
      titleKey="STALKER.ACCOUNT_INFO.TITLE"
      [sourceName]="sourceName"
      [protocol]="protocol"
      [marks]="marks()"
      [message]="message()"
      [isPaused]="isPaused()"
      [figures]="facts().figures"
      [panels]="isKnown() ? facts().panels : []"
      [isLoading]="answer.isLoading()"
      [failure]="failure()"
      (retried)="retry()"
    />
  `,
  imports: [AccountDialogComponent],
})
export class StalkerAccountInfoComponent {
  private readonly playlist = inject<StalkerAccountInfoData>(MAT_DIALOG_DATA).playlist;
  private readonly accounts = inject(StalkerAccountInfoService);
  private readonly playlists = inject(PlaylistsService);
  private readonly requests = inject(DataService);
  private readonly translate = injectTranslator();
  private readonly logger = createLogger('StalkerAccountInfo');

  /**
   * Null until the stored record has been read, and still null if it held nothing or the read
   * failed.
   */
  private readonly stored = signal<StalkerAccountInfo | null>(null);
  /**
   * There are no params, so it runs once at the start and again only through reload().
   */
  protected readonly answer = resource({ loader: () => this.load() });
  /**
   * hasValue() comes first because value() throws once a resource has failed. A null answer does
   * count as a value.
   */
  private readonly fresh = computed(() => (this.answer.hasValue() ? this.answer.value() : null));
  private readonly account = computed(() => this.fresh() ?? this.stored());
  /**
   * True also when the portal answered with null: the panels then show what the source itself
   * tells. While the first load runs with nothing stored it is false and no panels are passed on.
   */
  protected readonly isKnown = computed(() => this.account() !== null || this.answer.hasValue());

  protected readonly isPaused = computed(() => isConnectivityGuardSkip(this.answer.error()?.message));
  /**
   * The counterpart of message: with an error and no account this one speaks, with an error and an
   * account the other does, so they never appear together.
   */
  protected readonly failure = computed(() => {
    const error = this.answer.error();
    if (!error || this.account()) return null;
    return this.isPaused()
      ? messageTexts('PORTALS.REQUESTS_PAUSED', this.translate)
      : stalkerFailureTexts(error, this.translate);
  });
  /** Why what is shown is not new. */
  protected readonly message = computed(() => {
    const error = this.answer.error();
    if (!error || !this.account()) return '';
    if (this.isPaused()) return this.translate('PORTALS.REQUESTS_PAUSED.DESCRIPTION');
    // A refusal that has a text of its own is named; for other errors the general text serves.
    return stalkerRefusalText(error, this.translate) ?? this.text('REFRESH_FAILED');
  });

  protected readonly sourceName = sourceNameOf(this.playlist);
  /**
   * A portal that isn't full puts false in the list, which the filter drops; what remains is
   * 'Stalker' without a separator.
   */
  protected readonly protocol = [
    'Stalker',
    isFullStalkerPortal(this.playlist) && this.text('PORTAL_TYPE_FULL'),
  ]
    .filter(Boolean)
    .join(' · ');
  /**
   * The clock is no signal: the days left are counted when the account or another signal read here
   * changes, not as time passes.
   */
  protected readonly facts = computed(() =>
    accountFacts(this.playlist, this.account(), {
      now: Date.now(),
      translate: this.translate,
    }),
  );
  protected readonly marks = computed((): AccountMark[] => {
    const { state } = this.facts();
    const marks: AccountMark[] = [];
    if (state) marks.push({ text: this.text(state.toUpperCase()), tone: STATE_TONES[state] });
    // Set while the portal is still being asked, after it failed, and also when it answered with
    // null, as the stored account is what is shown in each of these cases.
    if (this.stored() && !this.fresh()) marks.push({ text: this.text('CACHED_BADGE'), tone: 'warning' });
    return marks;
  });

  protected async retry(): Promise<void> {
    // Awaited before the reload, so that the new request goes out after the guard was asked to
    // reset and isn't skipped on account of the earlier failures.
    await requestConnectivityGuardReset(this.requests, this.playlist.portalUrl);
    this.answer.reload();
  }

  private text(name: string): string {
    return this.translate(`${TEXTS}.${name}`);
  }

  private async load(): Promise<StalkerAccountInfo | null> {
    // Comes before the portal request so that there is something to show during the wait. A retry
    // skips it once a record is there, and tries it again if there was none.
    if (!this.stored()) await this.readStored();
    try {
      return await this.accounts.fetchAccountInfo(this.playlist);
    } catch (error) {
      this.logger.error('Failed to fetch account info', error);
      // Thrown again so that the resource ends in its error state, from which failure, message and
      // isPaused are derived.
      throw error;
    }
  }

  private async readStored(): Promise<void> {
    try {
      const playlist = await this.playlists.getPlaylistById(this.playlist._id);
      this.stored.set(normalizeStalkerAccountInfo(playlist?.stalkerAccountInfo));
    } catch (error) {
      // Not passed on: a record that can't be read costs only the preview, and the portal is still
      // asked.
      this.logger.warn('Failed to read cached account info', error);
    }
  }
}
