/*
 * Holds what the user has chosen in the catalogue and derives the visible list from it. Computed
 * signals build the list in stages: the rows of a section are sorted, narrowed to a category, then
 * to the search text, then to a least rating, so a change repeats only the stages that depend on
 * it. Channels take neither the chosen sort mode nor the least rating. The choices that shape a
 * list also form the key under which its scroll position is saved and found again.
 */
import { computed, type Signal } from '@angular/core';
import { patchState, signalStoreFeature, type, withComputed, withMethods, withState } from '@ngrx/signals';
import type {
  CatalogListing,
  CatalogSortMode,
  XtreamCategoryRow,
  XtreamContentRow,
} from '~common/portals/xtream-records';
import { normalizeSearchText } from '~common/text/plain-text';
import { formatLocale } from '~/core/locale/formats';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';
import { sectionOf, type XtreamSection } from '~/playlists/xtream/sections';
import type { XtreamContentLoadState } from '../import/content-state';
import { CatalogCategories, countTitles, ratingOf, searchTextsOf, sortCatalogItems } from './catalog-list';

const MOST_SAVED_SCROLLS = 8;

/** For the films and series of all Xtream sources. */
const SORT_MODE_KEY = 'xtream-category-sort-mode';
/**
 * storedSortMode accepts just these, so a mode that is missing here could be chosen but would not
 * be restored from storage.
 */
const SORT_MODES: readonly CatalogSortMode[] = [
  ...(['date-desc', 'date-asc', 'name-asc', 'name-desc'] as const),
  ...(['rating-desc', 'rating-asc'] as const),
];

/** What makes a list another one, so that it begins at its top. */
interface CatalogView {
  selectedContentType: XtreamSection;
  /** The id of the category's row; null for all titles. */
  selectedCategoryId: number | null;
  categorySearchTerm: string;
  contentSortMode: CatalogSortMode;
  minRating: number | null;
}

interface SavedScroll {
  view: CatalogView;
  scrollTop: number;
}

interface SelectionState extends CatalogView {
  /** The channel, film or series that the user has opened. */
  selectedItem: XtreamContentRow | null;
  savedCatalogScrolls: SavedScroll[];
}

/**
 * The sort mode is left out on purpose of the type: the initial state takes it from storage, and
 * resetSelection must not overwrite it.
 */
const NOTHING_SELECTED: Omit<SelectionState, 'contentSortMode'> = {
  selectedContentType: 'vod',
  selectedCategoryId: null,
  categorySearchTerm: '',
  minRating: null,
  selectedItem: null,
  savedCatalogScrolls: [],
};

/**
 * The signals hold functions that give the rows of a section. Reading the signal each time, and
 * not keeping its function, ties the computed values to later changes of the catalogue.
 */
interface Catalog {
  getCategoriesByType: Signal<(section: XtreamSection) => readonly XtreamCategoryRow[]>;
  getContentByType: Signal<(section: XtreamSection) => readonly XtreamContentRow[]>;
  contentLoadStateByType: Signal<Record<XtreamSection, XtreamContentLoadState>>;
}

