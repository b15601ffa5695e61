/*
 * Shows one series and connects its parts: the series and its playback come in as inputs, and the
 * user's choices go out as outputs or into the signals of the series. The download adapter is
 * derived from both inputs, so it is made anew when either is replaced. Choosing a season writes
 * to the series itself, not to a copy kept here.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { PortalInlinePlayerComponent } from '~/player/inline/portal-inline-player.component';
import { DetailActionsDirective } from '~/widgets/detail/detail-slots';
import { ViewInPortalActionComponent } from '~/widgets/detail/view-in-portal-action.component';
import { SeriesActionsComponent } from '../details/series-actions.component';
import type { SimilarTitle } from '../details/similar-titles.component';
import { TitleViewComponent } from '../details/title-view.component';
import { createSeasonDownloadAdapter } from '../season-downloads/season-download-adapter';
import { SeasonContainerComponent } from '../seasons/season-container.component';
import type { SeriesPlayback } from './series-playback';
import type { ShownSeries } from './shown-series';

/** The page of a series, whatever source it is from: its facts, its player, and its episodes. */
@Component({
  selector: 'app-series-view',
  templateUrl: './series-view.component.html',
  host: { style: 'display: block; height: 100%; min-height: 0' },
  imports: [
    DetailActionsDirective,
    PortalInlinePlayerComponent,
    SeasonContainerComponent,
    SeriesActionsComponent,
    TitleViewComponent,
    ViewInPortalActionComponent,
  ],
})
export class SeriesViewComponent {
  private readonly translations = inject(TranslateService);

  /** Another one begins at the top and takes the focus. */
  readonly titleId = input.required<string | number | null>();
  readonly series = input.required<ShownSeries>();
  readonly playback = input.required<SeriesPlayback>();
  readonly isFavorite = input(false);
  readonly similar = input<readonly SimilarTitle[]>([]);

  /** What it is to be now. */
  readonly favoriteToggled = output<boolean>();
  readonly backClicked = output();

  /**
   * Null while the playback has no key for the series, so there is nothing to file downloads
   * under. The scope is read here, so a change of it makes a new adapter.
   */
  protected readonly downloads = computed(() => {
    const series = this.series();
    const key = this.playback().series();
    if (!key) return null;
    return createSeasonDownloadAdapter({
      key,
      scope: series.episodeScope?.(),
      shown: series.view,
      // Passed as a function, so the language is looked up when the adapter asks; 'en' stands in
      // while none is set.
      language: () => this.translations.currentLang() ?? 'en',
      getPlayback: (episode) => series.getPlayback(episode, 'download'),
    });
  });

  /**
   * Playback is closed first, so a parent that removes this page on the event finds it already
   * ended.
   */
  protected goBack(): void {
    this.playback().close();
    this.backClicked.emit();
  }

  /**
   * The season is selected before its episodes are there, so the page can switch at once. Without
   * `loading` the selection is all that happens. The promise may be dropped, since failures of a
   * load do not come back as rejections.
   */
  protected selectSeason(key: string): void {
    const { selectedSeason, loading } = this.series();
    selectedSeason.set(key);
    void loading?.load(key);
  }
}
