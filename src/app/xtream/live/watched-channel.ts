import { computed, DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { ContentPlace } from '~common/content-place';
import type { EpgProgram } from '~common/guide-records';
import type { ResolvedPlayback } from '~common/playback-records';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { NoticesService } from '~/core/dialogs/notices.service';
import { hasSameContent } from '~/core/same-content';
import { SettingsStore } from '~/core/settings/settings.store';
import { saveLastWatchedChannel } from '~/core/startup/last-watched-channel';
import { readLocalText } from '~/core/storage/local-storage';
import { isLockedLibraryItem } from '~/library/parental-lock/item-lock';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import { buildPlaybackSessionKey } from '~/player/playback/playback-session-key';
import { createXtreamRecentRecorder } from '../recent-recorder';
import { XtreamStore } from '../store/xtream.store';
import { XtreamArchive } from './live-archive';

interface Watched {
  channel: XtreamContentRow;
  playlistId: string;
  place: ContentPlace;
  /** Null while the way to a past programme is looked for. */
  playback: ResolvedPlayback | null;
  /** The one that plays from the archive. */
  program: EpgProgram | null;
}

/** What the live page watches. */
@Injectable()
export class XtreamWatchedChannel {
  private readonly store = inject(XtreamStore);
  private readonly archive = inject(XtreamArchive);
  private readonly settings = inject(SettingsStore);
  private readonly lock = inject(ParentalLockService);
  private readonly player = inject(PORTAL_PLAYER);
  private readonly notices = inject(NoticesService);
  private readonly recordRecent = createXtreamRecentRecorder();
  private readonly starts = createLatestRequestTracker();
  private readonly watched = signal<Watched | null>(null);

  /** Null as soon as the lock withholds the channel, or another source is open. */
  private readonly current = computed(() => {
    const watched = this.watched();
    if (!watched || watched.playlistId !== this.store.playlistId()) return null;
    return isLockedLibraryItem(this.lock, watched.place) ? null : watched;
  });
  readonly channel = computed(() => this.current()?.channel ?? null);
  /** Stays the same object while nothing of it changes: players start anew for another one. */
  readonly playback = computed(() => this.current()?.playback ?? null, { equal: hasSameContent });
  readonly program = computed(() => this.current()?.program ?? null);
  /** Another record with each choice of the user. */
  readonly request = this.watched.asReadonly();
  /** False where mpv or VLC play. */
  readonly playsInPage = computed(() => this.player.isEmbeddedPlayer());
  readonly sessionKey = computed(() => {
    const { playlistId: sourceId, channel } = this.current() ?? {};
    return sourceId && channel
      ? buildPlaybackSessionKey({ kind: 'live', sourceId, contentId: channel.xtream_id })
      : '';
  });

  constructor() {
    effect(() => {
      if (this.watched() && !this.current()) untracked(() => this.stop());
    });
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  /** mpv and VLC open at once, or only where the user asks for that: by a double click, a key or a remote control. */
  async play(
    channel: XtreamContentRow,
    opensWindow = !this.settings.openStreamOnDoubleClick(),
  ): Promise<void> {
    const start = this.starts.start();
    const playlistId = this.store.playlistId() ?? '';
    if (channel.xtream_id !== this.channel()?.xtream_id) {
      this.store.setSelectedItem(channel);
      void this.store.loadEpg();
    }
    saveLastWatchedChannel({ provider: 'xtreams', sourceId: playlistId, contentId: channel.xtream_id });
    const [playback, place] = await Promise.all([
      this.store.getLivePlayback(channel),
      this.store.placeOf(channel),
    ]);
    if (!this.starts.isLatest(start)) return;
    const before = this.playback();
    this.watch({ channel, playlistId, place, playback, program: null }, opensWindow);
    const title = { playlistId, type: 'live', xtreamId: channel.xtream_id } as const;
    if (playback && this.playback() !== before) this.recordRecent(playback.streamUrl, title);
  }

  async playProgram(program: EpgProgram): Promise<void> {
    const watched = this.current();
    if (!watched) return;
    const { channel } = watched;
    const start = this.starts.start();
    const live = await this.store.getLivePlayback(channel);
    const streamUrl =
      live &&
      (await this.archive.find(channel, program, {
        live,
        onSearch: () => this.watched.set({ ...watched, playback: null }),
        isWanted: () => this.starts.isLatest(start),
      }));
    if (!this.starts.isLatest(start)) return;
    if (!streamUrl) {
      this.notices.show('EPG.TIMELINE.CATCHUP_FAILED', { duration: 4000, error: true });
      if (!this.playback()) await this.play(channel, true);
      return;
    }
    const title = [channel.title, program.title].filter(Boolean).join(' - ');
    const playback = { ...live, streamUrl, title, isLive: false, liveAutoTsUrl: undefined };
    this.watch({ ...watched, playback, program }, true);
  }

  stop(): void {
    this.starts.start();
    this.watched.set(null);
    // Another page may have chosen a film meanwhile.
    if (this.store.selectedItem()?.type !== 'live') return;
    this.store.setSelectedItem(null);
    this.store.clearEpg();
  }

  private watch(watched: Watched, opensWindow: boolean): void {
    this.watched.set(watched);
    const playback = this.playback();
    if (!playback || !opensWindow || this.playsInPage()) return;
    const hidesNotice = readLocalText('hideExternalInfoDialog') === 'true';
    // The launch shows and logs its own failure.
    this.player.openResolvedPlayback(playback, hidesNotice).catch(() => undefined);
  }
}
