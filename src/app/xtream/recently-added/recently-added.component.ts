/*
 * Shows one rail of new titles for each of three sections, fed by the store's content and
 * categories. Each rail first reduces its section to the titles that may be shown and then picks
 * the newest of them, so hidden titles take up none of the places. Opening a card turns its row
 * into a link with state for the router.
 */
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { buildXtreamItemLink } from '~/library/links/source-links';
import type { XtreamSection } from '~/playlists/xtream/sections';
import { ContentCardComponent } from '~/widgets/cards/content-card.component';
import { ContentRailShellComponent } from '~/widgets/rails/content-rail-shell.component';
import { shownTitles } from '../store/catalog-list';
import { XtreamStore } from '../store/xtream.store';
import { newestTitles } from './newest-titles';

const RAILS: readonly { section: XtreamSection; labelKey: string; seeAllKey: string }[] = [
  { section: 'vod', labelKey: 'PORTALS.SIDEBAR.MOVIES', seeAllKey: 'PORTALS.BROWSE_ALL_MOVIES' },
  { section: 'series', labelKey: 'PORTALS.SIDEBAR.SERIES', seeAllKey: 'PORTALS.BROWSE_ALL_SERIES' },
  { section: 'live', labelKey: 'PORTALS.SIDEBAR.LIVE_TV', seeAllKey: 'PORTALS.BROWSE_ALL_LIVE' },
];

/** The newest films, series and channels of an Xtream source. */
@Component({
  selector: 'app-recently-added',
  templateUrl: './recently-added.component.html',
  styleUrl: './recently-added.component.scss',
  host: { 'data-scroll-place': 'page' },
  imports: [ContentCardComponent, ContentRailShellComponent, TranslatePipe],
})
export class RecentlyAddedComponent {
  private readonly store = inject(XtreamStore);
  private readonly router = inject(Router);

  /**
   * The array is built once, while link and titles are signals per rail: a change in the store
   * updates them without replacing the rails.
   */
  protected readonly rails = RAILS.map(({ section, ...texts }) => ({
    ...texts,
    link: computed(() => ['/workspace/xtreams', this.store.playlistId() ?? '', section]),
    titles: computed(() =>
      newestTitles(
        shownTitles(this.store.getContentByType()(section), this.store.getCategoriesByType()(section)),
      ),
    ),
  }));
  /**
   * One filled rail is enough to end the loading state, even if the other lists are still on their
   * way.
   */
  protected readonly isLoading = computed(
    () =>
      this.rails.every(({ titles }) => titles().length === 0) &&
      (this.store.isImporting() || Object.values(this.store.contentLoadStateByType()).includes('loading')),
  );

  protected open({ type, category_id, xtream_id }: XtreamContentRow): void {
    // A row without a category gets 0, which the lock guard of these pages takes as no category to
    // check.
    const { link, state } = buildXtreamItemLink({
      playlistId: this.store.playlistId() ?? '',
      type,
      itemId: xtream_id,
      categoryId: category_id ?? 0,
    });
    void this.router.navigate(link, { state });
  }
}
