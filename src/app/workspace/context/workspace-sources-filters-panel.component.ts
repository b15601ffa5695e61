/*
 * Offers the source types as filter options, each with its count, and stores the choice in the
 * NgRx store. The data runs in a circle: a click dispatches the filter, the selector emits the new
 * types, and the options are computed again with the new selection. The component itself holds no
 * filter state.
 */
import { Component, computed, inject } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { Store } from '@ngrx/store';
import { TranslatePipe } from '@ngx-translate/core';
import { matchesSourceType, type SourceType } from '~common/playlists/playlist-kind';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import { FilterActions } from '~/playlists/store/playlist.actions';
import { selectAllPlaylists, selectSelectedFilters } from '~/playlists/store/playlist.selectors';

/**
 * The store has no value for 'all'; that choice is written as this full list.
 */
const ALL_SOURCE_TYPES: SourceType[] = ['m3u', 'xtream', 'stalker'];

const TYPE_OPTIONS: { id: SourceType | 'all'; icon: string; labelKey: string }[] = [
  { id: 'all', icon: 'layers', labelKey: 'WORKSPACE.SOURCES.ALL' },
  { id: 'm3u', icon: 'playlist_play', labelKey: 'HOME.PLAYLIST_TYPES.M3U' },
  { id: 'xtream', icon: 'cloud', labelKey: 'HOME.PLAYLIST_TYPES.XTREAM' },
  { id: 'stalker', icon: 'router', labelKey: 'HOME.PLAYLIST_TYPES.STALKER' },
];

/** Chooses the kind of sources that the page beside it lists. */
@Component({
  selector: 'app-workspace-sources-filters-panel',
  templateUrl: './workspace-sources-filters-panel.component.html',
  styleUrls: ['./context-panel.scss', './workspace-sources-filters-panel.component.scss'],
  imports: [MatIcon, TranslatePipe],
})
export class WorkspaceSourcesFiltersPanelComponent {
  private readonly store = inject(Store);
  private readonly drawer = inject(ContextDrawerService);
  private readonly playlists = this.store.selectSignal(selectAllPlaylists);
  private readonly selectedTypes = this.store.selectSignal(selectSelectedFilters);

  protected readonly options = computed(() => {
    const types = this.selectedTypes();
    // Only a single stored type marks its own option. ['m3u'] selects 'm3u', while the full list,
    // two types or an empty list all select 'all'.
    const selected = types.length === 1 ? types[0] : 'all';
    return TYPE_OPTIONS.map((option) => ({
      ...option,
      isSelected: option.id === selected,
      count: this.countOf(option.id),
    }));
  });

  protected selectType(id: SourceType | 'all'): void {
    // Replaces the whole filter, so choosing one type after another never adds them up.
    const selectedFilters = id === 'all' ? ALL_SOURCE_TYPES : [id];
    this.store.dispatch(FilterActions.setSelectedFilters({ selectedFilters }));
    this.drawer.close();
  }

  /**
   * Counts over all playlists and not over the filtered ones, so the numbers stay the same
   * whichever option is selected.
   */
  private countOf(id: SourceType | 'all'): number {
    if (id === 'all') return this.playlists().length;
    return this.playlists().filter((playlist) => matchesSourceType(playlist, id)).length;
  }
}
