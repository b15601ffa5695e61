import { untracked } from '@angular/core';
import { signalStore, watchState, withHooks, withMethods } from '@ngrx/signals';
import type { XtreamPlaylistRecord } from '~common/portals/xtream-records';
import { withContent } from '../import/content.feature';
import { withEpg } from './epg.feature';
import { withFavorites } from './favorites.feature';
import { withPlaybackPositions } from '~/portal/positions/playback-positions.feature';
import { withPlayer } from './player.feature';
import { withPortal } from './portal.feature';
import { withRecentItems } from './recent-items.feature';
import { withSelection } from './selection.feature';

/** The open Xtream source: its catalogue, what the user looks at in it, and what the user made of it. */
export const XtreamStore = signalStore(
  { providedIn: 'root' },
  withPortal(),
  withContent(),
  withSelection(),
  withEpg(),
  withPlayer(),
  withFavorites(),
  withRecentItems(),
  withPlaybackPositions(),
  withMethods((store) => ({
    /** Forgets the source before, and begins to read what is kept of this one. Its lists come with `openContent`. */
    openPlaylist(playlist: XtreamPlaylistRecord | null): void {
      store.resetContent();
      // After another password, the user goes on where the list was.
      if (playlist?.id !== store.playlistId()) store.resetSelection();
      store.clearEpg();
      store.resetRecentItems();
      store.resetPositions();
      store.setCurrentPlaylist(playlist);
      void store.checkPortalStatus();
      void store.loadRecentItems();
      void store.loadAllPositions();
    },
  })),
  withHooks((store) => ({
    onInit() {
      let known = store.sections();
      // A large list that has come is put in order at once, so that the task which draws it has nothing else to do.
      watchState(store, ({ sections }) => {
        if (sections === known) return;
        known = sections;
        untracked(() => [store.selectItemsFromSelectedCategory(), store.getCategoryItemCounts()]);
      });
    },
  })),
);
export type XtreamStore = InstanceType<typeof XtreamStore>;
