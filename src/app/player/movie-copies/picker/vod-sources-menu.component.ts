/*
 * Narrows the copies of a film in steps and hands the user's wishes to the parent. The sources
 * pass first through the search by playlist name, then through the filters, and are grouped by
 * playlist at the end. Each step is a computed signal, so a change of the sources, the text or the
 * filters renews what depends on it. Nothing is played, pinned or checked here: the outputs carry
 * the id of a copy, and results come back as new sources.
 */
import { Component, computed, input, output, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { normalizeSearchText, sanitizePlaylistTitle } from '~common/text/plain-text';
import type { VodMatchKind, VodSourceEntry } from '../vod-source';
import { isUnchecked } from './vod-source-chips';
import { VodSourceCopyRowComponent } from './vod-source-copy-row.component';
import {
  DEFAULT_VOD_SOURCE_FILTERS,
  groupVodSourcesByPlaylist,
  hasActiveVodSourceFilters,
  matchesVodSourceFilters,
  type VodSourceFilters,
  vodSourceLanguages,
} from './vod-source-filters';
import { VodSourceRowComponent } from './vod-source-row.component';

/** Longer lists can be searched. */
const VOD_SOURCE_FILTER_MIN_COUNT = 8;

/** The copies of a film by playlist, to play, prefer and check them. */
@Component({
  selector: 'app-vod-sources-menu',
  templateUrl: './vod-sources-menu.component.html',
  styleUrl: './vod-sources-menu.component.scss',
  imports: [
    MatIcon,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    MatSlideToggle,
    TranslatePipe,
    VodSourceCopyRowComponent,
    VodSourceRowComponent,
  ],
})
export class VodSourcesMenuComponent {
  readonly sources = input.required<readonly VodSourceEntry[]>();
  /** Of the film. */
  readonly title = input('');
  readonly matchKind = input<VodMatchKind>('title-year');
  readonly autoFailoverEnabled = input(false);
  /** Without it the list has no switch. */
  readonly autoFailoverSupported = input(true);
  readonly playbackLive = input(false);

  /** The first three with the id of a copy. */
  readonly playRequested = output<string>();
  readonly pinRequested = output<string>();
  readonly checkRequested = output<string>();
  readonly autoFailoverToggled = output<boolean>();

  protected readonly searchText = signal('');
  protected readonly filters = signal(DEFAULT_VOD_SOURCE_FILTERS);
  /** The playlists whose copies are all shown. */
  protected readonly expanded = signal<ReadonlySet<string>>(new Set());

  /**
   * Eight copies are still too few, nine can be searched.
   */
  protected readonly canSearch = computed(() => this.sources().length > VOD_SOURCE_FILTER_MIN_COUNT);
  private readonly searched = computed(() => {
    // A list too short to be searched ignores a text left over from when it was longer. The empty
    // text is part of any name, so all copies pass.
    const text = this.canSearch() ? normalizeSearchText(this.searchText().trim()) : '';
    return this.sources().filter(({ playlistName, playlistId }) =>
      normalizeSearchText(sanitizePlaylistTitle(playlistName, playlistId)).includes(text),
    );
  });
  /**
   * Taken before the filters, so that a copy which a filter hides can still be checked.
   */
  protected readonly unchecked = computed(() => this.searched().filter(isUnchecked));
  protected readonly visible = computed(() =>
    this.searched().filter((source) => matchesVodSourceFilters(source, this.filters())),
  );
  protected readonly groups = computed(() => groupVodSourcesByPlaylist(this.visible()));
  /**
   * From all sources, so that the choice of languages doesn't shrink with the search or the
   * filters.
   */
  protected readonly languages = computed(() => vodSourceLanguages(this.sources()));
  protected readonly isFiltered = computed(() => hasActiveVodSourceFilters(this.filters()));

  /**
   * Leaves the search text as it is.
   */
  protected clearFilters(): void {
    this.filters.set(DEFAULT_VOD_SOURCE_FILTERS);
  }

  protected filterBy(change: Partial<VodSourceFilters>): void {
    this.filters.update((filters) => ({ ...filters, ...change }));
  }

  /** Nothing counts as available before it was checked. */
  protected toggleAvailableFilter(): void {
    const availableOnly = !this.filters().availableOnly;
    this.filterBy({ availableOnly });
    // Asks for checks just when no copy has been checked yet, as the filter would then have
    // nothing to go by. The test looks at all sources, but the request goes to those that the
    // search lets through.
    if (availableOnly && this.sources().every(isUnchecked)) this.checkAllVisible();
  }

  protected checkAllVisible(): void {
    for (const { id } of this.unchecked()) this.checkRequested.emit(id);
  }

  protected toggleGroup(playlistId: string): void {
    // A signal takes the same set for no change, so a new one is made. Deleting tells whether the
    // playlist was in it: if not, it is added.
    this.expanded.update((expanded) => {
      const next = new Set(expanded);
      if (!next.delete(playlistId)) next.add(playlistId);
      return next;
    });
  }
}
