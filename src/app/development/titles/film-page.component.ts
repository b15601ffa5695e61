import { Component, signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { ExternalPlayerSession } from '~common/players/player-records';
import type { TmdbRecommendation } from '~common/title-metadata';
import {
  type CrossPortalSimilarItem,
  CrossPortalSimilarService,
} from '~/library/matching/cross-portal-similar.service';
import type { VodDetailSource } from '~/library/metadata/vod-details';
import { VodDetailsComponent } from '~/portal/details/vod-details.component';
import { artwork, FILM_TITLES, posterOf } from './artwork';

/** Finds each recommendation in one of two sources. */
const SIMILAR: Partial<CrossPortalSimilarService> = {
  isAvailable: true,
  matchRecommendations: (titles) =>
    Promise.resolve(
      titles.map(({ title, posterUrl = null }, xtreamId) => ({
        ...{ title, posterUrl, year: null, candidates: [] },
        match: { playlistName: xtreamId < 3 ? 'Cinema box' : 'Old provider', xtreamId },
      })) as unknown as CrossPortalSimilarItem[],
    ),
  visible: (items) => [...items],
  buildLink: () => ['/dev/films'],
};

const person = (name: string, character?: string) => ({
  ...{ name, character },
  profileUrl: artwork(`person-${name.split(' ')[0].toLowerCase()}`),
});

const FILM: VodDetailSource = {
  type: 'xtream',
  vodId: 1,
  playlistId: 'home',
  data: {
    info: {
      name: 'The white meridian',
      description:
        'Locked in the ice for a second winter, a young surveyor sets out to finish the line that her expedition was sent to draw. Four hundred kilometres on foot, with one sled, one lantern and a crew that has stopped believing in maps.',
      movie_image: posterOf('The white meridian'),
      backdrop_path: [artwork('the-white-meridian-wide', 1600, 900)],
      releasedate: '2026-03-12',
      genre: 'Adventure, Drama',
      country: 'Norway',
      duration: '01:52:00',
      rating_imdb: '7.8',
      youtube_trailer: 'aqz-KE-bpKQ',
      tmdb_cast: [
        person('Liv Berg', 'Ingrid'),
        person('Emil Ode', 'The captain'),
        person('Maja Lund'),
        person('Tomas Rek'),
      ],
      tmdb_directors: [person('Ada Holm')],
      tmdb_recommendations: FILM_TITLES.slice(7).map((title, tmdbId): TmdbRecommendation => ({
        tmdbId,
        title,
        year: 2026,
        posterUrl: posterOf(title),
      })),
    },
  },
};

/** A film that was begun, from fixed data. */
@Component({
  selector: 'app-film-page',
  template: `
    <main>
      <app-vod-details
        playbackSessionKey="film"
        [item]="film"
        [playbackPosition]="position()"
        [isFavorite]="isFavorite()"
        [isWatched]="isWatched()"
        [inlinePlayback]="playback()"
        [externalPlayback]="session()"
        (favoriteToggled)="isFavorite.set($event.isFavorite)"
        (watchedToggled)="isWatched.set($event.watched)"
        (resumeClicked)="session.set(mpv)"
        (playClicked)="playback.set({ streamUrl: 'assets/not-there.mp4', title: 'The white meridian' })"
        (inlinePlaybackClosed)="playback.set(null)"
      />
    </main>
  `,
  styles: 'main { height: 100vh }',
  providers: [{ provide: CrossPortalSimilarService, useValue: SIMILAR }],
  imports: [VodDetailsComponent],
})
export class FilmPageComponent {
  protected readonly film = FILM;
  protected readonly position = signal(2892);
  protected readonly isFavorite = signal(false);
  protected readonly isWatched = signal(false);
  protected readonly playback = signal<ResolvedPlayback | null>(null);
  protected readonly session = signal<ExternalPlayerSession | null>(null);
  protected readonly mpv: ExternalPlayerSession = {
    ...{ id: 'mpv-1', player: 'mpv', status: 'playing', canClose: true, streamUrl: '', updatedAt: '' },
    contentInfo: { playlistId: 'home', contentXtreamId: 1, contentType: 'vod' },
  };
}
