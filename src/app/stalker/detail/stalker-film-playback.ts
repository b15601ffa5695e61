import { computed, DestroyRef, inject, linkedSignal, resource, type Signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaybackPosition } from '~common/players/player-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { playbackFailureKey } from '~/core/portals/playback-failure';
import { whenLocked } from '~/library/parental-lock/when-locked';
import { PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import { createInlinePositionSaver } from '~/library/positions/inline-position-saver';
import { PlaybackPositionBridge } from '~/library/positions/playback-position-bridge';
import { createPendingStartTracker } from '~/library/positions/playback-start';
import type { ExternalFallbackRequest } from '~/player/view/web-player-view.component';
import { StalkerStore } from '../catalog/stalker.store';
import type { StalkerFilm } from '../items/stalker-records';
import { stalkerNumericId } from '../items/stalker-ids';
import type { StalkerMovieFile } from '../protocol/stalker-links';

/** Plays the film of a page, here or in mpv and VLC, and knows where it was left. */
export class StalkerFilmPlayback {
  private readonly store = inject(StalkerStore);
  private readonly player = inject(PORTAL_PLAYER);
  private readonly positions = inject(PORTAL_PLAYBACK_POSITIONS);
  private readonly notices = inject(NoticesService);
  private readonly logger = createLogger('StalkerFilmPlayback');
  private readonly starts = createLatestRequestTracker();
  private readonly pendingStarts = createPendingStartTracker();

  /** Stays the same while details of the film are added. */
  private readonly key = computed(() => JSON.stringify([this.film().playlistId, this.film().data.id]));

  /** What plays on the page. */
  readonly inlinePlayback = linkedSignal<string, ResolvedPlayback | null>({
    source: this.key,
    computation: () => null,
  });
  readonly isStarting = computed(() => this.pendingStarts.isPendingFor(this.key()));

  private readonly stored = resource({
    params: this.key,
    loader: () => {
      const { playlistId, data } = this.film();
      const id = stalkerNumericId(data.id);
      return id === null ? Promise.resolve(null) : this.positions.getPlaybackPosition(playlistId, id, 'vod');
    },
  });
  private readonly loadedFiles = resource({
    params: this.key,
    loader: () => this.store.loadMovieFiles(this.film().data),
  });
  /** The forms in which the portal has the film: languages, qualities. */
  readonly files = computed(() => (this.loadedFiles.hasValue() ? this.loadedFiles.value() : []));
  readonly file = linkedSignal(() => this.files().at(0));

  readonly position = computed(() => (this.stored.hasValue() ? this.stored.value() : null));
  /** Films without a number have no position, and can't be marked. */
  readonly isPositionKnown = computed(
    () =>
      this.stored.hasValue() && !this.stored.isLoading() && stalkerNumericId(this.film().data.id) !== null,
  );
  private readonly saver = createInlinePositionSaver({
    playback: this.inlinePlayback,
    save: (playlistId, position) => this.positions.savePlaybackPosition(playlistId, position),
    onSaved: (position) => this.show(position),
  });
  /** Where the stream on the page is now, in seconds. */
  private reached?: number;

  constructor(private readonly film: Signal<StalkerFilm>) {
    const stopListening = inject(PlaybackPositionBridge).onPlaybackPositionUpdate((position) =>
      this.show(position),
    );
    inject(DestroyRef).onDestroy(() => {
      stopListening?.();
      this.close();
    });
    whenLocked(
      () => this.inlinePlayback()?.place,
      () => this.close(),
    );
  }

  /** Says why when the film doesn't start. */
  async start(startTime?: number): Promise<void> {
    const start = this.starts.start();
    const key = this.key();
    const isWanted = (): boolean => this.starts.isLatest(start) && this.key() === key;
    const pending = this.pendingStarts.begin(key);
    try {
      const playback = await this.resolve(startTime);
      if (!isWanted()) return;
      this.close();
      if (this.player.isEmbeddedPlayer()) this.inlinePlayback.set(playback);
      // The launch shows and logs its own failure.
      else this.player.openResolvedPlayback(playback, true).catch(() => undefined);
    } catch (error) {
      if (!isWanted()) return;
      this.logger.error('Failed to start inline VOD playback', error);
      this.notices.show(playbackFailureKey(error), { duration: 3000, error: true });
    } finally {
      this.pendingStarts.settle(pending);
    }
  }

  /** The same film under a new address: portals let addresses expire. */
  renew({ startTime }: ResolvedPlayback): Promise<ResolvedPlayback> {
    return this.resolve(startTime);
  }

  /** The address of the chosen file, a new one each time. */
  resolve(startTime?: number): Promise<ResolvedPlayback> {
    return this.store.resolveVodPlayback({ item: this.film().data, fileId: this.file()?.id, startTime });
  }

  /** What plays on the page goes on in the other file. */
  chooseFile(file: StalkerMovieFile): void {
    if (file.id === this.file()?.id) return;
    this.file.set(file);
    const playback = this.inlinePlayback();
    if (playback) void this.start(this.reached ?? playback.startTime);
  }

  /** Also ends a start that is still on its way. */
  close(): void {
    this.starts.start();
    this.saver.reset();
    this.reached = undefined;
    this.inlinePlayback.set(null);
  }

  handleTimeUpdate(update: { currentTime: number; duration: number }): void {
    if (this.saver.handleTimeUpdate(update)) this.reached = update.currentTime;
  }

  /** Goes on in mpv or VLC, from the place that was reached on the page. */
  handOver({ player, playback, trackLaunch }: ExternalFallbackRequest): void {
    const continued = { ...playback, startTime: this.reached ?? playback.startTime };
    const opening = this.player.openExternalPlayback(continued, player);
    trackLaunch(opening);
    opening.catch(() => undefined);
  }

  /** Shows what was marked by hand; null after the mark was taken away. */
  replacePosition(position: PlaybackPosition | null): void {
    this.stored.set(position);
  }

  /** Positions of other titles change nothing here. */
  private show(position: PlaybackPosition): void {
    this.store.showPosition(position);
    const { playlistId, data } = this.film();
    const isThis =
      position.contentType === 'vod' &&
      position.playlistId === playlistId &&
      position.contentXtreamId === stalkerNumericId(data.id);
    if (isThis) this.stored.set(position);
  }
}
