import { computed, DestroyRef, inject, linkedSignal, resource, type Signal, signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type {
  ExternalPlayerSession,
  PlaybackContentInfo,
  PlaybackPosition,
} from '~common/players/player-records';
import { firstText } from '~common/text/loose-values';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import { whenLocked } from '~/library/parental-lock/when-locked';
import { PORTAL_EXTERNAL_PLAYBACK, PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import { createExternalSessionButtonState } from '~/library/positions/external-session-button';
import { createInlinePositionSaver } from '~/library/positions/inline-position-saver';
import { PlaybackPositionBridge } from '~/library/positions/playback-position-bridge';
import { createPendingStartTracker, isExternalSessionActive } from '~/library/positions/playback-start';
import { hasResumablePosition } from '~/library/positions/resumable-position';
import type { ExternalFallbackRequest } from '~/player/view/web-player-view.component';
import { createXtreamRecentRecorder } from '../recent-recorder';
import { XtreamStore } from '../store/xtream.store';
import type { MoviePagePlayback } from './multi-source.presenter';
import type { XtreamMovie } from './xtream-movie';

/** A film that this page has opened in mpv or VLC. */
interface WindowLaunch {
  /** What the page showed then; `content` may be another copy of it. */
  film: PlaybackContentInfo | null;
  content?: PlaybackContentInfo;
}

/** Plays the film of a movie page, or a copy of it, here or in mpv and VLC, and knows where it was left. */
export class VodDetailsPlayback implements MoviePagePlayback {
  private readonly store = inject(XtreamStore);
  private readonly player = inject(PORTAL_PLAYER);
  private readonly windows = inject(PORTAL_EXTERNAL_PLAYBACK);
  private readonly positions = inject(PORTAL_PLAYBACK_POSITIONS);
  private readonly recordRecent = createXtreamRecentRecorder();
  private readonly logger = createLogger('VodDetailsPlayback');

  private readonly film = computed(() => this.movie.contentInfo());

  /** What plays on the page. */
  readonly inlinePlayback = linkedSignal<unknown, ResolvedPlayback | null>({
    source: this.film,
    computation: () => null,
  });

  private readonly storedPosition = resource({
    params: () => this.film() ?? undefined,
    loader: ({ params: { playlistId, contentXtreamId } }) =>
      this.positions.getPlaybackPosition(playlistId, contentXtreamId, 'vod'),
  });
  /** Whether it is known where the film was left. */
  readonly positionLoaded = computed(
    () => this.storedPosition.hasValue() && !this.storedPosition.isLoading(),
  );
  readonly routePlaybackPosition = computed(() =>
    this.storedPosition.hasValue() ? this.storedPosition.value() : null,
  );
  private readonly lastPosition = linkedSignal<unknown, PlaybackPosition | null>({
    source: this.film,
    computation: () => null,
  });
  readonly vodPlaybackPosition = computed(() => this.lastPosition() ?? this.routePlaybackPosition());
  private readonly positionSaver = createInlinePositionSaver({
    playback: this.inlinePlayback,
    save: (playlistId, position) => this.positions.savePlaybackPosition(playlistId, position),
    onSaved: (position) => {
      this.trackPosition(position);
      this.store.showPosition(position);
    },
  });
  /** Where the stream on the page is now, in seconds. */
  private inlineTime?: number;

  private readonly starts = createLatestRequestTracker();
  private readonly pendingStarts = createPendingStartTracker<PlaybackContentInfo | null>();
  private readonly launch = signal<WindowLaunch | null>(null);
  private readonly pendingLaunch = signal<WindowLaunch | null>(null);

  private readonly button = createExternalSessionButtonState({
    session: this.windows.activeSession,
    playlistId: computed(() => this.film()?.playlistId),
    contentId: computed(() => this.film()?.contentXtreamId),
    alsoOwns: computed(() => {
      const launch = this.launch();
      return launch && launch.film === this.film() ? launch.content : this.activeSource();
    }),
  });
  readonly isExternalLaunchPending = computed(
    () => this.pendingLaunch() !== null || this.button.isLaunchPending(),
  );
  /** The main button while mpv or VLC has the film. */
  readonly external = { ...this.button, isLaunchPending: this.isExternalLaunchPending };
  readonly matchedExternalPlayback = this.button.matchedSession;
  /** Whether the film plays somewhere, or is about to. */
  readonly isBusy = computed(
    () =>
      this.inlinePlayback() !== null ||
      this.matchedExternalPlayback() !== null ||
      this.isExternalLaunchPending() ||
      this.pendingStarts.isPendingFor(this.film()),
  );

  constructor(
    private readonly movie: XtreamMovie,
    /** The copy that takes the place of the film. */
    private readonly activeSource: Signal<PlaybackContentInfo | null>,
  ) {
    const stopListening = inject(PlaybackPositionBridge).onPlaybackPositionUpdate((position) =>
      this.trackPosition(position),
    );
    inject(DestroyRef).onDestroy(() => {
      stopListening?.();
      this.positionSaver.reset();
    });
    whenLocked(
      () => this.inlinePlayback()?.place,
      () => this.closeInlinePlayer(),
    );
  }

  /** Plays the film from its beginning. Answers whether it has started, as the others do. */
  playVod(): Promise<boolean> {
    return this.start(() => this.movie.getPlayback());
  }

  /** Goes on where the film was left. */
  resumeVod(): Promise<boolean> {
    const position = this.routePlaybackPosition();
    const startTime = hasResumablePosition(position) ? position?.positionSeconds : undefined;
    return this.start(async () => {
      const playback = await this.movie.getPlayback();
      return playback && { ...playback, startTime };
    });
  }

  /** Plays any copy, unless `isWanted` says no by then. */
  startResolvedPlayback(playback: ResolvedPlayback, isWanted: () => boolean): Promise<boolean> {
    return this.start(() => Promise.resolve(playback), isWanted);
  }

  /** Opens mpv or VLC for what failed on the page, which goes on showing why. */
  handleExternalFallbackRequest({ player, playback, trackLaunch }: ExternalFallbackRequest): void {
    const newest = { ...playback, startTime: this.inlineTime ?? playback.startTime };
    void this.openWindow(newest, this.isCurrentAfter(this.starts.start()), () => {
      const opening = this.player.openExternalPlayback(newest, player);
      trackLaunch(opening);
      return opening;
    });
  }

  /** Rejects when mpv or VLC could not be closed. */
  stopExternalPlayback(): Promise<void> {
    return this.windows.closeSession(this.matchedExternalPlayback());
  }

  closeInlinePlayer(): void {
    this.positionSaver.reset();
    this.inlineTime = undefined;
    this.inlinePlayback.set(null);
  }

  handleInlineTimeUpdate(update: { currentTime: number; duration: number }): boolean {
    const hasArrived = this.positionSaver.handleTimeUpdate(update);
    if (hasArrived) this.inlineTime = update.currentTime;
    return hasArrived;
  }

  /** Shows what was marked by hand; null after the mark was taken away. */
  replacePosition(position: PlaybackPosition | null): void {
    this.storedPosition.set(position);
    this.lastPosition.set(null);
  }

  /** Those of other titles change nothing. */
  private trackPosition(position: PlaybackPosition): void {
    const film = this.film();
    if (isSameContent(position, film)) this.storedPosition.set(position);
    const shown = [film, this.activeSource(), this.inlinePlayback()?.contentInfo];
    if (shown.some((content) => isSameContent(position, content))) this.lastPosition.set(position);
  }

  private async start(
    getPlayback: () => Promise<ResolvedPlayback | null>,
    isWanted: () => boolean = () => true,
  ): Promise<boolean> {
    if (this.isExternalLaunchPending()) return false;
    const isLatest = this.isCurrentAfter(this.starts.start());
    const isCurrent = (): boolean => isLatest() && isWanted();
    const pending = this.pendingStarts.begin(this.film());
    try {
      const playback = await getPlayback();
      if (!playback || !isCurrent() || !(await this.endWindowBefore()) || !isCurrent()) return false;
      this.noteRecent(playback);
      this.closeInlinePlayer();
      if (!this.player.isEmbeddedPlayer())
        return await this.openWindow(playback, isCurrent, () => this.player.openResolvedPlayback(playback));
      this.launch.set(null);
      this.inlinePlayback.set(playback);
      return true;
    } finally {
      this.pendingStarts.settle(pending);
    }
  }

  /** Until the next start, or until the page shows another film. */
  private isCurrentAfter(start: number): () => boolean {
    const film = this.film();
    return () => this.starts.isLatest(start) && this.film() === film;
  }

  /** Whichever copy plays, the history names the film on the page. */
  private noteRecent({ streamUrl }: ResolvedPlayback): void {
    const key = this.movie.key();
    if (key) this.recordRecent(streamUrl, key, firstText(this.movie.view().backdropUrl) || undefined);
  }

  /** Answers whether nothing stands in the way of another playback. */
  private async endWindowBefore(): Promise<boolean> {
    const active = this.windows.activeSession();
    // Also that of a film which the page has shown before.
    const isOwn = active?.contentInfo && isSameContent(active.contentInfo, this.launch()?.content);
    const session = isOwn ? active : this.matchedExternalPlayback();
    if (!session || !isExternalSessionActive(session)) return true;
    return session.canClose && this.closeWindow(session);
  }

  private async closeWindow(session: ExternalPlayerSession): Promise<boolean> {
    try {
      await this.windows.closeSession(session);
      return true;
    } catch (error) {
      this.logger.warn('An external player could not be closed:', error);
      return false;
    }
  }

  private async openWindow(
    { contentInfo: content }: ResolvedPlayback,
    isCurrent: () => boolean,
    open: () => Promise<ExternalPlayerSession | undefined>,
  ): Promise<boolean> {
    const launch: WindowLaunch = { film: this.film(), content };
    this.launch.set(launch);
    this.pendingLaunch.set(launch);
    try {
      // When it fails, the user has been told why.
      const session = await open().catch(() => undefined);
      const isOpen = session?.status === 'opened' || session?.status === 'playing';
      if (isOpen && isCurrent()) return true;
      const isGone = !session || !isExternalSessionActive(session) || (await this.closeWindow(session));
      if (isGone) this.launch.update((latest) => (latest === launch ? null : latest));
      return false;
    } finally {
      this.pendingLaunch.update((latest) => (latest === launch ? null : latest));
    }
  }
}

function isSameContent(
  one: Pick<PlaybackPosition, 'playlistId' | 'contentXtreamId' | 'contentType'>,
  other: PlaybackContentInfo | null | undefined,
): boolean {
  return (
    one.contentType === other?.contentType &&
    one.playlistId === other.playlistId &&
    one.contentXtreamId === other.contentXtreamId
  );
}
