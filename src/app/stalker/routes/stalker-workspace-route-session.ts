import { DestroyRef, inject, Injectable, untracked } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { PlaylistRouteContext } from '~/navigation/active-source/playlist-sections';
import { HistoryEntry } from '~/navigation/history-entry';
import { enteredLiveCategory } from '~/navigation/live-category-entry';
import { PortalStores } from '~/navigation/portal-stores';
import { PortalRouteSession } from '~/portal/portal-route-session';
import { StalkerStore } from '../catalog/stalker.store';
import { asStalkerPortalError } from '../protocol/stalker-errors';
import { StalkerSourceOpener } from './stalker-source-opener.service';

/** Keeps the store on what the address names, as long as the user is in a Stalker portal. */
@Injectable()
export class StalkerWorkspaceRouteSession extends PortalRouteSession {
  private readonly store = inject(StalkerStore);
  private readonly entry = inject(HistoryEntry);

  constructor() {
    const opener = inject(StalkerSourceOpener);
    super('stalker', inject(StalkerStore), opener);
    inject(PortalStores).stalker.set(this.store);
    inject(DestroyRef).onDestroy(() => opener.leave());
  }

  /** Films and series are chosen by their grid, together with the category. */
  protected override show({ playlistId, section }: PlaylistRouteContext): void {
    const place = `${playlistId}/${section}`;
    if (place === this.lastPlace) return;
    this.lastPlace = place;
    if (section === 'itv') this.store.selectSection(section, enteredLiveCategory(this.entry));
    if (section === 'radio') this.store.selectSection(section, null);
  }

  /** Another connection comes by itself. */
  protected override followRecord(): void {
    const record = this.context.activePlaylist();
    untracked(() => {
      const current = this.store.currentPlaylist();
      if (!record || record._id !== current?._id || isPlayedAlike(record, current)) return;
      const { title, userAgent, referrer, origin } = record;
      this.store.setCurrentPlaylist({ ...current, title, userAgent, referrer, origin });
    });
  }

  protected override askAgain(): void {
    const { isCategoryResourceFailed, contentError, appendError, itvFullListError } = this.store;
    const isUnanswered = (error: unknown): boolean => Boolean(error) && !asStalkerPortalError(error);
    if ([isCategoryResourceFailed(), contentError(), appendError()].some(isUnanswered))
      void this.store.retryContentPage();
    if (isUnanswered(itvFullListError())) void this.store.refreshItvChannels();
  }
}

function isPlayedAlike(first: PlaylistMeta, second: PlaylistMeta): boolean {
  return (['title', 'userAgent', 'referrer', 'origin'] as const).every(
    (field) => (first[field] ?? '') === (second[field] ?? ''),
  );
}
