import { computed, DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import type { ResolvedPlayback } from '~common/playback-records';
import type { VideoPlayer } from '~common/settings/app-settings';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { NoticesService } from '~/core/dialogs/notices.service';
import { whenBackOnline } from '~/core/dom/when-back-online';
import { createLogger } from '~/core/logging/logger';
import {
  isWithoutAnswer,
  type PlaybackFailure,
  playbackFailure,
  showPlaybackFailure,
} from '~/core/portals/playback-failure';
import { hasSameContent } from '~/core/same-content';
import { SettingsStore } from '~/core/settings/settings.store';
import { type LastWatchedChannel, saveLastWatchedChannel } from '~/core/startup/last-watched-channel';
import { readLocalText } from '~/core/storage/local-storage';
import { isDashUrl } from '~common/players/stream-container';
import { HistoryGate } from '~/library/history/history-gate';
import { isLockedLibraryItem } from '~/library/parental-lock/item-lock';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import { AccountStreams } from '../external/account-streams.service';
import { ExternalPlaybackService } from '../external/external-playback.service';
import type { PlaybackSessionKey } from '../playback/playback-session-key';
import { FreshStreams } from '../playback/stream-renewal';

/** How a channel plays: mpv and VLC get neither stations nor DASH. */
export type ChannelForm = 'radio' | 'dash' | 'other';

export interface ArchiveSearch {
  /** The channel itself. */
  live: ResolvedPlayback;
  /** To be called before streams are tried out of an account that would refuse them while the channel plays. */
  onSearch: () => void;
  isWanted: () => boolean;
}

interface Watched<Channel> {
  channel: Channel;
  sessionKey: PlaybackSessionKey;
  /** Whether the parental lock was closed when the channel was chosen, which it then allows. */
  wasLockClosed: boolean;
  /** False while mpv or VLC wait for a double click. */
  isWanted: boolean;
  /** The channel itself; null until its address is known. */
  live: ResolvedPlayback | null;
  /** What plays: the channel, or an earlier programme. */
  playback: ResolvedPlayback | null;
  /** The one that plays from the archive. */
  program: EpgProgram | null;
  failure: PlaybackFailure | null;
}

/**
 * What a live page watches, from the choice on: its address is looked for, it plays, or there is a reason why not. Each
 * kind of source says where its streams come from. What goes wrong while they play is up to the players.
 */
export abstract class WatchedChannel<Channel> {
  protected readonly settings = inject(SettingsStore);
  protected readonly lock = inject(ParentalLockService);
  private readonly player = inject(PORTAL_PLAYER);
  private readonly windows = inject(ExternalPlaybackService);
  private readonly accounts = inject(AccountStreams);
  private readonly history = inject(HistoryGate);
  private readonly notices = inject(NoticesService);
  private readonly logger = createLogger('WatchedChannel');
  private readonly streams = new FreshStreams(() => this.renew());
  private readonly starts = createLatestRequestTracker();

  private readonly watched = signal<Watched<Channel> | null>(null);
  /** Null as soon as the parental lock withholds the channel, or its source or section is left. */
  private readonly current = computed(() => {
    const watched = this.watched();
    if (!watched || watched.sessionKey !== this.sessionKeyOf(watched.channel)) return null;
    const { live, wasLockClosed } = watched;
    const isWithheld = live?.place
      ? isLockedLibraryItem(this.lock, live.place)
      : this.lock.active() && !wasLockClosed;
    return isWithheld ? null : watched;
  });
  readonly channel = computed(() => this.current()?.channel ?? null);
  /** Also while an earlier programme of it plays. */
  protected readonly live = computed(() => this.current()?.live ?? null);
  /** Stays the same object while nothing of it changes: players start anew for another one. */
  readonly playback = computed(() => this.current()?.playback ?? null, { equal: hasSameContent });
  readonly program = computed(() => this.current()?.program ?? null);
  /** Why there is no address. */
  readonly failure = computed(() => this.current()?.failure ?? null);
  readonly isStarting = computed(() => {
    const current = this.current();
    return current !== null && current.isWanted && !current.playback && !current.failure;
  });
  readonly sessionKey = computed(() => this.current()?.sessionKey ?? '');
  /** Another record with each choice of the user. */
  readonly request = this.watched.asReadonly();

  readonly isRadio = computed(() => {
    const channel = this.channel();
    return channel !== null && this.formOf(channel) === 'radio';
  });
  /** False where mpv or VLC play. */
  readonly playsInPage = computed(() => {
    const channel = this.channel();
    return channel === null ? this.player.isEmbeddedPlayer() : this.isForPage(channel);
  });
  /** Not every player plays DASH. Null for the one that the user has set. */
  readonly playerOverride = computed((): VideoPlayer | null => {
    if (!isDashUrl(this.playback()?.streamUrl)) return null;
    return this.settings.player() === 'artplayer' ? 'artplayer' : 'html5';
  });

  /** What mpv or VLC were last given to play. */
  private windowUrl?: string;

  constructor() {
    effect(() => {
      if (this.watched() && !this.current()) untracked(() => this.stop());
    });
    whenBackOnline(() => {
      const channel = this.channel();
      if (channel && isWithoutAnswer(this.failure()) && this.playsInPage()) void this.play(channel);
    });
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  /** Reads signals: another key than at the choice means that source or section was left. */
  protected abstract sessionKeyOf(channel: Channel): PlaybackSessionKey;
  /** Reads signals. */
  protected abstract formOf(channel: Channel): ChannelForm;
  /** Rejects with the reason: see `playbackFailure`. */
  protected abstract findStream(channel: Channel): Promise<ResolvedPlayback>;
  /** The address of a past programme, if there is one. */
  protected abstract findProgram(
    channel: Channel,
    program: EpgProgram,
    search: ArchiveSearch,
  ): Promise<string | null>;
  /** What puts the channel into the history. Asked for at the choice, called once the channel has played: by then another source may be open. */
  protected abstract recorderOf(channel: Channel): () => Promise<unknown>;
  /** With what the program may begin next time. */
  protected abstract lastWatched(channel: Channel): LastWatchedChannel | null;
  /** Whether a channel that is chosen again has another address by now. */
  protected isOutdated(_watched: Channel, _chosen: Channel): boolean {
    return false;
  }
  /** Another channel is watched from now on, or none. */
  protected onChange(_channel: Channel | null): void {
    // Most sources need to know nothing of it.
  }

  isForPage(channel: Channel): boolean {
    return this.formOf(channel) !== 'other' || this.player.isEmbeddedPlayer();
  }

  /** mpv and VLC open at once, or only when that is asked for: by a double click, a key or a remote control. */
  async play(channel: Channel, isAskedFor = false): Promise<void> {
    const current = this.current();
    if (current?.sessionKey === this.sessionKeyOf(channel)) {
      if (current.live && !this.isOutdated(current.channel, channel))
        return this.playAgain(current, isAskedFor);
      // The second half of a double click.
      if (this.isStarting()) return;
    }
    await this.start(channel, isAskedFor || !this.settings.openStreamOnDoubleClick());
  }

  async playProgram(program: EpgProgram): Promise<void> {
    const current = this.current();
    if (!current) return;
    const { channel } = current;
    const start = this.starts.start();
    let [live, streamUrl] = [current.live, null as string | null];
    try {
      live ??= await this.findStream(channel);
      streamUrl = await this.findProgram(channel, program, {
        live,
        onSearch: () => this.watched.set({ ...current, playback: null }),
        isWanted: () => this.starts.isLatest(start),
      });
    } catch (error) {
      this.logger.warn('A past programme was not found:', error);
    }
    if (!this.starts.isLatest(start)) return;
    if (!live || !streamUrl) {
      this.notices.show('EPG.TIMELINE.CATCHUP_FAILED', { duration: 4000, error: true });
      if (!this.playback()) this.watched.set(current);
      return;
    }
    const title = [live.title, program.title].filter(Boolean).join(' - ');
    const playback = { ...live, streamUrl, title, isLive: false, liveAutoTsUrl: undefined };
    await this.watch({ ...current, live, playback, program, failure: null }, true);
  }

  async returnToLive(): Promise<void> {
    const current = this.current();
    if (current) await this.play(current.channel, true);
  }

  /** The same channel once more, where addresses are good once. */
  async renew(): Promise<ResolvedPlayback> {
    const channel = this.channel();
    if (!channel) throw new Error('nothing_to_play');
    return this.findStream(channel);
  }

  stop(): void {
    this.starts.start();
    this.accounts.endAddress();
    if (!untracked(this.watched)) return;
    this.watched.set(null);
    this.onChange(null);
  }

  private async start(channel: Channel, wantsWindow: boolean): Promise<void> {
    const start = this.starts.start();
    const sessionKey = this.sessionKeyOf(channel);
    const isOther = sessionKey !== this.sessionKey();
    const isWanted = wantsWindow || this.isForPage(channel);
    const watched: Watched<Channel> = {
      ...{ channel, sessionKey, isWanted, wasLockClosed: this.lock.active() },
      ...{ live: null, playback: null, program: null, failure: null },
    };
    // What played before ends at once: servers then count it no longer than they must.
    this.watched.set(watched);
    if (isOther) this.onChange(channel);
    const last = this.lastWatched(channel);
    if (last) saveLastWatchedChannel(last);
    if (!isWanted) return;
    const put = this.recorderOf(channel);
    const record = (): void =>
      void put().catch((error: unknown) => this.logger.warn('Failed to record a watched channel:', error));
    try {
      const live = await this.findStream(channel);
      if (this.starts.isLatest(start)) await this.watch({ ...watched, live, playback: live }, true, record);
    } catch (error) {
      if (this.starts.isLatest(start)) this.fail(watched, error);
    }
  }

  /** What plays goes on; what has failed or ended starts once more, also in a window that was closed. */
  private async playAgain(current: Watched<Channel>, isAskedFor: boolean): Promise<void> {
    const start = this.starts.start();
    const isOpen = this.windows.runningSessions().some(({ streamUrl }) => streamUrl === this.windowUrl);
    const wantsWindow = isAskedFor || (!isOpen && !this.settings.openStreamOnDoubleClick());
    try {
      await this.watch({ ...current, playback: current.live, program: null }, wantsWindow);
    } catch (error) {
      if (this.starts.isLatest(start)) this.fail({ ...current, live: null, playback: null }, error);
    }
  }

  private fail(watched: Watched<Channel>, error: unknown): void {
    this.logger.error('Playback failed', error);
    this.watched.set({ ...watched, failure: playbackFailure(error) });
    if (!this.playsInPage()) showPlaybackFailure(this.notices, error);
  }

  private async watch(watched: Watched<Channel>, wantsWindow: boolean, record?: () => void): Promise<void> {
    this.watched.set(watched);
    const { playback, sessionKey } = watched;
    if (!playback || !this.current()) return;
    if (this.playsInPage()) {
      if (record) this.history.defer({ sessionKey, streamUrls: [playback.streamUrl] }, record);
      return;
    }
    if (!wantsWindow) return;
    const opened = await this.streams.take(playback);
    if (this.watched() !== watched) return;
    this.windowUrl = opened.streamUrl;
    if (record) this.history.defer({ streamUrls: [opened.streamUrl] }, record);
    const hidesNotice = readLocalText('hideExternalInfoDialog') === 'true';
    // The launch shows and logs its own failure.
    this.player.openResolvedPlayback(opened, hidesNotice).catch(() => undefined);
  }
}
