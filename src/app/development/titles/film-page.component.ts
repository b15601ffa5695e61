/*
 * Shows the film view for one invented film, with portal services replaced by fixed answers. The
 * player and the external playback share one session signal: opening a playback puts the mpv
 * session into it, and closing puts null back. Recommendations come from the film's own record and
 * are matched by SIMILAR. The film is built when the module loads, so its picture folder is read
 * from the address at that moment.
 */
import { Component, signal } from '@angular/core';
import type { ExternalPlayerSession } from '~common/players/player-records';
import type { TmdbRecommendation } from '~common/title-metadata';
import {
  type CrossPortalSimilarItem,
  CrossPortalSimilarService,
} from '~/library/matching/cross-portal-similar.service';
import { viewXtreamFilm } from '~/library/metadata/vod-details';
import { PORTAL_EXTERNAL_PLAYBACK, PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import { createSimilarInPortals } from '~/portal/details/similar-in-portals';
import { FilmPlayer } from '~/portal/film/film-player';
import { FilmViewComponent } from '~/portal/film/film-view.component';
import type { ShownFilm } from '~/portal/film/shown-film';
import { artwork, FILM_TITLES, posterOf } from './artwork';

/** Finds each recommendation in one of two sources. */
const SIMILAR: Partial<CrossPortalSimilarService> = {
  isAvailable: true,
  // The index serves as id, so the first three recommendations are found in 'Cinema box' and the
  // other eight in 'Old provider'. The double cast bypasses the type check, so a change to
  // CrossPortalSimilarItem will not be reported here.
  matchRecommendations: (titles) =>
    Promise.resolve(
      titles.map(({ title, posterUrl = null }, xtreamId) => ({
        title,
        posterUrl,
        year: null,
        candidates: [],
        match: { playlistName: xtreamId < 3 ? 'Cinema box' : 'Old provider', xtreamId },
      })) as unknown as CrossPortalSimilarItem[],
    ),
  visible: (items) => [...items],
  buildLink: () => ['/dev/films'],
};

/**
 * The picture is named after the first name alone: 'Liv Berg' gives 'person-liv', and people who
 * share a first name share a picture.
 */
const person = (name: string, character?: string) => ({
  name,
  character,
  profileUrl: artwork(`person-${name.split(' ')[0].toLowerCase()}`),
});

/**
 * The recommendations are the titles from index 7 on, which leaves out this film at index 0. Their
 * tmdbId is the place in that shorter list, hence 0 to 10.
 */
const FILM = viewXtreamFilm({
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
      originalTitle: null,
      year: 2026,
      posterUrl: posterOf(title),
    })),
  },
});

const CONTENT = { playlistId: 'home', contentXtreamId: 1, contentType: 'vod' } as const;
const MPV: ExternalPlayerSession = {
  id: 'mpv-1',
  player: 'mpv',
  status: 'playing',
  canClose: true,
  streamUrl: '',
  updatedAt: '',
  contentInfo: CONTENT,
};

/** Left at 48:12, and opened in mpv. */
const PLAYERS = {
  session: signal<ExternalPlayerSession | null>(null),
  player: {
    isEmbeddedPlayer: () => false,
    // Ignores the playback it is given. The session is set before the promise resolves, so the
    // signal already holds it when the caller gets its answer. PLAYERS can be named inside its own
    // initialiser because this body runs later.
    openResolvedPlayback: async () => {
      PLAYERS.session.set(MPV);
      return MPV;
    },
  },
  positions: {
    // 2892 of 6720 seconds is about 43 %, and 6720 seconds are the film's 01:52:00. Saving and
    // clearing do nothing, so a later read gives the same place again.
    getPlaybackPosition: async () => ({ ...CONTENT, positionSeconds: 2892, durationSeconds: 6720 }),
    savePlaybackPositionOrThrow: async () => undefined,
    clearPlaybackPositionOrThrow: async () => undefined,
  },
};

/** A film that was begun, from fixed data. */
@Component({
  selector: 'app-film-page',
  template: `
    <main>
      <app-film-view
        [film]="film"
        [player]="player"
        [isFavorite]="isFavorite()"
        [similar]="similar()"
        (favoriteToggled)="isFavorite.set($event)"
      />
    </main>
  `,
  styles: 'main { height: 100vh }',
  providers: [
    { provide: CrossPortalSimilarService, useValue: SIMILAR },
    { provide: PORTAL_PLAYER, useValue: PLAYERS.player },
    {
      provide: PORTAL_EXTERNAL_PLAYBACK,
      useValue: { activeSession: PLAYERS.session, closeSession: async () => PLAYERS.session.set(null) },
    },
    { provide: PORTAL_PLAYBACK_POSITIONS, useValue: PLAYERS.positions },
  ],
  imports: [FilmViewComponent],
})
export class FilmPageComponent {
  /**
   * Must stay above player, whose initialiser reads it: fields are set in the order in which they
   * are written.
   */
  protected readonly film: ShownFilm = {
    sessionKey: signal('film'),
    contentInfo: signal(CONTENT),
    view: signal(FILM),
    getPlayback: async () => ({ streamUrl: 'assets/not-there.mp4', title: FILM.title, contentInfo: CONTENT }),
  };
  protected readonly player = new FilmPlayer(this.film, {
    showPosition: () => undefined,
    loadAllPositions: async () => undefined,
  });
  protected readonly isFavorite = signal(false);
  protected readonly similar = createSimilarInPortals({
    type: 'movie',
    recommendations: () => FILM.tmdbRecommendations,
  });
}
