import { Component, computed, inject, input, output } from '@angular/core';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { PORTAL_EXTERNAL_PLAYBACK, PORTAL_PLAYBACK_POSITIONS } from '~/library/portal-tokens';
import { createExternalSessionButtonState } from '~/library/positions/external-session-button';
import { createMovieWatchedToggle } from '~/library/positions/movie-watched-toggle';
import { hasResumablePosition } from '~/library/positions/resumable-position';
import { MOVIE_WATCHED_MESSAGE_KEYS } from '~/library/positions/watch-state';
import { buildPlaybackSessionKey } from '~/player/playback/playback-session-key';
import { STREAM_RENEWAL, type StreamRenewal } from '~/player/playback/stream-renewal';
import { VodDetailsComponent } from '~/portal/details/vod-details.component';
import { StalkerStore } from '../catalog/stalker.store';
import type { StalkerFilm } from '../items/stalker-records';
import { stalkerNumericId } from '../items/stalker-ids';
import { StalkerFilmFilesComponent } from './stalker-film-files.component';
import { StalkerFilmPlayback } from './stalker-film-playback';

const NOTICE_MS = 5000;

/** The page of a film of the open portal. */
@Component({
  selector: 'app-stalker-film',
  template: `
    <app-vod-details
      [item]="film()"
      [providerOnly]="providerOnly()"
      [getPlayback]="getPlayback"
      [playbackSessionKey]="playbackSessionKey()"
      [inlinePlayback]="playback.inlinePlayback()"
      [externalPlayback]="externalPlayback()"
      [playbackPosition]="resumeSeconds()"
      [playbackStartPending]="playback.isStarting()"
      [isFavorite]="store.isFavorite(film().data)"
      [isWatched]="watched.isWatched()"
      [watchedToggleBusy]="watched.busy()"
      [watchedToggleReady]="playback.isPositionKnown()"
      (playClicked)="playback.start()"
      (resumeClicked)="playback.start($event.positionSeconds)"
      (favoriteToggled)="store.setFavorite(film().data, $event.isFavorite)"
      (watchedToggled)="toggleWatched()"
      (inlineTimeUpdated)="playback.handleTimeUpdate($event)"
      (inlinePlaybackClosed)="playback.close()"
      (inlineExternalFallbackRequested)="playback.handOver($event)"
      (streamUrlCopied)="notices.show('PORTALS.STREAM_URL_COPIED')"
      (backClicked)="backClicked.emit()"
    >
      @if (playback.files().length > 1) {
        <app-stalker-film-files
          more-actions
          [files]="playback.files()"
          [chosen]="playback.file()"
          (fileChosen)="playback.chooseFile($event)"
        />
      }
    </app-vod-details>
  `,
  providers: [
    {
      provide: STREAM_RENEWAL,
      useFactory: (): StreamRenewal => {
        const page = inject(StalkerFilmComponent);
        return (playback) => page.playback.renew(playback);
      },
    },
  ],
  host: { style: 'display: block; height: 100%; min-height: 0' },
  imports: [StalkerFilmFilesComponent, VodDetailsComponent],
})
export class StalkerFilmComponent {
  readonly film = input.required<StalkerFilm>();
  /** Shows the provider's copy alone, whatever was downloaded. */
  readonly providerOnly = input(false);
  readonly backClicked = output();

  protected readonly store = inject(StalkerStore);
  protected readonly notices = inject(NoticesService);
  protected readonly externalPlayback = inject(PORTAL_EXTERNAL_PLAYBACK).activeSession;

  private readonly contentId = computed(() => stalkerNumericId(this.film().data.id));
  protected readonly playbackSessionKey = computed(() => {
    const { playlistId: sourceId, data, cmd = '' } = this.film();
    return buildPlaybackSessionKey({ kind: 'vod', sourceId, contentId: data.id || cmd });
  });
  readonly playback = new StalkerFilmPlayback(this.film);
  protected readonly resumeSeconds = computed(() => {
    const position = this.playback.position();
    return hasResumablePosition(position) ? (position?.positionSeconds ?? null) : null;
  });
  private readonly external = createExternalSessionButtonState({
    session: this.externalPlayback,
    playlistId: computed(() => this.film().playlistId),
    contentId: this.contentId,
  });
  protected readonly watched = createMovieWatchedToggle({
    playbackPositions: inject(PORTAL_PLAYBACK_POSITIONS),
    position: this.playback.position,
    applyPosition: (position) => this.playback.replacePosition(position),
    playingNow: computed(
      () =>
        this.playback.inlinePlayback() !== null ||
        this.playback.isStarting() ||
        this.external.matchedSession() !== null,
    ),
    positionReady: this.playback.isPositionKnown,
    notify: (kind) =>
      this.notices.show(MOVIE_WATCHED_MESSAGE_KEYS[kind], { duration: NOTICE_MS, error: kind === 'failed' }),
    onPersisted: () => this.store.loadAllPositions(),
    logger: createLogger('StalkerFilmWatched'),
  });

  /** A link of its own, since portals give links that are good once. */
  protected readonly getPlayback = () => this.playback.resolve();

  protected toggleWatched(): void {
    const { playlistId } = this.film();
    const contentXtreamId = this.contentId();
    if (contentXtreamId === null) return;
    const stillCurrent = (): boolean =>
      this.film().playlistId === playlistId && this.contentId() === contentXtreamId;
    void this.watched.toggle({ playlistId, contentXtreamId, stillCurrent });
  }
}
