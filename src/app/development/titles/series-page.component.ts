/*
 * Shows a series of three seasons built from one list of ten episodes. The watch positions are the
 * state that matters: a signal holds a map from episode id to position, mark replaces that map,
 * and the quick start is computed again from it and the fixed seasons. Positions and episodes meet
 * only through their ids, so both have to follow the same numbering.
 */
import { Component, computed, signal } from '@angular/core';
import type { PlaybackPosition } from '~common/players/player-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { resolveSeriesQuickStart } from '~/library/positions/series-quick-start';
import { SeriesActionsComponent } from '~/portal/details/series-actions.component';
import { type ShownTitle, TitleViewComponent } from '~/portal/details/title-view.component';
import { SeasonContainerComponent } from '~/portal/seasons/season-container.component';
import type { EpisodeWatchToggle } from '~/portal/seasons/watch-toggles';
import { DetailActionsDirective } from '~/widgets/detail/detail-slots';
import { artwork } from './artwork';

const EPISODES: [title: string, plot: string, minutes: number][] = [
  ['The spring', 'Marta walks to where the river begins, to ask it a favour.', 48],
  ['First ferry', 'A passenger pays for two and travels alone.', 46],
  ['Through the gorge', 'The only way to the doctor is the one that nobody takes.', 51],
  ['The other bank', 'An evening among people who have waved for thirty years.', 47],
  ['High water', 'Rain for nine days, and a house that wants to leave.', 52],
  ['The bridge', 'The engineers have come.', 49],
  ['Drift ice', 'The last crossing of the year.', 58],
  ['Sand', 'Nobody moves.', 45],
  ['Lights out', 'A night without a lamp.', 47],
  ['Home', 'One last passenger.', 61],
];

/**
 * An id joins season and episode, so 203 is the third of season 2; ids stay distinct up to 100
 * episodes a season. Minutes become seconds, 48 giving 2880. Pictures depend on the episode number
 * alone and are shared between seasons.
 */
const season = (number: number): XtreamEpisode[] =>
  EPISODES.map(([title, plot, minutes], index) => ({
    id: number * 100 + index + 1,
    episode_num: index + 1,
    title,
    season: number,
    info: { plot, duration_secs: minutes * 60, movie_image: artwork(`ep${index + 1}`, 320, 180) },
  }));

/**
 * Returns a key and value pair for the map below. The length is 3060 seconds whatever minutes the
 * episode lists, so a position of 3060 means seen to the end.
 */
const seen = (id: number, positionSeconds: number): [number, PlaybackPosition] => [
  id,
  { contentXtreamId: id, contentType: 'episode', positionSeconds, durationSeconds: 3060 },
];

/**
 * Takes a single parameter, so map can be given it directly: the index that map passes as well is
 * ignored.
 */
const person = (name: string) => ({
  name,
  profileUrl: artwork(`person-${name.split(' ')[0].toLowerCase()}`),
});

/** A series in the middle of its second season, from fixed data. Marks of episodes are kept while the page is open. */
@Component({
  selector: 'app-series-page',
  templateUrl: './series-page.component.html',
  styles: 'main { height: 100vh }',
  imports: [DetailActionsDirective, SeasonContainerComponent, SeriesActionsComponent, TitleViewComponent],
})
export class SeriesPageComponent {
  protected readonly shown: ShownTitle = {
    title: 'The ferrywoman',
    description:
      "Nine bends of the river, two banks that don't speak, and one ferry between them. A year with Marta Vell, who takes everybody across and keeps what they tell her.",
    posterUrl: artwork('the-ferrywoman'),
    backdropUrl: artwork('the-ferrywoman-wide', 1600, 900),
    statusKey: 'XTREAM.SERIES_STATUS_RETURNING',
    year: 2025,
    genre: 'Drama, Family',
    duration: '48 min/ep',
    rating: '8.1',
    country: 'Portugal',
    castKey: 'XTREAM.CAST',
    tmdbCast: ['Ida Mor', 'Jonas Veil', 'Tomas Rek'].map(person),
    tmdbDirectors: [person('Maja Lund')],
  };
  protected readonly seasons = { 1: season(1), 2: season(2), 3: season(3) };
  /**
   * Keyed by season number, like the posters; seasons 1 and 3 have no entry in either.
   */
  protected readonly descriptions = {
    2: 'Summer takes the water away, and both banks begin to talk about a bridge.',
  };
  protected readonly posters = { 2: artwork('season-2') };

  /**
   * Season 1 (101 to 110) and the first two episodes of season 2 are finished; 203 stands at 1670
   * of 3060 seconds, about 55 %. Season 3 has no entries.
   */
  protected readonly positions = signal(
    new Map([
      ...EPISODES.map((_, index) => seen(101 + index, 3060)),
      ...[seen(201, 3060), seen(202, 3060), seen(203, 1670)],
    ]),
  );
  protected readonly isFavorite = signal(false);
  protected readonly opening = signal<number | null>(null);
  protected readonly quickStart = computed(() =>
    resolveSeriesQuickStart({ seasons: this.seasons, playbackPositions: this.positions() }),
  );

  /**
   * Takes a batch and applies it as one update. A request without a next position removes the
   * entry, and if an id comes twice, the later request wins.
   */
  protected mark(requests: EpisodeWatchToggle[]): void {
    // A copy is needed because a signal compares by reference: changing the current map and
    // setting it again would not update quickStart.
    const positions = new Map(this.positions());
    for (const { contentXtreamId, nextPosition } of requests) {
      if (nextPosition) positions.set(contentXtreamId, nextPosition);
      else positions.delete(contentXtreamId);
    }
    this.positions.set(positions);
  }
}
