/*
 * Passes the two presenters to the template and reports clicks as events without deciding anything
 * itself. What a click on the season or series means is worked out by the parent from the same
 * `SeasonWatchPresenter`.
 */
import { Component, input, model, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { CountKeyPipe } from '~/core/locale/count-key';
import type { SeasonDownloadPresenter } from '../season-downloads/season-download-presenter';
import type { SeasonWatchPresenter } from './season-watch-presenter';

/**
 * `SeasonContainerComponent` also stores these words as the saved layout, so renaming 'list' would
 * turn saved lists into grids.
 */
export type EpisodeLayout = 'grid' | 'list';

const LAYOUTS: { layout: EpisodeLayout; icon: string; labelKey: string }[] = [
  { layout: 'grid', icon: 'grid_view', labelKey: 'PORTALS.GRID_VIEW' },
  { layout: 'list', icon: 'view_list', labelKey: 'PORTALS.LIST_VIEW' },
];

/** The heading of the season panel, with what can be done to a season and to the whole series. */
@Component({
  selector: 'app-season-header',
  templateUrl: './season-header.component.html',
  styleUrl: './season-header.component.scss',
  imports: [CountKeyPipe, MatIcon, MatMenuModule, MatProgressSpinner, TranslatePipe],
})
export class SeasonHeaderComponent {
  readonly watch = input.required<SeasonWatchPresenter>();
  readonly downloads = input.required<SeasonDownloadPresenter>();
  /** Whether a season or the series is being marked. */
  readonly isBusy = input(false);
  readonly hasLayouts = input(true);
  /**
   * Two-way: a value set here also goes out to the parent.
   */
  readonly layout = model.required<EpisodeLayout>();

  /**
   * Carries no value; the receiver asks the presenter for the request at that moment.
   */
  readonly seasonToggled = output();
  readonly seriesToggled = output();

  protected readonly layouts = LAYOUTS;
}
