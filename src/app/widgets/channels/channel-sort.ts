import { signal } from '@angular/core';
import { writeLocalText } from '~/core/storage/local-storage';
import {
  type CategorySortMode,
  readSortMode,
  sortByWorkspaceCategoryMode,
} from '~/navigation/category-sort.service';

export interface ChannelSortOption {
  mode: CategorySortMode;
  labelKey: string;
  icon: string;
}

/** The order of a list of channels. The user's choice outlasts the page. */
export class ChannelSort {
  private readonly chosen;
  readonly options: readonly ChannelSortOption[];

  constructor(
    private readonly storageKey: string,
    /** What the order is called in which the source has them. */
    ownOrderKey = 'CHANNELS.SORT_PLAYLIST',
  ) {
    this.chosen = signal(readSortMode(storageKey));
    this.options = [
      { mode: 'server', labelKey: ownOrderKey, icon: 'drag_indicator' },
      { mode: 'name-asc', labelKey: 'WORKSPACE.SORT_NAME_ASC', icon: 'sort_by_alpha' },
      { mode: 'name-desc', labelKey: 'WORKSPACE.SORT_NAME_DESC', icon: 'sort_by_alpha' },
    ];
  }

  mode(): CategorySortMode {
    return this.chosen();
  }

  labelKey(): string {
    return this.options.find(({ mode }) => mode === this.chosen())?.labelKey ?? '';
  }

  choose(mode: CategorySortMode): void {
    this.chosen.set(mode);
    writeLocalText(this.storageKey, mode);
  }

  apply<Channel extends { readonly name: string }>(channels: readonly Channel[]): readonly Channel[] {
    return sortByWorkspaceCategoryMode(channels, this.chosen(), ({ name }) => name);
  }
}
