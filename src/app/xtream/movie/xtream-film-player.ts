/*
 * Extends the general film player with copies of the same film in other accounts. The copies
 * service picks and switches copies; it is bound here to the film, to the running state and to a
 * way of starting playback. In return it is told how far the film has got, so that another copy
 * can go on from there. Starts of the page's own film, closing and handing over to an external
 * player first cancel a switch that is still pending, as it could otherwise take over later.
 */
import { computed, effect, inject, linkedSignal, untracked } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaybackContentInfo, PlaybackPosition } from '~common/players/player-records';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { injectTranslator } from '~/core/locale/translator';
import { createPrimaryActionState, resumeSecondsOf } from '~/library/positions/resumable-position';
import type { PlayerTimeUpdate } from '~/player/controller/hosted-player';
import { providedValue } from '~/player/movie-copies/vod-failover-score';
import { buildMultiSourceMovie, type VodSourceCandidate } from '~/player/movie-copies/vod-source';
import type { ExternalFallbackRequest } from '~/player/view/web-player-view.component';
import { FilmPlayer, isSameContent } from '~/portal/film/film-player';
import { MultiSourceService } from '../movie-copies/multi-source.service';
import { createXtreamRecentRecorder } from '../recent-recorder';
import { XtreamStore } from '../store/xtream.store';
import type { XtreamMovie } from './xtream-movie';

const NOTICE_MS = 10_000;

/** Plays the film of an Xtream source's page, or a copy of it in another account. */
export class XtreamFilmPlayer extends FilmPlayer {
  override readonly copies = inject(MultiSourceService);
  private readonly translate = injectTranslator();
  private readonly recordRecent = createXtreamRecentRecorder();

  private readonly activeCopy = computed(() => this.copies.sources().find((copy) => copy.isActive));
  /**
   * Null while the active copy is the film on the page itself, so that the rest of the class can
   * treat any value as a different copy.
   */
  private readonly activeOtherCopy = computed((): PlaybackContentInfo | null => {
    const { playlistId, contentId = 0 } = this.activeCopy() ?? {};
    const content = playlistId && ({ playlistId, contentXtreamId: contentId, contentType: 'vod' } as const);
    return content && !isSameContent(content, this.content()) ? content : null;
  });
  /** Where whichever copy plays was last. */
  private readonly lastPosition = linkedSignal(() => this.position());
  private readonly mainButton = createPrimaryActionState({
    sources: this.copies.sources,
    routePlaylistId: computed(() => this.content()?.playlistId),
    routeContentId: computed(() => this.content()?.contentXtreamId),
    routePosition: this.position,
    livePosition: this.lastPosition,
    load: (copy) => this.positionOf(copy),
  });
  /** Playlist, quality and container of the copy that plays. */
  readonly playingFrom = computed(() => {
    // Empty parts are left out: a copy of 'List b' with the container mkv and no provided quality
    // reads 'List b · mkv'.
    const copy = this.activeCopy();
    if (!copy || !this.isRunning()) return null;
    const name = sanitizePlaylistTitle(copy.playlistName, copy.playlistId);
    return [name, providedValue(copy.quality), providedValue(copy.container)].filter(Boolean).join(' · ');
  });

  constructor(private readonly movie: XtreamMovie) {
    const store = inject(XtreamStore);
    super(movie, store);
    // Possible only after `super`, because `copies` and the other fields get their values once the
    // base constructor has returned.
    this.copies.bind({
      movie: computed(() => {
        const playlist = store.currentPlaylist();
        return buildMultiSourceMovie({
          playlistId: playlist?.id,
          playlistName: playlist?.name,
          vodId: movie.key()?.xtreamId ?? 0,
          vodInfo: movie.info(),
          catalogItem: movie.catalogItem(),
          categoryName: movie.category()?.name,
          containerExtension: movie.details()?.movie_data?.container_extension,
        });
      }),
      playbackLive: this.isRunning,
      playbackStartBlocked: this.external.isLaunchPending,
      // Goes through the same `start` as other playback, with the service's own check of whether
      // the switch is still wanted.
      startPlayback: (playback, isCurrent) => this.start(() => Promise.resolve(playback), isCurrent),
    });
    // Another copy goes on where this one was left.
    effect(() => {
      const position = this.lastPosition();
      // Untracked, so that only a new position runs this again, and not the opening or closing of
      // a playback.
      untracked(() => {
        if (!position) return;
        if (this.playback()) this.copies.seedResumePosition(position.positionSeconds);
        else this.copies.reportPosition(position.positionSeconds);
      });
    });
  }

