/*
 * Adds playlists from outside and reads stored ones again, and turns what goes wrong into notices.
 * Both ways of adding run through tryToAdd, so a kept list and one that is only opened get the
 * same second try once the user trusts a host. Both ways of refreshing run through readAgain,
 * which marks the lists busy, refreshes them and hands the new records to the store. Errors are
 * logged here and worded by explain; addKept gives the text to its caller, while the other public
 * methods show a notice themselves.
 */
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import { normalizeHost, SECURITY_ERROR_CODES } from '~common/epg/epg-source-reference';
import type { PlaylistMeta, RefreshOutcome } from '~common/playlists/playlist';
import { PRIVATE_HOST } from '~common/portals/portal-requests';
import { redactForLog } from '~common/text/redaction';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { RuntimeService } from '~/core/bridge/runtime.service';
import type { DataRequests, DataService, PLAYLIST_PARSE_PLAYLIST_BY_URL } from '~/core/data/data.service';
import { DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { isProviderUnreachable, UNREACHABLE_KEY } from '~/core/portals/provider-reach';
import { SettingsStore } from '~/core/settings/settings.store';
import { storageFailureKey } from '~/core/storage/storage-failure-key';
import { PlaylistImportService } from '../import/playlist-import.service';
import { PlaylistsService } from '../records/playlists.service';
import { summarizeAutoRefreshOutcome } from '../refresh/auto-refresh-summary';
import { PlaylistBusyService } from '../refresh/playlist-busy.service';
import type { NewM3uSource } from '../storage/playlist-storage';
import { PlaylistActions } from '../store/playlist.actions';

export interface AddOutcome {
  isAdded: boolean;
  /** Why not, to be shown; absent where the user decided so. */
  message?: string;
}

type NewList = DataRequests[typeof PLAYLIST_PARSE_PLAYLIST_BY_URL]['payload'];
type ReadList = DataService['fetchPlaylistFromUrl'];
type Failure = RefreshOutcome['failure'];
/**
 * What explain needs of a list. An add has no record yet and passes the address alone.
 */
type PlaylistOrigin = Pick<PlaylistMeta, 'url' | 'filePath'>;

/** The texts for what a user can do something about, by HTTP status. */
const FAILURE_KEYS: Record<number, string | undefined> = {
  401: 'HOME.URL_UPLOAD.ERROR_401',
  403: 'HOME.URL_UPLOAD.ERROR_403',
  404: 'HOME.URL_UPLOAD.ERROR_404',
  413: 'HOME.URL_UPLOAD.ERROR_413',
  422: 'HOME.SOURCE_FORM.INVALID_PLAYLIST',
};

/** Adds M3U lists by their address and reads stored ones again. Shows what came of it, and never rejects. */
@Injectable({ providedIn: 'root' })
export class PlaylistRequests {
  private readonly logger = createLogger('PlaylistRequests');
  private readonly imports = inject(PlaylistImportService);
  private readonly playlists = inject(PlaylistsService);
  private readonly busy = inject(PlaylistBusyService);
  private readonly store = inject(Store);
  private readonly settings = inject(SettingsStore);
  private readonly runtime = inject(RuntimeService);
  private readonly dialogs = inject(DialogService);
  private readonly notices = inject(NoticesService);
  private readonly translate = injectTranslator();

  /** True when the list was added. One that is not kept comes into the page by the given function. */
  async add(list: NewList, read: ReadList): Promise<boolean> {
    const { url, title, userAgent, isTemporary } = list;
    // A temporary list is read by the given function and goes to the store as temporary. Any other
    // goes to the import service, and the function is not called.
    const { isAdded, message } = isTemporary
      ? await this.tryToAdd(() => this.open(list, read), url)
      : await this.addKept({ url, title, userAgent });
    if (message) this.showError(message);
    return isAdded;
  }

  /** Stores and opens a list, unless it is no longer wanted by then. The caller shows why it could not be added. */
  addKept(source: NewM3uSource, isWanted?: () => boolean): Promise<AddOutcome> {
    return this.tryToAdd(
      () => this.imports.addM3u(source, isWanted),
      'url' in source ? source.url : '',
      isWanted,
    );
  }

  async refresh(playlist: PlaylistMeta): Promise<void> {
    // Filled in by an outcome of 'failed' or by a caught error. Both fall through to the one
    // notice at the end, while the other outcomes are settled inside the try.
    let failure: Failure;
    try {
      // One list in, one outcome out. An empty result would throw while it is taken apart, and end
      // in the catch below.
      const [{ status, failure: reason }] = await this.readAgain([playlist]);
      if (status === 'updated') this.notices.show('HOME.PLAYLISTS.REFRESH_SUCCESS', { duration: 2000 });
      // No notice from here for a skipped list: the store learns that its source was found
      // missing.
      if (status === 'skipped')
        this.store.dispatch(PlaylistActions.playlistFoundMissing({ playlistId: playlist._id }));
      if (status !== 'failed') return;
      failure = reason;
    } catch (error) {
      this.logger.error('Failed to refresh a playlist:', error);
      // Whatever was thrown is read like a failure record. If it has neither status nor code and
      // is no storage failure, explain finds no reason and the general text is shown.
      failure = error as Failure;
    }
    this.showRefreshFailure(playlist, failure);
  }

  /** The lists that refresh by themselves at every start, with one notice for all. */
  async refreshAtStart(playlists: PlaylistMeta[]): Promise<{ outcomes: RefreshOutcome[] } | undefined> {
    try {
      const outcomes = await this.readAgain(playlists);
      // Skipped lists are logged along with the failed ones.
      const others = outcomes.filter(({ status }) => status !== 'updated');
      if (others.length > 0) {
        this.logger.warn(
          'Playlist auto-refresh did not update every playlist:',
          others.map(({ title, status }) => `${title} (${status})`).join(', '),
        );
      }
      // One outcome that failed is explained with its own reason; two or more, a success or an
      // empty result get the summary. `playlists[0]` fits the outcome because a single outcome
      // belongs to a single list.
      const [only, ...more] = outcomes;
      if (more.length === 0 && only?.status === 'failed') this.showRefreshFailure(playlists[0], only.failure);
      else this.showSummary(outcomes);
      return { outcomes };
    } catch (error) {
      this.logger.error('Playlist auto-refresh failed:', error);
      // Nothing is known of the single lists after such an error, so each of them counts as failed
      // in the summary. The caller gets undefined instead of outcomes.
      this.showSummary(playlists.map(() => ({ status: 'failed' })));
      return undefined;
    }
  }

  /**
   * Runs `add` once, and a second time only if the certificate of a host was the obstacle and the
   * user accepts that host. So `add` has to be able to start from the beginning again. For
   * example, the first run fails on the certificate, the user agrees, and the second run meets a
   * 404: that is explained as an ordinary failure, without another question.
   */
  private async tryToAdd(
    add: () => Promise<boolean>,
    url: string,
    isWanted: () => boolean = () => true,
  ): Promise<AddOutcome> {
    try {
      return { isAdded: await add() };
    } catch (error) {
      const host = this.hostToTrust(error, url);
      if (!host) return this.explainAddFailure(error, url);
      // Asked before the dialog opens, so that no question appears about a list that is no longer
      // wanted. Neither way out has a message, which callers take as nothing to show.
      if (!isWanted() || !(await this.offerTrust(host))) return { isAdded: false };
    }
    try {
      return { isAdded: await add() };
    } catch (error) {
      return this.explainAddFailure(error, url);
    }
  }

  private async readAgain(playlists: PlaylistMeta[]): Promise<RefreshOutcome[]> {
    // Marked before anything is awaited and released in `finally`; otherwise an error would leave
    // the lists busy.
    const release = this.busy.mark(playlists.map(({ _id }) => _id));
    try {
      // Asked for at each run and not kept, so that a host trusted since the last run counts.
      const trust = this.settings.getTrustOptions();
      const refresh = await this.playlists.refreshPlaylists(playlists, trust);
      // Dispatched before the outcomes are returned: the store has been given the new records when
      // the notice of success appears.
      this.store.dispatch(PlaylistActions.updateManyPlaylists({ playlists: refresh.playlists }));
      return refresh.outcomes;
    } finally {
      release();
    }
  }

  private async open({ url, title, userAgent }: NewList, read: ReadList): Promise<boolean> {
    const list = await read(url, userAgent);
    // ' Mine ' becomes 'Mine'. A title of blanks becomes empty, counts as none, and the list keeps
    // the names it was read with.
    const name = title?.trim();
    // What the user entered follows the list and so replaces its values. Where a name or user
    // agent is missing, no property is added, as an undefined one would wipe out what the list
    // brought.
    const playlist = {
      ...list,
      ...(name && { title: name, filename: name }),
      ...(userAgent && { userAgent }),
    };
    // Nothing waits for the store, so true means that the list was read and handed over.
    this.store.dispatch(PlaylistActions.handleAddingPlaylistByUrl({ playlist, isTemporary: true }));
    return true;
  }

  /** The host whose certificate is the obstacle. A browser trusts nobody at our word. */
  private hostToTrust(error: unknown, url: string): string | undefined {
    // Anything can be thrown, null included. The empty object makes such an error one without a
    // code, which leads to no question about trust.
    const { code, host } = (error ?? {}) as { code?: unknown; host?: string };
    if (!this.runtime.isDesktopShell || code !== SECURITY_ERROR_CODES.InvalidTlsCertificate) return undefined;
    // The host that the error names goes before that of the address, as the two may differ. It is
    // normalized because offerTrust compares it with the stored ones.
    return normalizeHost(host ?? new URL(url).hostname);
  }

  private async offerTrust(host: string): Promise<boolean> {
    // Turns the two callbacks of the dialog into one answer. The add waits here until one of them
    // is called.
    const accepted = await new Promise<boolean>((resolve) => {
      this.dialogs.openConfirmDialog({
        title: this.translate('EPG.TRUST_TLS_HOST_TITLE'),
        message: this.translate('EPG.TRUST_TLS_HOST_WARNING'),
        confirmLabel: 'EPG.TRUST_TLS_HOST',
        cancelLabel: 'CANCEL',
        onConfirm: () => resolve(true),
        onCancel: () => resolve(false),
      });
    });
    if (!accepted) return false;
    // The stored hosts are normalized too, so the set holds a host once even if it was stored in
    // another spelling.
    const hosts = new Set([...this.settings.trustedInsecureTlsHosts().map(normalizeHost), host]);
    const trust = { trustedInsecureTlsHosts: [...hosts] };
    // In effect from now on, also when it can't be stored: the settings tell of that. The host has a copy of its own.
    await Promise.allSettled([this.settings.updateSettings(trust), desktopBridge()?.updateSettings(trust)]);
    // Reached also when both updates reject, since `allSettled` waits for them without rejecting.
    // The add is then tried again.
    return true;
  }

  private explainAddFailure(error: unknown, url: string): AddOutcome {
    this.logger.error('Failed to add a playlist:', error);
    // Without a file path in the origin, the text about an unreadable file can't come up for an
    // add.
    const message = this.explain(error as Failure, { url }) ?? this.translate('HOME.SOURCE_FORM.ADD_FAILED');
    return { isAdded: false, message };
  }

  private showRefreshFailure(playlist: PlaylistMeta, failure: Failure): void {
    const reason = this.explain(failure, playlist);
    if (!reason) return this.showError(this.translate('HOME.PLAYLISTS.REFRESH_FAILED'));
    this.showError(this.translate('HOME.PLAYLISTS.REFRESH_XTREAM_FAILED', { reason }), 10_000);
  }

  /** Undefined where the failure doesn't tell why. */
  private explain(failure: Failure, { url, filePath }: PlaylistOrigin): string | undefined {
    // The order matters from here on: storage, private host, wrong login, the table by status, and
    // last the request itself. The first that fits gives the text.
    const storageKey = storageFailureKey(failure);
    if (storageKey) return this.translate(storageKey);
    const { status = 0, code } = failure ?? {};
    if (code === PRIVATE_HOST)
      return this.translate('HOST.NOT_ALLOWED', { host: URL.parse(url ?? '')?.host });
    // An address that redaction changes holds something to hide, which is taken for a login. So a
    // 401 for an address with a password in it speaks of the account, and a 401 for a plain
    // address gets ERROR_401.
    const isLoginWrong = status === 401 && !!url && redactForLog(url) !== url;
    const key = isLoginWrong
      ? 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST.INACTIVE'
      : (FAILURE_KEYS[status] ?? (url && requestFailureKey(status, code)));
    // No text by status, and none by address. A code together with a file path still tells that
    // the file couldn't be read.
    if (!key) return code && filePath && this.translate('HOST.FILE_UNREADABLE', { path: filePath });
    const text = this.translate(key);
    // In the web version the code is added in brackets, as in 'text (ENOTFOUND)'.
    return code && !this.runtime.isDesktopShell ? `${text} (${code})` : text;
  }

  private showError(text: string, duration = 5000): void {
    this.notices.show(text, { action: 'CLOSE', duration, error: true });
  }

  private showSummary(outcomes: Pick<RefreshOutcome, 'status'>[]): void {
    const { messageKey, params, isError } = summarizeAutoRefreshOutcome({ outcomes });
    this.notices.show(
      messageKey,
      isError ? { params, action: 'CLOSE', duration: 6000, error: true } : { params, duration: 2000 },
    );
  }
}

/** Why the address of a list gave nothing, as the key of a text. */
function requestFailureKey(status: number, code: string | undefined): string | undefined {
  // With neither of them explain has nothing to go by, and its callers use their general texts.
  if (!status && !code) return undefined;
  // The certificate has a text of its own and is looked at first. After it a numeric code goes
  // before the status: '502' gives 502, while 'ENOTFOUND' gives NaN and leaves the status in
  // place.
  if (code === SECURITY_ERROR_CODES.InvalidTlsCertificate)
    return 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST.TLS_ERROR';
  // Of a provider's answer the web backend gives the status as the code, with one of its own.
  return isProviderUnreachable({ status: Number(code) || status, code })
    ? UNREACHABLE_KEY
    : 'HOME.URL_UPLOAD.ERROR_FETCH_FAILED';
}
