import { computed, effect, inject, type Signal, untracked } from '@angular/core';
import { signalStoreFeature, type, withComputed, withHooks, withMethods, withProps } from '@ngrx/signals';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { DataService } from '~/core/data/data.service';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import { injectTranslator } from '~/core/locale/translator';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import type { StalkerCategory, StalkerChannel, StalkerVodItem } from '../items/stalker-records';
import { asStalkerPortalError } from '../protocol/stalker-errors';
import type { StalkerContentType } from '../protocol/stalker-request';
import { ALL_CATEGORIES } from './stalker-categories';
import { lockedStalkerKeys, withoutLockedStalkerItems } from './stalker-content-page';
import { type StalkerListItem, StalkerPortalLists } from './stalker-portal-lists';

interface Selection {
  currentPlaylist: PlaylistMeta | undefined;
  selectedContentType: StalkerContentType;
  selectedCategoryId: string | null | undefined;
  searchPhrase: string;
}

interface OpenPortal {
  portalKey: Signal<string | undefined>;
  itvCategoryChannels: Signal<readonly StalkerChannel[] | null>;
}

/** The categories of the selected section, and what is in the selected one, page by page. */
export function withStalkerContent() {
  return signalStoreFeature(
    {
      state: type<Selection>(),
      props: type<OpenPortal>(),
      methods: type<{
        askPortal(params: Record<string, string>): Promise<unknown>;
        examinePortal(): Promise<boolean>;
      }>(),
    },
    withProps((store) => {
      const lock = inject(ParentalLockService);
      const translate = injectTranslator();
      const section = store.selectedContentType;

      // Late answers of another portal or category end up in lists that nobody shows any more.
      const lists = computed(() => {
        if (!store.portalKey()) return null;
        return new StalkerPortalLists({
          url: untracked(store.currentPlaylist)?.portalUrl ?? '',
          ask: (params) => store.askPortal(params),
          examine: () => store.examinePortal(),
          allName: (type) => translate(type === 'radio' ? 'PORTALS.ALL_RADIO' : 'PORTALS.ALL_CATEGORIES'),
        });
      });
      const categories = computed(() => lists()?.categoriesOf(section()) ?? null);
      /** Portals without films or series may answer anything when asked for all of them. */
      const isListed = computed(() => {
        const type = section();
        const category = store.selectedCategoryId();
        if (!category || (type === 'itv' && store.itvCategoryChannels())) return false;
        const isAll = category === ALL_CATEGORIES && (type === 'vod' || type === 'series');
        const failure = categories()?.error();
        return !isAll || !!categories()?.categories().length || (!!failure && !asStalkerPortalError(failure));
      });
      const search = computed(() => (section() === 'itv' ? '' : store.searchPhrase().trim()));
      const listing = computed(() =>
        isListed()
          ? (lists()?.listingOf(section(), store.selectedCategoryId() ?? '', search()) ?? null)
          : null,
      );
      const locked = computed(() => lockedStalkerKeys(lock, store.currentPlaylist()?._id, section()));
      const items = computed(
        (): readonly StalkerListItem[] =>
          (section() === 'itv' ? store.itvCategoryChannels() : null) ??
          withoutLockedStalkerItems(listing()?.rows() ?? [], section(), locked()),
      );
      return { _categories: categories, _listing: listing, _locked: locked, _items: items };
    }),
    withComputed((store) => {
      const translate = injectTranslator();
      const isCategoryListLoading = computed(() => {
        const list = store._categories();
        return list !== null && (list.isLoading() || (!list.isKnown() && !list.error()));
      });
      /** Until the first items are there, the categories may be what is missing. */
      const failure = computed(() => {
        const listing = store._listing();
        if (listing) return listing.error();
        return store.selectedCategoryId() === ALL_CATEGORIES ? store._categories()?.error() : null;
      });
      const isEmpty = computed(() => store._items().length === 0);
      const selectedCategory = computed((): StalkerCategory => {
        const id = store.selectedCategoryId();
        const known = store._categories()?.categories() ?? [];
        return (
          known.find(({ category_id }) => category_id === id) ?? {
            category_id: id ?? ALL_CATEGORIES,
            category_name: id ? '' : translate('PORTALS.ALL_CATEGORIES'),
          }
        );
      });
      return {
        getAllCategoriesForSelectedType: computed(() => store._categories()?.categories() ?? []),
        /** Without locked ones. */
        getCategoryResource: computed(() => {
          const categories = store._categories()?.categories() ?? [];
          const locked = store._locked();
          return locked.size === 0
            ? categories
            : categories.filter(({ category_id }) => !locked.has(category_id));
        }),
        isCategoryResourceLoading: isCategoryListLoading,
        isCategoryResourceFailed: computed(() => store._categories()?.error() ?? null),
        getSelectedCategory: selectedCategory,
        getSelectedCategoryName: computed(() => selectedCategory().category_name),

        /** The films or series read so far, without locked ones. */
        getPaginatedContent: store._items as Signal<readonly StalkerVodItem[]>,
        /** The same for the channels and stations of the live pages. */
        itvChannels: computed(() =>
          store.selectedContentType() === 'itv' ? (store._items() as readonly StalkerChannel[]) : [],
        ),
        radioChannels: computed(() =>
          store.selectedContentType() === 'radio' ? (store._items() as readonly StalkerChannel[]) : [],
        ),
        /** How many items there are, as far as the portal tells. */
        totalCount: computed(() => {
          const listing = store._listing();
          const shown = store._items().length;
          if (!listing?.hasMore()) return shown;
          return Math.max(listing.total() - (listing.rows().length - shown), shown);
        }),
        hasMoreContent: computed(() => store._listing()?.hasMore() ?? false),
        isPaginatedContentLoading: computed(() => {
          const listing = store._listing();
          if (listing) return listing.isLoading() || (isEmpty() && listing.hasMore() && !listing.error());
          return store.selectedCategoryId() === ALL_CATEGORIES && isEmpty() && isCategoryListLoading();
        }),
        /** Why nothing is there. */
        contentError: computed(() => (isEmpty() ? (failure() ?? null) : null)),
        /** Why the next page didn't come. */
        appendError: computed(() => (isEmpty() ? null : (failure() ?? null))),
      };
    }),
    withMethods((store) => {
      const data = inject(DataService);
      /** Reads on until there is something new to see: whole pages may be locked. */
      const readOn = async (): Promise<void> => {
        const listing = store._listing();
        const shown = store._items().length;
        const isWanted = (): boolean => store._listing() === listing && store._items().length === shown;
        do await listing?.readOn();
        while (listing?.hasMore() && !listing.error() && isWanted());
      };
      return {
        /** What has failed waits for the user: lists ask for more whenever their end is in sight. */
        async nextPage(): Promise<void> {
          if (!store._listing()?.error()) await readOn();
        },
        /** Tries again what has failed, be it the categories, the first page or a later one. */
        async retryContentPage(): Promise<void> {
          await requestConnectivityGuardReset(data, store.currentPlaylist()?.portalUrl);
          if (store._categories()?.error()) await store._categories()?.load();
          if (store._listing()?.error()) await readOn();
        },
      };
    }),
    withHooks((store) => ({
      onInit() {
        effect(() => {
          const list = store._categories();
          if (store.selectedCategoryId() === undefined || !list) return;
          // Also what has failed, whenever the user comes back to its section.
          untracked(() => void (list.isKnown() || list.load()));
        });
        effect(() => {
          const listing = store._listing();
          if (!listing?.hasMore() || listing.isLoading() || listing.error()) return;
          if (store._items().length === 0) untracked(() => void store.nextPage());
        });
      },
    })),
  );
}
