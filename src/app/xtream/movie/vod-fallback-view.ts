/*
 * Gathers the few things known about a film whose details are missing into the tags, year and
 * facts of its page. Values of the server's file entry go before those of the catalogue row, and
 * whatever stays empty is dropped at the end, so the page gets no blank tags or rows.
 */
import type { XtreamVodInfo } from '~common/portals/xtream-answers';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { firstText, toTrimmedString } from '~common/text/loose-values';
import { yearFromReleaseOrTitle } from '~common/text/years';
import { toIsoDate } from '~common/timestamps';
import type { ShownTitle, TitleFact } from '~/portal/details/title-view.component';

type CatalogueEntry = Partial<XtreamContentRow> | null | undefined;

/** What the page of a film without details shows: what catalogue and server tell. `title` is what the page calls it. */
export function buildVodFallbackView(film: {
  vodId: number;
  title: string;
  details: XtreamVodInfo;
  catalogItem: CatalogueEntry;
  categoryName: string | null | undefined;
}): Required<Pick<ShownTitle, 'statusKey' | 'year' | 'moreTags' | 'moreFacts'>> {
  const { vodId, title, details, catalogItem, categoryName } = film;
  const { movie_data: file } = details;
  const format = firstText(file?.container_extension, catalogItem?.container_extension).toUpperCase();
  const sourceTitle = firstText(catalogItem?.title, catalogItem?.name);
  const added = firstText(file?.added, catalogItem?.added);
  const facts: TitleFact[] = [
    {
      labelKey: 'XTREAM.DETAIL_FALLBACK.STREAM_ID',
      value: firstText(file?.stream_id, vodId),
      monospace: true,
    },
    { labelKey: 'XTREAM.DETAIL_FALLBACK.CATEGORY', value: toTrimmedString(categoryName) },
    { labelKey: 'XTREAM.DETAIL_FALLBACK.CONTAINER', value: format, monospace: true },
    { labelKey: 'XTREAM.DETAIL_FALLBACK.SOURCE_TITLE', value: sourceTitle === title ? '' : sourceTitle },
  ];
  return {
    statusKey: 'XTREAM.DETAIL_FALLBACK.STATUS',
    moreTags: [Number(added) > 0 ? toIsoDate(added).slice(0, 10) : '', format].filter((tag) => tag !== ''),
    year: yearFromReleaseOrTitle(details.info?.releasedate, title),
    moreFacts: facts.filter(({ value }) => value !== ''),
  };
}