  /** Plays the copy that the user prefers, where that was left; else the one on the page. */
  override async resume(): Promise<boolean> {
    const outcome = await this.copies.playPinnedSource(async (copy) =>
      resumeSecondsOf(await this.positionOf(copy)),
    );
    // Only 'unavailable' falls back to the page's film. Any other outcome but 'played' answers
    // false without starting something else.
    return outcome === 'unavailable' ? super.resume() : outcome === 'played';
  }

  override async restart(): Promise<boolean> {
    // Without a preferred copy in another account the service is not asked at all; with one, the
    // fixed 0 makes it begin at the start instead of its stored position.
    const isOther = this.mainButton.foreignPin() !== null;
    const outcome = isOther ? await this.copies.playPinnedSource(() => Promise.resolve(0)) : 'unavailable';
    return outcome === 'unavailable' ? super.restart() : outcome === 'played';
  }

  /** Whichever copy plays, the history names the film on the page. */
  override play(playback: ResolvedPlayback): Promise<boolean> {
    const key = this.movie.key();
    if (key) this.recordRecent(playback.streamUrl, key, this.movie.entry());
    return super.play(playback);
  }

  override close(): void {
    // Comes before closing, so that a copy still being prepared can't start playing in a player
    // the user has just closed.
    this.copies.supersedePendingSwitch();
    super.close();
  }

  override handOver(request: ExternalFallbackRequest): void {
    this.copies.supersedePendingSwitch();
    super.handOver(request);
  }

  /** Keeps the place where another copy would go on. */
  override handleTimeUpdate(update: PlayerTimeUpdate): void {
    super.handleTimeUpdate(update);
    // Read after `super` has handled the update. A stream started at 600 that still shows 2
    // reports 600, so a switch during the jump doesn't lose the place.
    this.copies.reportPosition(this.reachedIn(this.playback()) ?? 0);
  }

  override handleFailure(): void {
    super.handleFailure();
    void this.failOver();
  }

  protected override otherCopy(): PlaybackContentInfo | null {
    return this.activeOtherCopy();
  }

  protected override nextPosition(): PlaybackPosition | null {
    return this.mainButton.position();
  }

  protected override async playFrom(startTime: number | undefined): Promise<boolean> {
    // Otherwise a switch to another copy that is still under way could replace the film started
    // here.
    this.copies.supersedePendingSwitch();
    const isStarted = await super.playFrom(startTime);
    // A failed start leaves both the reported place and the active copy as they were; without a
    // start time the place is 0.
    if (isStarted) {
      this.copies.reportPosition(startTime ?? 0);
      this.copies.markRouteSourceActive();
    }
    return isStarted;
  }

  protected override take(position: PlaybackPosition): void {
    super.take(position);
    const others = [this.otherCopy(), this.playback()?.contentInfo];
    // Accepts positions of the active other copy and of what is playing now, which may differ
    // during a switch; those of other titles change nothing here.
    if (others.some((copy) => isSameContent(position, copy))) this.lastPosition.set(position);
  }

  /** Tells the user when another copy goes on, with a way back. */
  private async failOver(): Promise<void> {
    const change = await this.copies.failover();
    // Without a replacement no notice appears, and what the base class did about the failure
    // stands.
    if (!change) return;
    const text = this.translate('PORTALS.MULTI_SOURCE.SWITCHED_TO', { playlist: change.playlistName });
    const warning = change.audioMayDiffer
      ? ` — ${this.translate('PORTALS.MULTI_SOURCE.SWITCH_AUDIO_WARNING')}`
      : '';
    this.notices.show(text + warning, {
      action: 'PORTALS.MULTI_SOURCE.UNDO',
      onAction: () => void this.copies.playPrevious(),
      duration: NOTICE_MS,
    });
  }

  private positionOf({ playlistId, contentId }: Pick<VodSourceCandidate, 'playlistId' | 'contentId'>) {
    return this.storage.getPlaybackPosition(playlistId, contentId, 'vod');
  }
}
