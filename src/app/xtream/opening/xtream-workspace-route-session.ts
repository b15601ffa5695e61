/*
 * Carries the address over into the Xtream store while its pages are open. A new path selects the
 * section and category, and each call of show also opens the content which that page needs. When
 * the record of the open source changes in a way that matters, the source is opened again and the
 * address applied once more, since the selection has to be made for the new state.
 */
import { inject, Injectable, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { HistoryEntry } from '~/navigation/history-entry';
import { enteredLiveCategory } from '~/navigation/live-category-entry';
import { PortalStores } from '~/navigation/portal-stores';
import { XTREAM_SECTION_ROUTE_PATTERN } from '~/navigation/workspace-route';
import type { XtreamSection } from '~/playlists/xtream/sections';
import { PortalRouteSession } from '~/portal/portal-route-session';
import { isXtreamContentScope, type XtreamContentScope } from '../import/content-state';
import { XtreamStore } from '../store/xtream.store';
import { buildXtreamPlaylistRecord, isSameXtreamSource } from './xtream-playlist-record';
import { XtreamSourceOpener } from './xtream-source-opener.service';

/** Keeps the store on what the address names, as long as the user is in an Xtream source. */
@Injectable()
export class XtreamWorkspaceRouteSession extends PortalRouteSession {
  private readonly store = inject(XtreamStore);
  private readonly entry = inject(HistoryEntry);

  constructor() {
    super('xtreams', inject(XtreamStore), inject(XtreamSourceOpener));
    inject(PortalStores).xtream.set(this.store);
    // Guide data is loaded again whenever its sources change. The subscription has to be made in
    // the constructor, where takeUntilDestroyed finds the context that ends it with this session.
    inject(EpgSourcesService)
      .changed$.pipe(takeUntilDestroyed())
      .subscribe(() => void this.store.loadEpg());
  }

  protected override show(): void {
    // Query and fragment are cut off, so a change in them alone does not reset the selection.
    const [path] = this.router.url.split(/[?#]/, 1);
    // A channel list follows the category chosen in it, which its address does not name.
    if (path !== this.lastPlace) this.select(path);
    this.lastPlace = path;
    const scope = scopeOf(path);
    if (!scope) return;
    const isGrid = scope === 'vod' || scope === 'series';
    // Runs even when the path is the same. Only the two grids pass their listing; channels and
    // title pages pass undefined.
    void this.store.openContent(scope, isGrid ? this.store.getListing() : undefined);
  }

  private select(path: string): void {
    // The first two entries, the whole match and the first group, are skipped. A path that does
    // not match leaves the section undefined, and the store stays as it is.
    const [, , section, categoryId] = XTREAM_SECTION_ROUTE_PATTERN.exec(path) ?? [];
    if (!section) return;
    this.store.setSelectedContentType(section as XtreamSection);
    // Without a category in the address, the live section takes the one kept with the history
    // entry; the others get null, which clears an earlier choice.
    this.store.setSelectedCategory(
      categoryId ?? (section === 'live' ? enteredLiveCategory(this.entry) : null),
    );
  }

  protected override followRecord(): void {
    const playlist = this.context.activePlaylist();
    const record = playlist && buildXtreamPlaylistRecord(playlist);
    // The store is read untracked, so that opening the source below cannot trigger a caller that
    // tracks signals. Only a record with the same id but another server, login or header opens it
    // again; a new title does not.
    untracked(() => {
      const current = this.store.currentPlaylist();
      if (!record || record.id !== current?.id || isSameXtreamSource(record, current)) return;
      this.store.openPlaylist(record);
      this.followAddress();
    });
  }

  protected override askAgain(): void {
    // A missing list is fetched again, which goes further than the mere check of the server. That
    // check is made only when no section is blocked this way.
    const isMissing = Object.values(this.store.sections()).some(
      ({ blockReason }) => blockReason === 'unavailable',
    );
    if (isMissing) void this.store.retryContentInitialization();
    else if (this.store.portalStatus() === 'unavailable') void this.store.checkPortalStatus();
  }
}

/** The lists that a page shows; null for one that shows none of the catalogue. */
function scopeOf(path: string): XtreamContentScope | null {
  // The path starts with a slash, so the first four parts are an empty one, "workspace", "xtreams"
  // and the source. "/workspace/xtreams/a/vod/7/42" leaves vod, 7 and 42 and gives "vod/title";
  // without the 42 it gives "vod".
  const [section = '', , titleId] = path.split('/').slice(4);
  const scope = titleId ? `${section}/title` : section;
  return isXtreamContentScope(scope) ? scope : null;
}
