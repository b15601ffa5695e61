/*
 * Gives the store its view of the portal's full channel list: the channels, how far loading has
 * got, the rows of the selected category and the counts per category. The list itself lives in a
 * cache under portalKey, so a change of key switches these signals to another list. Locked
 * channels are left out before the rest is grouped or counted. The methods start the loading and
 * hand the list a handle on the portal that is open at that moment.
 */
import { computed, inject, type Signal } from '@angular/core';
import { signalStoreFeature, type, withComputed, withMethods, withProps } from '@ngrx/signals';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { toTrimmedString } from '~common/text/loose-values';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { withoutHeadings } from '~/widgets/channels/channel-heading';
import type { StalkerChannel } from '../items/stalker-records';
import type { StalkerContentType } from '../protocol/stalker-request';
import type { StalkerRequestOptions } from '../session/stalker-request-client';
import type { OpenPortal } from './itv-channel-list';
import { ALL_CATEGORIES } from './stalker-categories';
import { lockedStalkerKeys, withoutLockedStalkerItems } from './stalker-content-page';
import { StalkerItvCache } from './stalker-itv-cache';

interface Portal {
  state: {
    currentPlaylist: PlaylistMeta | undefined;
    selectedContentType: StalkerContentType;
    selectedCategoryId: string | null | undefined;
  };
  props: { portalKey: Signal<string | undefined> };
  methods: { askPortal(params: Record<string, string>, options: StalkerRequestOptions): Promise<unknown> };
}

/** All channels of the portal at once, where it gives them. */
export function withStalkerLiveList() {
  return signalStoreFeature(
    { state: type<Portal['state']>(), props: type<Portal['props']>(), methods: type<Portal['methods']>() },
    withProps((store) => {
      const cache = inject(StalkerItvCache);
      const lock = inject(ParentalLockService);
      const list = computed(() => {
        const key = store.portalKey();
        // No key means no list; the signals below then fall back to empty, false or null.
        return key === undefined ? undefined : cache.listOf(key);
      });
      const locked = computed(() => lockedStalkerKeys(lock, store.currentPlaylist()?._id, 'itv'));
      return {
        _itvList: list,
        _itvLocked: locked,
        /** Without locked ones. While they are fetched page by page, those that have come. */
        itvFullChannelList: computed(() =>
          withoutLockedStalkerItems(list()?.channels() ?? [], 'itv', locked()),
        ),
      };
    }),
    withComputed(({ _itvList: list, _itvLocked: locked, itvFullChannelList: channels, ...store }) => {
      // Files each channel under the one category that its own row names.
      const byCategory = computed(() =>
        Map.groupBy(channels(), ({ tv_genre_id }) => toTrimmedString(tv_genre_id)),
      );
      const isWhole = computed(() => list()?.isWhole() ?? false);
      return {
        itvFullListActive: isWhole,
        itvFullListLoading: computed(() => list()?.isLoading() ?? false),
        itvFullListFailed: computed(() => list()?.hasFailed() ?? false),
        itvFullListError: computed(() => list()?.error() ?? null),
        itvFullListUnsupported: computed(() => list()?.isUnsupported() ?? false),
        itvFullListProgress: computed(() => list()?.progress() ?? null),
        /** Those of the selected category; null while the portal has to be asked for them page by page. */
        itvCategoryChannels: computed((): readonly StalkerChannel[] | null => {
          const category = store.selectedCategoryId();
          // All channels can be shown while they still arrive; as long as there are none, null
          // leaves it to paging.
          if (category === ALL_CATEGORIES) return channels().length > 0 ? channels() : null;
          // A single category needs the whole list: with half of it read, a category of 40
          // channels might show 12 and look complete.
          if (!isWhole() || !category) return null;
          const completed = list()?.ofCategory(category);
          // These rows come straight from the list and not from the filtered channels, so locked
          // ones have to be taken out again.
          if (completed) return withoutLockedStalkerItems(completed, 'itv', locked());
          // Some channels stand in categories that their row doesn't name.
          return byCategory().get(category) ?? null;
        }),
        /** By the number of the category; all channels stand under NaN. */
        itvCategoryItemCounts: computed((): ReadonlyMap<number, number> => {
          // An empty id becomes NaN, since Number('') is 0 and would pass for a category of that
          // number.
          const counts = [...byCategory()].map(
            ([id, members]) => [Number(id || NaN), withoutHeadings(members).length] as const,
          );
          // The total stands last, so it replaces a NaN entry left by channels without a category.
          // With the ids 3, 3 and '' and no headings, the map holds 2 under 3 and 3 under NaN.
          return new Map([...counts, [NaN, withoutHeadings(channels()).length]]);
        }),
      };
    }),
    withMethods((store) => {
      const open = (): OpenPortal => {
        // The key at the start. isOpen compares it with the current one, so a load can tell that
        // another portal, or the same one with changed settings, has taken its place.
        const key = store.portalKey();
        return {
          url: store.currentPlaylist()?.portalUrl ?? '',
          ask: (params) => store.askPortal(params, { background: true }),
          isOpen: () => store.portalKey() === key,
        };
      };
      return {
        /** Never rejects, as the next one. */
        async preloadItvChannels(): Promise<void> {
          await store._itvList()?.load(open());
        },
        async refreshItvChannels(): Promise<void> {
          await store._itvList()?.refresh(open());
        },
        /** Reads what the list of all channels lacks of the selected category. */
        async completeItvCategory(): Promise<void> {
          const category = store.selectedCategoryId();
          if (!category) return;
          const portal = open();
          const isShown = (): boolean =>
            store.selectedContentType() === 'itv' && store.selectedCategoryId() === category;
          // isOpen stands after the spread to replace the portal's own check: it holds only while
          // portal, section and category are all the same as at the start.
          await store
            ._itvList()
            ?.complete({ ...portal, isOpen: () => portal.isOpen() && isShown() }, category);
        },
      };
    }),
  );
}
