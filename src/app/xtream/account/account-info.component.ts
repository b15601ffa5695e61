/*
 * Loads the account report of one Xtream playlist and reshapes it for a dialog component that gets
 * everything through inputs and hands back only a wish to retry. One resource holds the answer,
 * and the signals for marks, figures, panels and headings derive from it, so a reload refreshes
 * them together. A failed load leaves the account null, which empties marks and panels, while the
 * playlist's own name and the counts handed in with the dialog's data stay available. The failure
 * text comes from the error of that same resource.
 */
import { Component, computed, inject, resource } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';
import { isConnectivityGuardSkip } from '~common/portals/portal-requests';
import { XtreamRefusal } from '~common/portals/xtream-list';
import { firstText } from '~common/text/loose-values';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import { DataService } from '~/core/data/data.service';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import type { XtreamAccountInfoData } from '~/navigation/workspace-frame';
import { xtreamAccountHealth } from '~/playlists/xtream/account-health';
import { xtreamAccountOf } from '~/playlists/xtream/xtream-account-of';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import {
  AccountDialogComponent,
  type AccountFact,
  type AccountFigure,
  type AccountMark,
  type AccountPanel,
} from '~/portal/account/account-dialog.component';
import { messageTexts } from '~/widgets/states/message-texts';
import { blockReasonTexts } from '../import/block-reason-text';
import { importFailureReason } from '../import/import-failure';
import { textOrDash, xtreamAccountFacts } from './account-facts';

const TEXTS = 'XTREAM.ACCOUNT_INFO';
/** Servers answer in English. What else they say stays as it is. */
const STATUS_KEYS: Partial<Record<string, string>> = {
  active: 'STALKER.ACCOUNT_INFO.ACTIVE',
  expired: 'STALKER.ACCOUNT_INFO.EXPIRED',
  inactive: 'STALKER.ACCOUNT_INFO.INACTIVE',
};

/** What the server of an Xtream source reports about its account. */
@Component({
  selector: 'app-account-info',
  template: `
    <app-account-dialog
      titleKey="XTREAM.ACCOUNT_INFO.TITLE"
      [sourceName]="sourceName()"
      [protocol]="protocol()"
      [marks]="marks()"
      [message]="message()"
      [figures]="figures()"
      [panels]="panels()"
      [isLoading]="answer.isLoading()"
      [isPaused]="isPaused()"
      [failure]="failure()"
      (retried)="retry()"
    />
  `,
  imports: [AccountDialogComponent],
})
export class AccountInfoComponent {
  private readonly data = inject<XtreamAccountInfoData>(MAT_DIALOG_DATA);
  private readonly api = inject(XtreamApiService);
  private readonly requests = inject(DataService);
  private readonly translate = injectTranslator();
  private readonly logger = createLogger('XtreamAccountInfo');

  /**
   * Has no params, so it loads once on creation and again only when retry() calls reload().
   */
  protected readonly answer = resource({ loader: () => this.load() });
  /**
   * Asks hasValue() first because reading the value of a failed resource can throw. Everything
   * derived from this signal sees null until an answer has come, and after a failure.
   */
  private readonly account = computed(() => (this.answer.hasValue() ? this.answer.value() : null));
  /**
   * A request that the connectivity guard skipped arrives as an ordinary error and is known by its
   * message alone, so load() has to pass errors on unchanged.
   */
  protected readonly isPaused = computed(() => isConnectivityGuardSkip(this.answer.error()?.message));
  /**
   * The pause is told apart first, since a skipped request says nothing about the account. Every
   * other error is turned into a reason, including the refusal and the missing login that load()
   * throws itself.
   */
  protected readonly failure = computed(() => {
    const error = this.answer.error();
    if (!error) return null;
    return this.isPaused()
      ? messageTexts('PORTALS.REQUESTS_PAUSED', this.translate)
      : blockReasonTexts(importFailureReason(error, 'unavailable'), this.translate);
  });

  /**
   * An empty object takes the place of a missing account, so figures can read the facts while
   * loading and after a failure.
   */
  private readonly facts = computed(() => xtreamAccountFacts(this.account() ?? {}));
  /**
   * The playlist's own title or file name comes first, so the heading does not change when the
   * answer arrives. The server's url and the user name count only for a playlist that has neither.
   */
  protected readonly sourceName = computed(() => {
    const { title, filename } = this.data.playlist;
    const { user_info, server_info } = this.account() ?? {};
    const given = sanitizePlaylistTitle(firstText(title, filename));
    return textOrDash(firstText(given, server_info?.url, user_info?.username));
  });
  /**
   * A server reporting "http" and "Europe/Paris" gives "http · Europe/Paris"; without a timezone
   * the filter leaves just "http". Without any server_info the text is empty, so that the default
   * "Xtream" does not stand there alone.
   */
  protected readonly protocol = computed(() => {
    const { server_info } = this.account() ?? {};
    const names = [firstText(server_info?.server_protocol, 'Xtream'), firstText(server_info?.timezone)];
    return server_info ? names.filter(Boolean).join(' · ') : '';
  });
  /**
   * Lower case lets "Active" and "ACTIVE" find the same key. A word without a key, such as
   * "Banned", is shown in the server's own spelling.
   */
  private readonly status = computed(() => {
    const given = textOrDash(this.account()?.user_info?.status);
    const key = STATUS_KEYS[given.toLowerCase()];
    return key ? this.translate(key) : given;
  });
  /**
   * The tone follows isActive from the facts and not the status text, so a status word without a
   * translation gets one too. Before an answer there are no marks, as nothing is known about the
   * account yet.
   */
  protected readonly marks = computed((): AccountMark[] => {
    const account = this.account();
    if (!account) return [];
    const { isActive, isTrial } = this.facts();
    return [
      { text: this.status(), tone: isActive ? 'good' : 'bad' },
      ...(isTrial ? [{ text: this.translate(`${TEXTS}.TRIAL_ACCOUNT`), tone: 'warning' as const }] : []),
    ];
  });
  protected readonly message = computed(() => firstText(this.account()?.user_info?.message));