/** What the user looks at in the catalogue, and the list that comes of it. */
export function withSelection() {
  return signalStoreFeature(
    { props: type<Catalog>() },
    withState((): SelectionState => ({ ...NOTHING_SELECTED, contentSortMode: storedSortMode() })),
    withComputed((store) => {
      const section = store.selectedContentType;
      const items = computed(() => store.getContentByType()(section()));
      const categories = computed(() => store.getCategoriesByType()(section()));
      // Its constructor goes through all categories, so one instance is shared until the
      // categories change.
      const membership = computed(() => new CatalogCategories(categories()));
      // The whole section at once: another category, search text or page sorts nothing anew.
      const sorted = computed(() =>
        sortCatalogItems(items(), section(), section() === 'live' ? 'date-desc' : store.contentSortMode()),
      );
      return {
        getCategoriesBySelectedType: categories,
        selectedTypeContentState: computed(() => store.contentLoadStateByType()[section()]),
        /** By the id of the category's row. */
        getCategoryItemCounts: computed(() => countTitles(items(), section(), categories())),
        /** Without a name for all titles; undefined for a category that is not there, hidden or locked. */
        getSelectedCategory: computed(() => {
          const id = store.selectedCategoryId();
          // Id 0 stands for all titles here, and setSelectedCategory turns 0 back into null, so
          // this id can be passed to it.
          if (!id) return { id: 0, name: '' };
          return categories().find((category) => category.id === id);
        }),
        /** Sorted. */
        itemsOfCategory: computed((): readonly XtreamContentRow[] => {
          const id = store.selectedCategoryId();
          const member = membership();
          // Within a category, channels are in the provider's order.
          if (id && section() === 'live') return items().filter((item) => member.has(item, id));
          // Filtering keeps the order, so the sorted section serves a category without another
          // sort. With no category chosen, titles of hidden categories are taken out instead.
          return id ? sorted().filter((item) => member.has(item, id)) : member.shownOf(sorted());
        }),
      };
    }),
    withComputed((store) => {
      // Runs parallel to itemsOfCategory: the text at place 5 belongs to the title at place 5. As
      // a signal of its own it is not built anew while the user types, and not at all before there
      // is a term.
      const searchTexts = computed(() => searchTextsOf(store.itemsOfCategory()));
      const found = computed((): readonly XtreamContentRow[] => {
        // Normalised in the same way as the titles, or the two could not be compared. A term of
        // which nothing is left shows the whole category.
        const term = normalizeSearchText(store.categorySearchTerm().trim());
        if (term === '') return store.itemsOfCategory();
        const texts = searchTexts();
        return store.itemsOfCategory().filter((_, place) => texts[place].includes(term));
      });
      const list = computed((): readonly XtreamContentRow[] => {
        const least = store.selectedContentType() === 'live' ? null : store.minRating();
        // An unrated title counts as 0 and so drops out once a least rating is set, as
        // setMinRating stores only values above 0. With 7, titles rated 7 and 8.2 stay, while 6.9
        // and unrated ones go.
        return least === null ? found() : found().filter((item) => (ratingOf(item) ?? 0) >= least);
      });
      return {
        /** Sorted and filtered, whole. */
        selectItemsFromSelectedCategory: list,
      };
    }),
    withMethods((store) => {
      // Copies the present values out of the signals, so that a saved view does not follow later
      // changes.
      const view = (): CatalogView => ({
        selectedContentType: store.selectedContentType(),
        selectedCategoryId: store.selectedCategoryId(),
        categorySearchTerm: store.categorySearchTerm(),
        contentSortMode: store.contentSortMode(),
        minRating: store.minRating(),
      });
      // Search text and least rating belong to the list they were set for. They are reset in the
      // same patch that changes section or category, so no list is derived from the new choice
      // with the old text.
      const unrefined = { categorySearchTerm: '', minRating: null };
      return {
        getListing: (): CatalogListing => ({
          categoryId: store.selectedCategoryId(),
          order: store.contentSortMode(),
          language: formatLocale(),
        }),
        setSelectedContentType(selectedContentType: XtreamSection): void {
          // Without this, choosing the open section again would lose its category, search text and
          // least rating.
          if (selectedContentType === store.selectedContentType()) return;
          patchState(store, { selectedContentType, selectedCategoryId: null, ...unrefined });
        },
        setSelectedCategory(categoryId: number | string | null): void {
          // Text is accepted as well: "12" becomes 12. Null, 0, an empty text and what is not a
          // number all become null, which means all titles.
          const selectedCategoryId = Number(categoryId) || null;
          if (selectedCategoryId !== store.selectedCategoryId())
            patchState(store, { selectedCategoryId, ...unrefined });
        },
        setContentSortMode(contentSortMode: CatalogSortMode): void {
          patchState(store, { contentSortMode });
          // Read again by storedSortMode when the store's initial state is made.
          writeLocalText(SORT_MODE_KEY, contentSortMode);
        },
        setCategorySearchTerm(categorySearchTerm: string): void {
          patchState(store, { categorySearchTerm });
        },
        setMinRating(rating: number | null): void {
          // Null, 0 and negative numbers all mean no limit, so that the list has one value to
          // check for.
          patchState(store, { minRating: rating && rating > 0 ? rating : null });
        },
        setSelectedItem(selectedItem: XtreamContentRow | null): void {
          patchState(store, { selectedItem });
        },
        /** As the catalogue has it, else as whoever opened it knows it. */
        findTitle(type: 'movie' | 'series', xtreamId: number): XtreamContentRow | undefined {
          // The type is compared too, because the opened title may be of another type and have the
          // same number.
          const isIt = (item: XtreamContentRow): boolean => item.type === type && item.xtream_id === xtreamId;
          const opened = store.selectedItem();
          const listed = store.getContentByType()(sectionOf(type));
          return listed.find(isIt) ?? (opened && isIt(opened) ? opened : undefined);
        },
        saveCatalogScrollState(scrollTop: number): void {
          const saved = { view: view(), scrollTop };
          // The entry of the same view is removed and the new one goes to the end, so each view
          // stands once and the oldest saving comes first. With 8 other views saved, the list
          // grows to 9 and slice drops the first.
          patchState(store, ({ savedCatalogScrolls }) => ({
            savedCatalogScrolls: [
              ...savedCatalogScrolls.filter((scroll) => !isSameView(scroll.view, saved.view)),
              saved,
            ].slice(-MOST_SAVED_SCROLLS),
          }));
        },
        /** Answers once where the list was scrolled to. */
        consumeCatalogScrollState(): number | null {
          const saved = store.savedCatalogScrolls().find((scroll) => isSameView(scroll.view, view()));
          // Null means that nothing was saved; a list saved at its top gives 0, so callers must
          // tell the two apart.
          if (!saved) return null;
          // Compared by reference, which takes out exactly the entry found above.
          patchState(store, ({ savedCatalogScrolls }) => ({
            savedCatalogScrolls: savedCatalogScrolls.filter((scroll) => scroll !== saved),
          }));
          return saved.scrollTop;
        },
        resetSelection(): void {
          // Forgets the saved scroll positions as well, as their category ids need not fit the
          // next source.
          patchState(store, NOTHING_SELECTED);
        },
      };
    }),
  );
}

function storedSortMode(): CatalogSortMode {
  // Storage may hold any text or none. Only a text equal to a known mode is used, and otherwise
  // the newest titles come first.
  const stored = readLocalText(SORT_MODE_KEY);
  return SORT_MODES.find((mode) => mode === stored) ?? 'date-desc';
}

function isSameView(first: CatalogView, second: CatalogView): boolean {
  // Goes by the keys of the first view and compares with ===, so the fields of CatalogView have to
  // stay plain values: two equal arrays or objects would count as different and no scroll position
  // would be found.
  return (Object.keys(first) as (keyof CatalogView)[]).every((key) => first[key] === second[key]);
}
