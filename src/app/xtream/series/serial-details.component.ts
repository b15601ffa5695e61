import { Component, computed, inject, input } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { NoticesService } from '~/core/dialogs/notices.service';
import type { SeriesResumeTarget } from '~/library/collections/collection-item';
import { PortalInlinePlayerComponent } from '~/player/inline/portal-inline-player.component';
import { PersonStripComponent } from '~/portal/details/person-strip.component';
import { SeriesActionsComponent } from '~/portal/details/series-actions.component';
import { TitleExtrasComponent } from '~/portal/details/title-extras.component';
import { TitleTagsComponent } from '~/portal/details/title-tags.component';
import { SeasonContainerComponent } from '~/portal/seasons/season-container.component';
import { SeriesPlayback } from '~/portal/series/series-playback';
import { SeriesPositions } from '~/portal/series/series-positions';
import { FocusableDirective } from '~/tv/focus/focusable.directive';
import {
  DetailActionsDirective,
  DetailMetaDirective,
  DetailTagsDirective,
} from '~/widgets/detail/detail-slots';
import { PortalDetailShellComponent } from '~/widgets/detail/portal-detail-shell.component';
import { ViewInPortalActionComponent } from '~/widgets/detail/view-in-portal-action.component';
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
  imports: [
    DetailActionsDirective,
    DetailMetaDirective,
    DetailTagsDirective,
    FocusableDirective,
    MatButton,
    PersonStripComponent,
    PortalDetailShellComponent,
    PortalInlinePlayerComponent,
    SeasonContainerComponent,
    SeriesActionsComponent,
    TitleExtrasComponent,
    TitleTagsComponent,
    TranslatePipe,
    ViewInPortalActionComponent,
  ],
})
export class SerialDetailsComponent {
  /** These two are parameters of the route. */
  readonly categoryId = input('');
  readonly titleId = input('');
  /** The episode with which the page begins. */
  readonly resumeTarget = input<SeriesResumeTarget | null>();

  private readonly store = inject(XtreamStore);
  private readonly notices = inject(NoticesService);
  private readonly recordRecent = createXtreamRecentRecorder();

  protected readonly seriesId = computed(() => Number(this.titleId()) || 0);
  protected readonly playlistId = computed(() => this.store.playlistId() ?? '');
  protected readonly series = new XtreamSeries(this.seriesId, this.categoryId);
  protected readonly page = new XtreamTitlePage(this.series, this.categoryId);
  private readonly seriesKey = computed(() => {
    const key = this.series.key();
    return key && { playlistId: key.playlistId, seriesId: key.xtreamId };
  });
  protected readonly positions = new SeriesPositions({
    series: this.seriesKey,
    onPlayed: (position) => this.store.showPosition(position),
    onMarked: () => void this.store.loadAllPositions(),
  });
  protected readonly playback = new SeriesPlayback({
    series: this.seriesKey,
    episodes: this.series.episodes,
    positions: this.positions,
    resolve: (episode) => this.resolve(episode),
    resumeTarget: this.resumeTarget,
  });
  protected readonly similar = createSimilarTitles({
    type: 'series',
    xtreamId: this.seriesId,
    recommendations: () => this.series.info()?.tmdb_recommendations,
  });

  protected goBack(): void {
    this.playback.close();
    this.page.goBack();
  }

  protected tellThatAddressWasCopied(): void {
    this.notices.show('PORTALS.STREAM_URL_COPIED');
  }

  /** The history names the series, not the episode. */
  private async resolve(episode: XtreamEpisode) {
    const key = this.series.key();
    const playback = await this.series.getPlayback(episode);
    if (key && playback)
      this.recordRecent(playback.streamUrl, key, this.series.view().backdropUrl || undefined);
    return playback;
  }
}
