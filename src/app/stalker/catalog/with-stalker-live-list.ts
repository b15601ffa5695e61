import { computed } from '@angular/core';
import { signalStoreFeature, withMethods, withProps } from '@ngrx/signals';
import type { StalkerChannel } from '../items/stalker-records';

/** All channels of the portal at once, where it gives them. */
export function withStalkerLiveList() {
  return signalStoreFeature(
    withProps(() => ({
      itvFullListActive: computed(() => false),
      itvFullListLoading: computed(() => false),
      itvFullListUnsupported: computed(() => false),
      itvFullListProgress: computed((): { loaded: number; total: number } | null => null),
      /** Without locked ones, as in the category. */
      itvFullChannelList: computed((): readonly StalkerChannel[] => []),
      /** Those of the selected category; null while the portal has to be asked for them page by page. */
      itvCategoryChannels: computed((): readonly StalkerChannel[] | null => null),
      /** By the number of the category; all channels stand under NaN. */
      itvCategoryItemCounts: computed((): ReadonlyMap<number, number> => new Map()),
    })),
    withMethods(() => ({
      preloadItvChannels: (): void => undefined,
      refreshItvChannels: (): void => undefined,
    })),
  );
}
