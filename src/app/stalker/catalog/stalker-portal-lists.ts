/*
 * Keeps what has been read of one portal: a list of categories for a section, and a listing for a
 * choice of section, category and search. `listingOf` hands out a recent listing or begins one,
 * whose pages come when its reader calls for them. If the first page of all titles is empty, the
 * section is marked in the `divided` signal. A computed that called `listingOf` for it then runs
 * again and gets a listing joined from the categories.
 */
import { signal } from '@angular/core';
import { membersOf } from '~common/portals/fields';
import type { StalkerRow } from '../items/stalker-catalog-items';
import { normalizeStalkerChannel, withStalkerCover } from '../items/stalker-catalog-items';
import type { StalkerCategory, StalkerChannel, StalkerVodItem } from '../items/stalker-records';
import { STALKER_ACTIONS, type StalkerContentType } from '../protocol/stalker-request';
import { ALL_CATEGORIES, readStalkerCategories } from './stalker-categories';
import { StalkerCategoryList } from './stalker-category-list';
import { contentPageRequest } from './stalker-content-page';
import { ListingByGenre } from './listing-by-genre';
import { readStalkerPage, StalkerListing } from './stalker-listing';

export type StalkerListItem = StalkerVodItem | StalkerChannel;

const MOST_LISTINGS = 8;
/** Then the portal may have new titles. */
const FRESH_MS = 15 * 60_000;

type Listing = StalkerListing<StalkerListItem> | ListingByGenre<StalkerListItem>;

interface KeptListing {
  listing: Listing;
  /**
   * Set when the listing is begun and not moved by later pages, so a list begun 16 minutes ago is
   * begun anew even if its last page came just now.
   */
  readSince: number;
}

/** What has been read of one portal. Going back to a category shows it as it was left. */
export class StalkerPortalLists {
  private readonly sections = new Map<StalkerContentType, StalkerCategoryList>();
  /**
   * The order of the map is the order of use, with the one longest unused in front.
   */
  private readonly listings = new Map<string, KeptListing>();
  /** Sections that the portal gives only by category. */
  private readonly divided = signal<ReadonlySet<StalkerContentType>>(new Set());

  constructor(
    private readonly portal: {
      url: string;
      ask: (params: Record<string, string>) => Promise<unknown>;
      /** Rejects with the reason if the portal has nothing at all. True when it was found elsewhere. */
      examine: () => Promise<boolean>;
      /** Names the category that has everything, where the portal has none. */
      allName: (type: StalkerContentType) => string;
    },
  ) {}

  categoriesOf(type: StalkerContentType): StalkerCategoryList {
    // A section keeps one list object, so whoever asks for it shares its categories, loading state
    // and error.
    const list = this.sections.get(type) ?? new StalkerCategoryList(() => this.readCategories(type));
    this.sections.set(type, list);
    return list;
  }

  listingOf(type: StalkerContentType, category: string, search: string): Listing {
    // The signal is read here so that a computed calling this method runs again once the section
    // turns out to be divided.
    const isDivided = category === ALL_CATEGORIES && this.divided().has(type);
    // JSON keeps the parts apart whatever the search contains. With `isDivided` in the key, the
    // empty listing of before isn't found in place of the joined one.
    const key = JSON.stringify([type, category, search, isDivided]);
    const kept = this.listings.get(key);
    // Taken out and set again below, which moves the key to the end of the map.
    this.listings.delete(key);
    // A listing without rows, be it empty or failed, isn't reused: coming back to it asks the
    // portal again.
    const isUsable = kept && Date.now() - kept.readSince < FRESH_MS && kept.listing.rows().length > 0;
    const begin = (): Listing =>
      isDivided ? this.beginEach(type, search) : this.begin(type, category, search);
    const used = isUsable ? kept : { listing: begin(), readSince: Date.now() };
    this.listings.set(key, used);
    // The ninth listing pushes out the first key, which can't be the one just set.
    const [oldest] = this.listings.keys();
    if (this.listings.size > MOST_LISTINGS) this.listings.delete(oldest);
    return used.listing;
  }

  private begin(type: StalkerContentType, category: string, search: string): StalkerListing<StalkerListItem> {
    const withCover = (row: StalkerRow): StalkerVodItem => withStalkerCover(row, this.portal.url);
    // Channels and stations are normalized as such; other rows become titles that carry a
    // category.
    const isLive = type === 'itv' || type === 'radio';
    // By its category the parental lock knows a title.
    const toTitle = (row: StalkerRow): StalkerVodItem =>
      withCover(row['category_id'] || category === ALL_CATEGORIES ? row : { ...row, category_id: category });
    const ask = async (page: number): Promise<unknown> => {
      // For radio, `false` becomes an empty list, because `readStalkerPage` would throw for it on
      // the first page.
      const answer = await this.portal.ask(contentPageRequest(type, category, search, page));
      // So portals without stations answer.
      if (type === 'radio' && membersOf(answer)['js'] === false) return { js: [] };
      // A search without results says nothing about the section, so searches don't mark it as
      // divided. The mark needs a new Set, since a signal doesn't report a change when it gets the
      // same object.
      const isAll = !isLive && category === ALL_CATEGORIES && search === '';
      if (isAll && page === 1 && readStalkerPage(answer).rows.length === 0)
        this.divided.update((types) => new Set(types).add(type));
      return answer;
    };
    return new StalkerListing<StalkerListItem>(
      ask,
      isLive ? (row) => normalizeStalkerChannel(withCover(row), this.portal.url) : toTitle,
    );
  }

  private beginEach(type: StalkerContentType, search: string): ListingByGenre<StalkerListItem> {
    // The entry for everything is left out, as it is the one that came back empty. The listings
    // begun here aren't kept under keys of their own, so opening one of these categories by itself
    // reads it separately.
    const ids = this.categoriesOf(type)
      .categories()
      .map(({ category_id }) => category_id)
      .filter((id) => id !== ALL_CATEGORIES);
    return new ListingByGenre(ids.map((id) => this.begin(type, id, search)));
  }

  /** Many portals have no categories of stations, and some no list of them. */
  private async readCategories(type: StalkerContentType): Promise<StalkerCategory[]> {
    const allName = this.portal.allName(type);
    const all = { category_id: ALL_CATEGORIES, category_name: allName };
    const read = async (): Promise<StalkerCategory[]> =>
      readStalkerCategories(
        await this.portal.ask({ action: STALKER_ACTIONS[type].categories, type }),
        allName,
      );
    try {
      const categories = await read();
      if (categories.length > 0) return categories;
      if (type === 'radio') return [all];
      // With no categories, `examine` either rejects with the reason, which is thrown on below, or
      // tells whether a second reading is worthwhile.
      return (await this.portal.examine()) ? await read() : [];
    } catch (error) {
      if (type === 'radio') return [all];
      throw error;
    }
  }
}
