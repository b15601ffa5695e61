import { computed, DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { ContentPlace } from '~common/content-place';
import type { ResolvedPlayback } from '~common/playback-records';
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
import { SettingsStore } from '~/core/settings/settings.store';
import { saveLastWatchedChannel } from '~/core/startup/last-watched-channel';
import { isLockedLibraryItem } from '~/library/parental-lock/item-lock';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import { AccountStreams } from '~/player/external/account-streams.service';
import { DesktopStreamHeaders } from '~/player/playback/desktop-stream-headers.service';
import { buildPlaybackSessionKey } from '~/player/playback/playback-session-key';
import type { WatchedChannel } from '~/portal/live/live-source';
import { StalkerStore } from '../catalog/stalker.store';
import { type StalkerLiveChannel, StalkerLiveChannels } from './live-channels';

interface Choice {
  channel: StalkerLiveChannel;
  type: 'itv' | 'radio';
  place: ContentPlace;
}

interface Watched extends Choice {
  /**
   * What the player has. While the portal is asked for an address, that is the channel before: without a player, the page
   * would leave the fullscreen. Null before the first one, and where mpv or VLC have not been opened yet.
   */
  stream: (Choice & { playback: ResolvedPlayback }) | null;
  /** Why there is none. */
  failure: PlaybackFailure | null;
}

/** What the live page watches: a channel, or a radio station. */
@Injectable()
export class StalkerWatchedChannel implements WatchedChannel<StalkerLiveChannel> {
  private readonly store = inject(StalkerStore);
  private readonly settings = inject(SettingsStore);
  private readonly channels = inject(StalkerLiveChannels);
  private readonly lock = inject(ParentalLockService);
  private readonly player = inject(PORTAL_PLAYER);
  private readonly headers = inject(DesktopStreamHeaders);
  private readonly streams = inject(AccountStreams);
  private readonly notices = inject(NoticesService);
  private readonly logger = createLogger('StalkerLiveStream');
  private readonly starts = createLatestRequestTracker();
  private readonly watched = signal<Watched | null>(null);

  /** Null as soon as the lock withholds the channel, or another portal or section is open. */
  private readonly current = computed(() => {
    const watched = this.watched();
    const isOpen =
      watched?.place.playlistId === this.store.currentPlaylist()?._id &&
      watched?.type === this.store.selectedContentType();
    return watched && isOpen && !isLockedLibraryItem(this.lock, watched.place) ? watched : null;
  });
  readonly channel = computed(() => this.current()?.channel ?? null);
  private readonly stream = computed(() => this.current()?.stream ?? null);
  readonly playback = computed(() => this.stream()?.playback ?? null);
  readonly failure = computed(() => this.current()?.failure ?? null);
  readonly request = this.stream;
  readonly playsInPage = computed(
    () => this.store.selectedContentType() === 'radio' || this.player.isEmbeddedPlayer(),
  );
  readonly sessionKey = computed(() => {
    const { place, type, channel } = this.stream() ?? this.current() ?? {};
    if (!place || !channel) return '';
    const contentId = type === 'radio' ? `radio:${channel.id}` : channel.id;
    return buildPlaybackSessionKey({ kind: 'live', sourceId: place.playlistId, contentId });
  });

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

  /** mpv and VLC open at once, or only where the user asks for that: by a double click, a key or a remote control. */
  async play(
    channel: StalkerLiveChannel,
    opensWindow = !this.settings.openStreamOnDoubleClick(),
  ): Promise<void> {
    const current = this.current();
    const isChosen = current?.channel.id === channel.id && !current.failure;
    // Another address would interrupt it. The player starts it once more where it has failed, at an address of its own.
    if (isChosen && current.type === 'itv' && this.playsInPage()) {
      this.watched.set({ ...current, stream: current.stream && { ...current.stream } });
      return;
    }
    const playlistId = this.store.currentPlaylist()?._id;
    if (!playlistId) return;
    const start = this.starts.start();
    this.headers.clear(this);
    const type = this.store.selectedContentType() === 'radio' ? 'radio' : 'itv';
    const choice: Choice = { channel, type, place: this.channels.placeOf(channel) };
    this.watched.set({ ...choice, stream: current?.stream ?? null, failure: null });
    this.store.setSelectedChannel(channel);
    if (type === 'itv')
      saveLastWatchedChannel({ provider: 'stalker', sourceId: playlistId, contentId: channel.id });
    if (!this.playsInPage() && !opensWindow) return;
    try {
      const playback = await this.askForAddress(choice);
      const areHeadersSet = type === 'itv' || (await this.headers.apply(playback, this)) !== false;
      if (!this.starts.isLatest(start) || !areHeadersSet) return;
      this.watched.set({ ...choice, stream: { ...choice, playback }, failure: null });
      if (this.playsInPage()) return;
      // The launch shows and logs its own failure.
      this.player.openResolvedPlayback(playback).catch(() => undefined);
    } catch (error) {
      if (this.starts.isLatest(start)) this.fail(choice, error);
    }
  }

  /** The same stream once more: the portal's addresses are good once, and for seconds. */
  async renew(): Promise<ResolvedPlayback> {
    const stream = this.stream();
    if (!stream) throw new Error('Nothing is watched');
    const playback = await this.askForAddress(stream);
    // The radio player leaves them to the page.
    if (stream.type === 'radio') await this.headers.apply(playback, this);
    return playback;
  }

  stop(): void {
    this.starts.start();
    this.streams.endAddress();
    this.headers.clear(this);
    this.watched.set(null);
    this.store.setSelectedChannel(undefined);
  }

  private askForAddress({ channel, type }: Choice): Promise<ResolvedPlayback> {
    return type === 'radio'
      ? this.store.resolveRadioPlayback(channel)
      : this.store.resolveItvPlayback(channel);
  }

  private fail(choice: Choice, error: unknown): void {
    this.logger.error('Playback failed', error);
    this.watched.set({ ...choice, stream: null, failure: playbackFailure(error) });
    if (!this.playsInPage()) showPlaybackFailure(this.notices, error);
  }
}
