import { BY_NAME, SortChoice } from '~/core/sort-choice';
import { type CategorySortMode, sortByWorkspaceCategoryMode } from '~/navigation/category-sort.service';

/** The order of a list of channels. */
export class ChannelSort extends SortChoice<CategorySortMode> {
  constructor(
    storageKey: string,
    /** What the order is called in which the source has them. */
    ownOrderKey = 'CHANNELS.SORT_PLAYLIST',
  ) {
    super(storageKey, [{ mode: 'server', labelKey: ownOrderKey, icon: 'drag_indicator' }, ...BY_NAME]);
  }

  apply<Channel extends { readonly name: string }>(channels: readonly Channel[]): readonly Channel[] {
    return sortByWorkspaceCategoryMode(channels, this.mode(), ({ name }) => name);
  }
}
