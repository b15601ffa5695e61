import { computed, effect, inject, linkedSignal, resource, signal, untracked } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type {
  ExternalPlayerSession,
  PlaybackContentInfo,
  PlaybackPosition,
} from '~common/players/player-records';
import { followHost } from '~/core/bridge/follow-host';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { showPlaybackFailure } from '~/core/portals/playback-failure';
import { hasSameContent } from '~/core/same-content';
import { PORTAL_EXTERNAL_PLAYBACK } from '~/library/portal-tokens';
import { createExternalSessionButtonState } from '~/library/positions/external-session-button';
import { createMovieWatchedToggle } from '~/library/positions/movie-watched-toggle';
import { createPendingStartTracker, isExternalSessionActive } from '~/library/positions/playback-start';
import { resumeSecondsOf } from '~/library/positions/resumable-position';
import { MOVIE_WATCHED_MESSAGE_KEYS } from '~/library/positions/watch-state';
import type { PlayerTimeUpdate } from '~/player/controller/hosted-player';
import type { FilmCopies } from '~/player/movie-copies/film-copies';
import { RESUME_TARGET } from '../resume-target';
import { TitlePlayer } from '../title-player';
import type { ShownFilm } from './shown-film';

/** What the lists of the film's source show of its position. */
interface ListedPositions {
  showPosition(position: PlaybackPosition): void;
  loadAllPositions(): Promise<void>;
}

/** What was opened in mpv or VLC. */
interface WindowLaunch {
  /** On the page then. */
  film: PlaybackContentInfo | null;
  /** The film, or a copy of it. */
  content?: PlaybackContentInfo;
}

const NOTICE_MS = 5000;

/** Plays the film of a page, and knows where it was left. To be made where a component may inject. */
export class FilmPlayer extends TitlePlayer {
  protected readonly notices = inject(NoticesService);
  private readonly windows = inject(PORTAL_EXTERNAL_PLAYBACK);
  private readonly logger = createLogger('FilmPlayer');
  private readonly starts = createLatestRequestTracker();
  private readonly pendingStarts = createPendingStartTracker();
  private readonly launch = signal<WindowLaunch | null>(null);
  private readonly pendingLaunch = signal<WindowLaunch | null>(null);

  /** Where the film has other copies. */
  readonly copies: FilmCopies | null = null;

  protected readonly content = computed(() => this.film.contentInfo(), { equal: hasSameContent });
  private readonly stored = resource({
    params: () => this.content() ?? undefined,
    loader: ({ params: { playlistId, contentXtreamId } }) =>
      this.storage.getPlaybackPosition(playlistId, contentXtreamId, 'vod'),
  });
  /** Where the film was left. */
  readonly position = computed(() => (this.stored.hasValue() ? this.stored.value() : null));
  readonly isPositionKnown = computed(() => this.stored.hasValue() && !this.stored.isLoading());
  /** Where the main button goes on, in seconds; null where it begins at the start. */
  readonly resumeSeconds = computed(() => resumeSecondsOf(this.nextPosition()));

  private readonly button = createExternalSessionButtonState({
    session: this.windows.activeSession,
    playlistId: computed(() => this.content()?.playlistId),
    contentId: computed(() => this.content()?.contentXtreamId),
    alsoOwns: computed(() => {
      const launch = this.launch();
      return launch && launch.film === this.content() ? launch.content : this.otherCopy();
    }),
  });
  /** The main button while mpv or VLC has the film. */
  readonly external = {
    ...this.button,
    isLaunchPending: computed(() => this.pendingLaunch() !== null || this.button.isLaunchPending()),
  };

  /** Whether the film's stream is being looked for. */
  readonly isStarting = computed(() => this.pendingStarts.isPendingFor(this.film.sessionKey()));
  private readonly hasPicture = linkedSignal({ source: this.playback, computation: () => false });
  /** Whether a picture really runs. */
  readonly isRunning = computed(() =>
    this.playback() ? this.hasPicture() : this.button.matchedSession()?.status === 'playing',
  );

  private readonly watched = createMovieWatchedToggle({
    playbackPositions: this.storage,
    position: this.position,
    applyPosition: (position) => this.stored.set(position),
    playingNow: computed(
      () =>
        this.playback() !== null ||
        this.button.matchedSession() !== null ||
        this.external.isLaunchPending() ||
        this.isStarting(),
    ),
    positionReady: this.isPositionKnown,
    notify: (kind) =>
      this.notices.show(MOVIE_WATCHED_MESSAGE_KEYS[kind], { duration: NOTICE_MS, error: kind === 'failed' }),
    onPersisted: () => this.listed.loadAllPositions(),
    logger: this.logger,
  });
  readonly isWatched = this.watched.isWatched;
  readonly canToggleWatched = this.watched.enabled;