  /**
   * Only the connections come from the server's answer. The other counts were handed to the
   * dialog, so the list keeps its four entries while loading and after a failure.
   */
  protected readonly figures = computed((): AccountFigure[] => {
    const { connections, connectionUsage } = this.facts();
    const { liveStreamsCount, vodStreamsCount, seriesCount } = this.data;
    const count = (icon: string, key: string, value: unknown): AccountFigure => ({
      icon,
      labelKey: `${TEXTS}.${key}`,
      value: textOrDash(value),
    });
    return [
      { ...count('bolt', 'ACTIVE_CONNECTIONS', connections), usage: connectionUsage },
      count('live_tv', 'LIVE_TV', liveStreamsCount),
      count('movie', 'MOVIES', vodStreamsCount),
      count('tv', 'TV_SERIES', seriesCount),
    ];
  });

  /**
   * Either half of the answer may be missing, hence the optional access throughout. Absent values
   * still get their row, filled in by textOrDash, so the panels keep the same rows for each
   * server.
   */
  protected readonly panels = computed((): AccountPanel[] => {
    const account = this.account();
    if (!account) return [];
    const { user_info: user, server_info: server } = account;
    const facts = this.facts();
    // The look is spread last and would win over the label and value; the calls below use it only
    // for tone and isCode.
    const fact = (key: string, value: unknown, look?: Partial<AccountFact>): AccountFact => ({
      labelKey: `${TEXTS}.${key}`,
      value: textOrDash(value),
      ...look,
    });
    // An inactive status gets no tone here, while the mark for it turns bad. An empty list of
    // formats becomes a single dash, and each port keeps its protocol in front even when its
    // number is missing.
    return [
      {
        headingKey: `${TEXTS}.USER_INFO`,
        title: textOrDash(user?.username),
        facts: [
          fact('STATUS', this.status(), { tone: facts.isActive ? 'good' : undefined }),
          fact('USERNAME', user?.username, { isCode: true }),
          fact('ACTIVE_CONNECTIONS', facts.connections),
          fact('CREATED', facts.created),
          fact('EXPIRES', facts.expires),
          fact('TRIAL_ACCOUNT', this.translate(`${TEXTS}.${facts.isTrial ? 'YES' : 'NO'}`), {
            tone: facts.isTrial ? 'warning' : undefined,
          }),
        ],
        list: {
          labelKey: `${TEXTS}.ALLOWED_FORMATS`,
          values: facts.formats.length > 0 ? facts.formats : ['-'],
        },
      },
      {
        headingKey: `${TEXTS}.SERVER_INFO`,
        title: textOrDash(server?.url),
        facts: [
          fact('URL', server?.url, { isCode: true }),
          fact('PROTOCOL', server?.server_protocol),
          fact('TIMEZONE', server?.timezone),
          fact('SERVER_TIME', server?.time_now, { isCode: true }),
        ],
        list: {
          labelKey: `${TEXTS}.PORTS`,
          values: [
            `HTTP ${textOrDash(server?.port)}`,
            `HTTPS ${textOrDash(server?.https_port)}`,
            `RTMP ${textOrDash(server?.rtmp_port)}`,
          ],
        },
      },
    ];
  });

  protected async retry(): Promise<void> {
    // The reset has to finish before the reload, or the guard could skip the new request as well
    // and the dialog would stay paused.
    await requestConnectivityGuardReset(this.requests, this.data.playlist.serverUrl);
    this.answer.reload();
  }

  /**
   * Rejects instead of answering null, because the resource turns a rejection into the error that
   * isPaused and failure read. A playlist without a login fails before any request is made, and
   * outside the try, so that case is not logged here.
   */
  private async load() {
    const account = xtreamAccountOf(this.data.playlist);
    if (!account) throw new Error('The source has no login');
    try {
      // The catch below logs every failure of this call, so the request is told not to log it too.
      const answer = await this.api.getAccountInfo(account, { suppressErrorLog: true });
      // Of an account whose login they refuse, servers tell nothing.
      if (xtreamAccountHealth(answer).reason === 'auth') throw new XtreamRefusal('xtream-inactive');
      return answer;
    } catch (error) {
      this.logger.error('Failed to fetch account info', error);
      // Without this the resource would count as loaded, with undefined as its value, and no
      // failure would be shown.
      throw error;
    }
  }
}
