import type { DownloadItem } from '~common/downloads/download';
import type { PortalItemEntry } from '~common/playlists/playlist';
import { toTrimmedString } from '~common/text/loose-values';
import type { ItemLink } from '~/library/links/source-links';

/** Where a source shows a downloaded title. */
export type DownloadSourceTarget = ItemLink;

/** The id of the film, or of the series that an episode belongs to; null when no page can have it. */
export function downloadContentId({ contentType, xtreamId, seriesXtreamId }: DownloadItem): number | null {
  const id = contentType === 'episode' ? (seriesXtreamId ?? xtreamId) : xtreamId;
  return contentType !== 'catchup' && Number.isSafeInteger(id) && id > 0 ? id : null;
}

/** The part of a portal's addresses for a category; `fallback` for what is none. */
function stalkerCategory(value: unknown, fallback: string): string {
  const category = toTrimmedString(value).toLowerCase();
  if (category === 'movie') return 'vod';
  return ['vod', 'series', 'itv'].includes(category) || /^\d+$/.test(category) ? category : fallback;
}

/** What a portal's page needs to show the title. `known`: as the user has opened it before. */
export function buildStalkerOpenItem(
  download: DownloadItem,
  contentId: number,
  known: PortalItemEntry | undefined,
): PortalItemEntry | null {
  const { title, posterUrl, metadataSnapshot, contentType } = download;
  const own = toTrimmedString(metadataSnapshot?.providerCategoryId);
  const category = /^\d+$/.test(own) ? own : '';
  if (known) {
    const item = known as Record<string, unknown>;
    return {
      ...known,
      id: item['id'] ?? item['series_id'] ?? item['movie_id'] ?? String(contentId),
      category_id:
        category || stalkerCategory(item['category_id'], contentType === 'episode' ? 'series' : 'vod'),
      title: item['title'] || title,
      name: item['name'] || item['o_name'] || title,
    } as PortalItemEntry;
  }
  if (contentType === 'episode' || !category) return null;
  const names = { title, name: title, o_name: title };
  const pictures = { cover: posterUrl, logo: posterUrl };
  return { id: String(contentId), category_id: category, ...names, ...pictures } as PortalItemEntry;
}
