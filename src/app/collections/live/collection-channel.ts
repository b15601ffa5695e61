import { computed, DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { Subject } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import type { ResolvedPlayback } from '~common/playback-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { showPlaybackFailure } from '~/core/portals/playback-failure';
import { hasSameContent } from '~/core/same-content';
import { SettingsStore } from '~/core/settings/settings.store';
import { isDashUrl } from '~/core/text/stream-container';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { RecentDataService } from '~/library/collections/recent-data.service';
import { HistoryGate } from '~/library/history/history-gate';
import { isLockedLibraryItem } from '~/library/parental-lock/item-lock';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import { AccountStreams } from '~/player/external/account-streams.service';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';
import { DesktopStreamHeaders } from '~/player/playback/desktop-stream-headers.service';
import { buildPlaybackSessionKey } from '~/player/playback/playback-session-key';
import { FreshStreams } from '~/player/playback/stream-renewal';
import { isRadioChannel } from '~/playlists/channels/channel-kind';
import { isRadioItem, type LiveItemDetail } from '../resolver/channel-resolver';
import { StreamResolver } from '../resolver/stream-resolver.service';
import { CollectionArchive } from './collection-archive';

interface Watched extends LiveItemDetail {
  item: UnifiedCollectionItem;
  /** What plays: the channel, or an earlier programme. Null while the way to that is looked for. */
  shown: ResolvedPlayback | null;
  /** The one that plays from the archive. */
  program: EpgProgram | null;
}

interface Choice {
  item: UnifiedCollectionItem;
  opensWindow: boolean;
}

/** What a page of favourites or history watches. */
@Injectable()
export class CollectionChannel {
  private readonly resolver = inject(StreamResolver);
  private readonly archive = inject(CollectionArchive);
  private readonly settings = inject(SettingsStore);
  private readonly lock = inject(ParentalLockService);
  private readonly player = inject(PORTAL_PLAYER);
  private readonly windows = inject(ExternalPlaybackService);
  private readonly accounts = inject(AccountStreams);
  private readonly headers = inject(DesktopStreamHeaders);
  private readonly history = inject(HistoryGate);
  private readonly recent = inject(RecentDataService);
  private readonly notices = inject(NoticesService);
  private readonly streams = new FreshStreams();
  private readonly logger = createLogger('CollectionChannel');
  private readonly starts = createLatestRequestTracker();

  /** What mpv or VLC were last given to play. */
  private windowUrl?: string;
  /** The one whose stream is being looked for; until it is there, the one before plays on. */
  private readonly choice = signal<Choice | null>(null);
  private readonly watched = signal<Watched | null>(null);
  /** Null as soon as the lock withholds the channel. */
  private readonly current = computed(() => {
    const watched = this.watched();
    const place = watched?.playback.place;
    return place && isLockedLibraryItem(this.lock, place) ? null : watched;
  });

  readonly item = computed(() => this.current()?.item ?? null);
  /** The one that lists mark, from the moment of the click. */
  readonly selectedUid = computed(() => this.choice()?.item.uid ?? this.item()?.uid ?? null);
  readonly isStarting = computed(() => this.choice() !== null);
  /** As its list has it; null for channels of portals. */
  readonly m3uChannel = computed(() => this.current()?.channel ?? null);
  /** Stays the same object while nothing of it changes: players start anew for another one. */
  readonly playback = computed(() => this.current()?.shown ?? null, { equal: hasSameContent });
  readonly program = computed(() => this.current()?.program ?? null);
  /** Another record with each choice of the user. */
  readonly request = this.watched.asReadonly();
  readonly isRadio = computed(() => isRadio(this.current()));
  /** False where mpv or VLC play. */
  readonly playsInPage = computed(() => this.isForPage(this.current()));
  /** Not every player plays DASH. Null for the one that the user has set. */
  readonly playerOverride = computed(() => {
    if (!isDashUrl(this.playback()?.streamUrl)) return null;
    return this.settings.player() === 'artplayer' ? 'artplayer' : 'html5';
  });
  readonly sessionKey = computed(() => sessionKeyOf(this.current()));

  private readonly recorded = new Subject<UnifiedCollectionItem>();
  /** Channels as they stand in the history now. */
  readonly recorded$ = this.recorded.asObservable();

  constructor() {
    effect(() => {
      if (this.watched() && !this.current()) untracked(() => this.stop());
    });
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  /** mpv and VLC open at once, or only when that is asked for: by a double click, a key or a remote control. */
  async play(item: UnifiedCollectionItem, isAskedFor = false): Promise<void> {
    const [choice, current] = [this.choice(), this.current()];
    if (choice?.item.uid === item.uid) {
      // The second half of a double click.
      choice.opensWindow ||= isAskedFor;
      return;
    }
    if (current?.item.uid === item.uid) return this.playAgain(current, isAskedFor);

    const start = this.starts.start();
    const next: Choice = { item, opensWindow: isAskedFor || !this.settings.openStreamOnDoubleClick() };
    this.choice.set(next);
    try {
      const detail = await this.resolver.resolveLiveDetail(item);
      if (!this.starts.isLatest(start)) return;
      const watched: Watched = { ...detail, item, shown: detail.playback, program: null };
      // Players of pictures see to the headers themselves.
      if (!isRadio(watched)) this.headers.clear(this);
      else if ((await this.headers.apply(detail.playback, this)) === false) return;
      if (!this.starts.isLatest(start)) return;
      this.watched.set(watched);
      await this.open(watched, next.opensWindow);
    } catch (error) {
      if (this.starts.isLatest(start)) this.showFailure(error);
    } finally {
      if (this.starts.isLatest(start)) this.choice.set(null);
    }
  }

  async playProgram(program: EpgProgram): Promise<void> {
    const current = this.current();
    if (!current) return;
    const start = this.starts.start();
    this.choice.set(null);
    const streamUrl = await this.archive.find(current, program, {
      onSearch: () => this.watched.set({ ...current, shown: null }),
      isWanted: () => this.starts.isLatest(start),
    });
    if (!this.starts.isLatest(start)) return;
    if (!streamUrl) {
      this.notices.show('EPG.TIMELINE.CATCHUP_FAILED', { duration: 4000, error: true });
      if (!this.playback()) this.watched.set(current);
      return;
    }
    const { playback: live } = current;
    const title = [live.title, program.title].filter(Boolean).join(' - ');
    const shown = { ...live, streamUrl, title, isLive: false, liveAutoTsUrl: undefined };
    const watched = { ...current, shown, program };
    this.watched.set(watched);
    await this.open(watched, true);
  }

  async returnToLive(): Promise<void> {
    const current = this.current();
    if (current) await this.playAgain(current, true);
  }

  async copyAddress(program: EpgProgram): Promise<void> {
    const current = this.current();
    if (current) await this.archive.copy(current, program);
  }

  /** The same stream at another address, where addresses are good once. */
  async renew(playback: ResolvedPlayback): Promise<ResolvedPlayback> {
    const item = this.item();
    if (item?.sourceType !== 'stalker') return playback;
    return (await this.resolver.resolveLiveDetail(item)).playback;
  }

  stop(): void {
    this.starts.start();
    this.accounts.endAddress();
    this.choice.set(null);
    this.watched.set(null);
    this.headers.clear(this);
  }

  /** What plays goes on; what has failed or ended starts once more, also in a window that was closed. */
  private async playAgain(current: Watched, isAskedFor: boolean): Promise<void> {
    this.starts.start();
    this.choice.set(null);
    const isOpen = this.windows.runningSessions().some(({ streamUrl }) => streamUrl === this.windowUrl);
    const watched = { ...current, shown: current.playback, program: null };
    this.watched.set(watched);
    await this.open(watched, isAskedFor || (!isOpen && !this.settings.openStreamOnDoubleClick()));
  }

  private async open(watched: Watched, opensWindow: boolean): Promise<void> {
    const { item, shown, program } = watched;
    if (!shown || !this.current()) return;
    const playsInPage = this.isForPage(watched);
    const opened = playsInPage || !opensWindow ? shown : await this.streams.take(shown);
    if (!program) {
      const sessionKey = playsInPage ? sessionKeyOf(watched) : null;
      this.history.defer({ sessionKey, streamUrls: [opened.streamUrl] }, () => void this.record(item));
    }
    if (playsInPage || !opensWindow) return;
    this.windowUrl = opened.streamUrl;
    // The launch shows and logs its own failure.
    this.player.openResolvedPlayback(opened).catch(() => undefined);
  }

  private async record(item: UnifiedCollectionItem): Promise<void> {
    try {
      this.recorded.next(await this.recent.recordLivePlayback(item));
    } catch (error) {
      this.logger.warn('Failed to record a watched channel:', error);
    }
  }

  private isForPage(watched: Watched | null): boolean {
    return isRadio(watched) || isDashUrl(watched?.playback.streamUrl) || this.player.isEmbeddedPlayer();
  }

  private showFailure(error: unknown): void {
    const { message } = error as Error;
    this.logger.error('Playback failed', error);
    // Of that the user hears from whoever takes the source off the list.
    if (message === 'source_removed') return;
    showPlaybackFailure(this.notices, error);
  }
}

function isRadio(watched: Watched | null): boolean {
  return watched !== null && (watched.channel ? isRadioChannel(watched.channel) : isRadioItem(watched.item));
}

function sessionKeyOf(watched: Watched | null): string {
  if (!watched) return '';
  const { item, channel } = watched;
  const contentId = channel?.id || item.xtreamId || item.stalkerId;
  return contentId ? buildPlaybackSessionKey({ kind: 'live', sourceId: item.playlistId, contentId }) : '';
}
