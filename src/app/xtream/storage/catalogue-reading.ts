/*
 * Asks a server for the categories and titles of one section and turns them into rows for the
 * catalogue. readSection yields the categories first and then slices of the titles. The category
 * ids of the first answer decide which category each title may keep, so the two requests run one
 * after the other. Both lists go through askForList, which sends the account with each request.
 */
import { readXtreamCategories, toCategoryNumber } from '~common/portals/xtream-categories';
import { addToCategory, toXtreamContentItem } from '~common/portals/xtream-content-item';
import { readXtreamList, requireAccount } from '~common/portals/xtream-list';
import type { XtreamCategoryRow, XtreamContentRow } from '~common/portals/xtream-records';
import { BackendClient } from '~/playlists/requests/backend-client';
import { webCategoryId } from '~/playlists/xtream/content-id';
import { categoryTypeOf, contentTypeOf, type XtreamSection } from '~/playlists/xtream/sections';

// No Angular here: this runs in a worker.

export interface SectionRequest {
  backendUrl: string;
  playlistId: string;
  section: XtreamSection;
  serverUrl: string;
  username: string;
  password: string;
  userAgent?: string;
}

export type SectionPart = { categories: XtreamCategoryRow[] } | { titles: XtreamContentRow[]; total: number };

const LIST_ACTIONS: Record<XtreamSection, string> = {
  live: 'get_live_streams',
  vod: 'get_vod_streams',
  series: 'get_series',
};
/** The page takes each part by itself, and draws and scrolls in between. */
const TITLES_IN_A_PART = 2500;

/** Categories and titles of a section as its server lists them, in parts that a page can take one by one. */
export async function* readSection(request: SectionRequest): AsyncGenerator<SectionPart> {
  const { section } = request;
  // Titles are still worth showing without categories, so a failed category list counts as empty.
  // Where the account itself is refused, requireAccount throws and the reading ends here.
  const categories = await readCategories(request).catch((error: unknown) => {
    requireAccount(error);
    return [];
  });
  yield { categories };
  const ids = new Set(categories.map(({ id }) => id));
  const titles = readTitles(await askForList(request, LIST_ACTIONS[section]), section, ids);
  // The whole list is in memory by now and only its delivery is cut: 5001 titles go out as 2500,
  // 2500 and 1. An empty list yields no part with titles.
  for (let at = 0; at < titles.length; at += TITLES_IN_A_PART) {
    yield { titles: titles.slice(at, at + TITLES_IN_A_PART), total: titles.length };
  }
}

export async function readCategories(request: SectionRequest): Promise<XtreamCategoryRow[]> {
  const { section, playlistId: playlist_id } = request;
  const names = readXtreamCategories(await askForList(request, `get_${section}_categories`));
  const type = categoryTypeOf(section);
  // Rows are matched by the web id, while xtream_id keeps the number that the server uses.
  return Array.from(names, ([id, name]) => ({
    ...{ id: webCategoryId(id), xtream_id: id, name, playlist_id, type, hidden: false, locked: false },
  }));
}

function readTitles(
  rows: readonly unknown[],
  section: XtreamSection,
  categories: ReadonlySet<number>,
): XtreamContentRow[] {
  const titles = new Map<number, XtreamContentRow>();
  for (const row of rows) {
    const title = toXtreamContentItem(row, contentTypeOf(section));
    if (title.xtream_id <= 0) continue;
    const known = titles.get(title.xtream_id);
    // A server may list a title once for each category. The first row stays, and later ones only
    // add their category.
    if (known) {
      addToCategory(known, title);
      continue;
    }
    // The set holds web ids, so the server's number is converted before the lookup.
    const category = webCategoryId(toCategoryNumber(title.category_id));
    titles.set(title.xtream_id, { ...title, category_id: categories.has(category) ? category : 0 });
  }
  return [...titles.values()];
}

async function askForList(
  { backendUrl, serverUrl, username, password, userAgent }: SectionRequest,
  action: string,
): Promise<unknown[]> {
  const params = { username, password, action };
  const { payload } = await new BackendClient(backendUrl).askXtream({ url: serverUrl, params, userAgent });
  return readXtreamList(payload);
}
