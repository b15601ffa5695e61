/*
 * Looks up a downloaded title among watched portal items by id and kind. Live items are skipped,
 * and series-like items match only episodes, since the same number may stand for a film and a
 * series.
 */
import type { PortalItemEntry } from '~common/playlists/playlist';
import { toTrimmedString } from '~common/text/loose-values';
import { isSeriesItem, stalkerItemContentType } from '~/core/portals/portal-items';

const wordOf = (value: unknown): string => toTrimmedString(value).toLowerCase();

function isSeriesLikePortalItem(item: PortalItemEntry): boolean {
  const { series_id, category_id, stream_type, custom_sid } = item as Record<string, unknown>;
  // One mark is enough, because items may carry their series nature in different fields.
  return (
    toTrimmedString(series_id) !== '' ||
    [category_id, stream_type].some((value) => wordOf(value) === 'series') ||
    isSeriesItem(item) ||
    ['regular-series', 'vod-series'].includes(wordOf(custom_sid))
  );
}

/** The newest title with this id that the user has watched; portals write ids as `123:1` too. */
export function findPortalItem(
  items: readonly PortalItemEntry[],
  contentId: number,
  kind: 'episode' | 'vod',
): PortalItemEntry | undefined {
  // Returns the first match, so it is the newest only if the list is ordered newest first.
  return items.find((item) => {
    if (stalkerItemContentType(item) === 'live') return false;
    if (isSeriesLikePortalItem(item) !== (kind === 'episode')) return false;
    const { id, movie_id, series_id, stream_id } = item as Record<string, unknown>;
    // The whole part before the colon must be equal: '123:1' matches 123, but '1234' doesn't.
    return [id, movie_id, series_id, stream_id].some(
      (value) => toTrimmedString(value).split(':', 1)[0] === String(contentId),
    );
  });
}
