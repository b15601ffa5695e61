/*
 * Shows the browse page and keeps its chosen facets in three places in step: the shared filter
 * state, the history entry and the saved rows of the start page. On opening, facets in the history
 * entry win, then the saved row named by the `filter` query parameter; without either, the shared
 * state stays as it was. From then on an effect writes each change back to the entry, so that
 * returning to it restores the choice.
 */
import { Component, computed, effect, inject, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { ActivatedRoute } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { FACET_KINDS, type FacetSelection } from '~common/channel-facets';
import { HistoryEntry } from '~/navigation/history-entry';
import { EmptyStateComponent } from '~/widgets/states/empty-state.component';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { BrowseDataService } from './browse-data.service';
import { ChannelGridComponent } from './channel-grid.component';
import { FacetFilterPanelComponent } from './facet-filter-panel.component';
import { FacetFilterStateService } from './facet-filter-state.service';
import { FacetFilterStripComponent } from './facet-filter-strip.component';
import { SavedFiltersService } from './saved-filters.service';

/** The live channels of all sources, narrowed down by what their names and groups say. */
@Component({
  selector: 'app-browse',
  templateUrl: './browse.component.html',
  styleUrl: './browse.component.scss',
  providers: [BrowseDataService],
  imports: [
    AmountPipe,
    ChannelGridComponent,
    EmptyStateComponent,
    FacetFilterPanelComponent,
    FacetFilterStripComponent,
    IllustratedMessageComponent,
    MatButton,
    MatIcon,
    TranslatePipe,
  ],
})
export class BrowseComponent {
  private readonly entry = inject(HistoryEntry);
  private readonly savedFilters = inject(SavedFiltersService);
  protected readonly data = inject(BrowseDataService);
  protected readonly filter = inject(FacetFilterStateService);
  /** The row of the start page that has the chosen facets. */
  protected readonly row = computed(() => this.savedFilters.find(this.filter.active()));

  constructor() {
    const { queryParamMap } = inject(ActivatedRoute).snapshot;
    // An empty object counts as a choice too, because `??` passes over only null and undefined: an
    // entry left without facets comes back without them.
    const { facets } = this.entry.state() as { facets?: FacetSelection };
    const selection = facets ?? this.savedFilters.get(queryParamMap.get('filter') ?? '')?.selection;
    // Goes through all kinds, not just those in the selection: a kind that is missing there is set
    // to undefined, which removes what was chosen before.
    if (selection) for (const kind of FACET_KINDS) this.filter.set(kind, selection[kind]);
    effect(() => {
      const chosen = this.filter.active();
      // Replaces the state of the current entry, so that a change of facets adds no step to the
      // way back.
      untracked(() => this.entry.replace({ facets: chosen }));
    });
  }

  /**
   * Removes the row that matches the chosen facets, or saves them as a new row when there is none.
   */
  protected toggleRow(): void {
    const row = this.row();
    if (row) this.savedFilters.remove(row.id);
    else this.savedFilters.save(this.filter.active());
  }
}