  constructor(
    protected readonly film: ShownFilm,
    private readonly listed: ListedPositions,
  ) {
    super();
    followHost('onPlaybackPositionUpdate', (position) => this.take(position));
    effect(() => {
      film.sessionKey();
      untracked(() => this.close());
    });
    const target = inject(RESUME_TARGET);
    let resumed: string | undefined;
    effect(() => {
      const key = film.sessionKey();
      if (target() !== 'film' || key === resumed || film.isLoading?.() || !this.isPositionKnown()) return;
      resumed = key;
      untracked(() => void this.resume());
    });
  }

  /** Goes on where the film was left. Answers whether it plays now, as the others do. */
  resume(): Promise<boolean> {
    return this.playFrom(resumeSecondsOf(this.position()) ?? undefined);
  }

  restart(): Promise<boolean> {
    return this.playFrom(undefined);
  }

  /** Begins what plays on the page anew, where it is. */
  reopen(): void {
    const playback = this.playback();
    if (playback) void this.playFrom(this.reachedIn(playback));
  }

  /** The film at a new address. */
  async renew({ startTime }: ResolvedPlayback): Promise<ResolvedPlayback> {
    return { ...(await this.resolve()), startTime };
  }

  /** Ends mpv or VLC. When that fails, the button goes on offering it. */
  async stopWindow(): Promise<void> {
    const session = this.button.matchedSession();
    if (session) await this.closeWindow(session);
  }

  /** Also drops a film that is about to start. */
  override close(): void {
    this.starts.start();
    super.close();
  }

  override handleTimeUpdate(update: PlayerTimeUpdate): void {
    this.hasPicture.set(true);
    super.handleTimeUpdate(update);
  }

  handleFailure(): void {
    this.hasPicture.set(false);
  }

  async toggleWatched(): Promise<void> {
    const content = this.content();
    if (!content) return;
    const durationSeconds = this.film.durationSeconds?.();
    await this.watched.toggle({
      ...content,
      durationSeconds,
      stillCurrent: () => this.content() === content,
    });
  }

  /** The copy that takes the place of the film. */
  protected otherCopy(): PlaybackContentInfo | null {
    return null;
  }

  /** Where what the main button plays was left. */
  protected nextPosition(): PlaybackPosition | null {
    return this.position();
  }

  protected playFrom(startTime: number | undefined): Promise<boolean> {
    return this.start(async () => ({ ...(await this.resolve()), startTime }));
  }

  /** Says why when there is no stream. */
  protected async start(
    getPlayback: () => Promise<ResolvedPlayback>,
    isWanted: () => boolean = () => true,
  ): Promise<boolean> {
    if (this.external.isLaunchPending()) return false;
    const ticket = this.starts.start();
    const film = this.film.sessionKey();
    const isCurrent = (): boolean =>
      this.starts.isLatest(ticket) && this.film.sessionKey() === film && isWanted();
    const pending = this.pendingStarts.begin(film);
    try {
      const playback = await getPlayback();
      if (!isCurrent() || !(await this.endWindowBefore()) || !isCurrent()) return false;
      this.launch.set(null);
      return await this.play(playback);
    } catch (error) {
      if (!isCurrent()) return false;
      this.logger.error('Failed to start a film:', error);
      showPlaybackFailure(this.notices, error);
      return false;
    } finally {
      this.pendingStarts.settle(pending);
    }
  }

  protected override show(position: PlaybackPosition): void {
    this.listed.showPosition(position);
    this.take(position);
  }

  /** Those of other titles change nothing. */
  protected take(position: PlaybackPosition): void {
    if (isSameContent(position, this.content())) this.stored.set(position);
  }

  protected override async followLaunch(
    { contentInfo: content }: ResolvedPlayback,
    opening: Promise<ExternalPlayerSession | undefined>,
  ): Promise<boolean> {
    const launch: WindowLaunch = { film: this.content(), content };
    this.launch.set(launch);
    this.pendingLaunch.set(launch);
    try {
      const session = await opening;
      // The user may have gone on to another film, or to another player.
      if (session?.status === 'playing' && this.pendingLaunch() === launch && launch.film === this.content())
        return true;
      const isGone = !session || !isExternalSessionActive(session) || (await this.closeWindow(session));
      if (isGone) this.launch.update((latest) => (latest === launch ? null : latest));
      return false;
    } finally {
      this.pendingLaunch.update((latest) => (latest === launch ? null : latest));
    }
  }

  private async resolve(): Promise<ResolvedPlayback> {
    const playback = await this.film.getPlayback();
    if (!playback) throw new Error('nothing_to_play');
    return playback;
  }

  /** Answers whether nothing stands in the way of another playback. */
  private async endWindowBefore(): Promise<boolean> {
    const active = this.windows.activeSession();
    // Also that of a film which the page has shown before.
    const isOwn = active?.contentInfo && isSameContent(active.contentInfo, this.launch()?.content);
    const session = isOwn ? active : this.button.matchedSession();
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
}

export function isSameContent(
  one: Pick<PlaybackPosition, 'playlistId' | 'contentXtreamId' | 'contentType'>,
  other: PlaybackContentInfo | null | undefined,
): boolean {
  return (
    one.contentType === other?.contentType &&
    one.playlistId === other.playlistId &&
    one.contentXtreamId === other.contentXtreamId
  );
}
