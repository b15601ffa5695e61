/*
 * Wires up the page of one series from two route parameters. They become signals that feed the
 * series object, and this in turn feeds the title page, the playback of episodes and the similar
 * titles. Playback asks `resolve` for the stream of an episode, which also enters the series in
 * the recent list. The objects are built in field initialisers because they need the injection
 * context, and each of them uses fields above it, so the order of the fields matters.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { SeriesPlayback } from '~/portal/series/series-playback';
import { SeriesPositions } from '~/portal/series/series-positions';
import { SeriesViewComponent } from '~/portal/series/series-view.component';
import { createSimilarTitles } from '../details/similar-titles';
import { XtreamTitlePage } from '../details/title-page';
import { createXtreamRecentRecorder } from '../recent-recorder';
import { XtreamStore } from '../store/xtream.store';
import { XtreamSeries } from './xtream-series';

/** The page of a series of an Xtream source. */
@Component({
  selector: 'app-serial-details',
  templateUrl: './serial-details.component.html',
  host: { style: 'display: block; height: 100%; min-height: 0' },
  imports: [SeriesViewComponent],
})
export class SerialDetailsComponent {
  /** These two are parameters of the route. */
  readonly categoryId = input('');
  readonly titleId = input('');

  private readonly store = inject(XtreamStore);
  private readonly recordRecent = createXtreamRecentRecorder();

  /**
   * A parameter that is empty or not a number gives 0.
   */
  private readonly seriesId = computed(() => Number(this.titleId()) || 0);
  protected readonly series = new XtreamSeries(this.seriesId, this.categoryId);
  protected readonly page = new XtreamTitlePage(this.series, this.categoryId);
  /**
   * Carries just the two ids that playback and positions go by, and stays empty as long as the
   * series has no key.
   */
  private readonly seriesKey = computed(() => {
    const key = this.series.key();
    return key && { playlistId: key.playlistId, seriesId: key.xtreamId };
  });
  protected readonly playback = new SeriesPlayback({
    series: this.seriesKey,
    episodes: this.series.episodes,
    positions: new SeriesPositions({
      series: this.seriesKey,
      // One played position is handed to the store as it is, while marking makes the store load
      // all positions again.
      onPlayed: (position) => this.store.showPosition(position),
      onMarked: () => void this.store.loadAllPositions(),
    }),
    resolve: (episode) => this.resolve(episode),
  });
  protected readonly similar = createSimilarTitles({
    type: 'series',
    xtreamId: this.seriesId,
    // A function, so the recommendations are read when needed; they are undefined until the
    // details have come.
    recommendations: () => this.series.info()?.tmdb_recommendations,
  });

  /** The history names the series, not the episode. */
  private async resolve(episode: XtreamEpisode) {
    const key = this.series.key();
    const playback = await this.series.getPlayback(episode);
    // Nothing is recorded for an episode that can't be played; its null goes back to the playback
    // all the same.
    if (key && playback) this.recordRecent(playback.streamUrl, key, this.series.entry());
    return playback;
  }
}
