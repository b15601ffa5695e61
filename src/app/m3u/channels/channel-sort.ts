/*
 * Holds a chosen sort mode in a signal, backed by local storage under a key that the creator
 * picks, and sorts channels by it.
 */
import { signal } from '@angular/core';
import type { M3uChannel } from '~common/playlists/playlist';
import { writeLocalText } from '~/core/storage/local-storage';
import {
  type CategorySortMode,
  readSortMode,
  sortByWorkspaceCategoryMode,
} from '~/navigation/category-sort.service';

export const CHANNEL_SORT_OPTIONS: readonly { mode: CategorySortMode; label: string; icon: string }[] = [
  { mode: 'server', label: 'Playlist Order', icon: 'drag_indicator' },
  { mode: 'name-asc', label: 'Name A-Z', icon: 'sort_by_alpha' },
  { mode: 'name-desc', label: 'Name Z-A', icon: 'sort_by_alpha' },
];

/** The order of a list of channels. The user's choice outlasts the page. */
export class ChannelSort {
  /**
   * Filled in the constructor, because the first value is read with the storage key.
   */
  private readonly chosen;

  constructor(private readonly storageKey: string) {
    this.chosen = signal(readSortMode(storageKey));
  }

  mode(): CategorySortMode {
    return this.chosen();
  }

  choose(mode: CategorySortMode): void {
    this.chosen.set(mode);
    writeLocalText(this.storageKey, mode);
  }

  /**
   * Reads the signal, so a computed that calls this sorts again after choose().
   */
  apply(channels: readonly M3uChannel[]): readonly M3uChannel[] {
    return sortByWorkspaceCategoryMode(channels, this.chosen(), ({ name }) => name);
  }
}
