import type { ContentType } from '~common/portals/xtream-records';
import { desktopBridge } from '~/core/bridge/bridge-access';
import type { XtreamDataSource } from './xtream-data-source';

const CONTENT_TYPES: readonly ContentType[] = ['live', 'movie', 'series'];

/** The content id in the web version, where no database numbers the titles. Providers number each type on its own. */
export function webContentId(type: ContentType, xtreamId: number): number {
  return xtreamId * CONTENT_TYPES.length + CONTENT_TYPES.indexOf(type);
}

/** The title that such an id stands for. */
export function titleOfWebContentId(contentId: number): { type: ContentType; xtreamId: number } {
  const place = contentId % CONTENT_TYPES.length;
  return { type: CONTENT_TYPES[place] ?? 'live', xtreamId: (contentId - place) / CONTENT_TYPES.length };
}

const CATEGORY_ZERO = 1_000_000_000;

/** The id of a category's row in the web version: the provider's, but for 0, which stands for no category. */
export function webCategoryId(providerId: number): number {
  return providerId === 0 ? CATEGORY_ZERO : providerId;
}

export function providerIdOfWebCategory(categoryId: number): number {
  return categoryId === CATEGORY_ZERO ? 0 : categoryId;
}

/** The id by which favourites and history name a title. Rejects for one that is not in the catalogue any more. */
export async function resolveXtreamContentId(
  dataSource: Pick<XtreamDataSource, 'getContentByXtreamId'>,
  title: { playlistId: string; type: ContentType; xtreamId: number },
): Promise<number> {
  if (!desktopBridge()) return webContentId(title.type, title.xtreamId);
  const row = await dataSource.getContentByXtreamId(title.xtreamId, title.playlistId, title.type);
  if (!row) throw new Error('This title is no longer in the catalogue');
  return row.id;
}
