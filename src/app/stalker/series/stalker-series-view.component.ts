import { Component, inject, output } from '@angular/core';
import { STREAM_RENEWAL, type StreamRenewal } from '~/player/playback/stream-renewal';
import { createSimilarInPortals } from '~/portal/details/similar-in-portals';
import { SeriesPlayback } from '~/portal/series/series-playback';
import { SeriesPositions } from '~/portal/series/series-positions';
import { SeriesViewComponent } from '~/portal/series/series-view.component';
import { StalkerStore } from '../catalog/stalker.store';
import { findLegacyPositions } from './legacy-series-positions';
import { StalkerSeries } from './stalker-series';

/** The page of the series that is selected in the `StalkerStore`. */
@Component({
  selector: 'app-stalker-series-view',
  template: `
    @if (series.item(); as item) {
      <app-series-view
        [titleId]="item.id"
        [series]="series"
        [playback]="playback"
        [isFavorite]="store.isFavorite(item)"
        [similar]="similar()"
        (favoriteToggled)="store.setFavorite(item, $event)"
        (backClicked)="backClicked.emit()"
      />
    }
  `,
  providers: [
    {
      provide: STREAM_RENEWAL,
      useFactory: (): StreamRenewal => {
        const page = inject(StalkerSeriesViewComponent);
        return (playback) => page.playback.renew(playback);
      },
    },
  ],
  host: { style: 'display: block; height: 100%; min-height: 0' },
  imports: [SeriesViewComponent],
})
export class StalkerSeriesViewComponent {
  readonly backClicked = output();

  protected readonly store = inject(StalkerStore);
  protected readonly series = new StalkerSeries();
  readonly playback = new SeriesPlayback({
    series: this.series.key,
    episodes: this.series.episodes,
    loading: this.series.loading,
    positions: new SeriesPositions({
      series: this.series.key,
      onPlayed: (position) => this.store.showPosition(position),
      onMarked: () => void this.store.loadAllPositions(),
      findFormer: (positions) =>
        findLegacyPositions(positions, Object.values(this.series.providedEpisodes()).flat()),
    }),
    resolve: (episode) => this.series.getPlayback(episode),
  });
  protected readonly similar = createSimilarInPortals({
    type: 'series',
    recommendations: () => this.series.item()?.info.tmdb_recommendations,
  });
}
