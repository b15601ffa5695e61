import type { XtreamVodInfo } from '~common/portals/xtream-answers';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { firstText, toTrimmedString } from '~common/text/loose-values';
import { yearFromReleaseOrTitle } from '~common/text/years';
import { toIsoDate } from '~common/timestamps';
import { extractXtreamVodInfo } from '~/core/portals/xtream-details';

export interface VodFallbackFact {
  labelKey: string;
  value: string;
  /** Ids and the like. */
  monospace?: boolean;
}

/** A film of which little is known but that it is there. */
export interface VodFallbackView {
  /** As 2026-02-28. */
  added: string;
  format: string;
  year: number | null;
  facts: VodFallbackFact[];
}

type CatalogueEntry = Partial<XtreamContentRow> | null | undefined;

/** What catalogue and server tell of a film without details. `title` is what the page calls it. */
export function buildVodFallbackView(film: {
  vodId: number;
  title: string;
  details: XtreamVodInfo;
  catalogItem: CatalogueEntry;
  categoryName: string | null | undefined;
}): VodFallbackView {
  const { vodId, title, details, catalogItem, categoryName } = film;
  const { movie_data: file } = details;
  const format = firstText(file?.container_extension, catalogItem?.container_extension).toUpperCase();
  const sourceTitle = firstText(catalogItem?.title, catalogItem?.name);
  const added = firstText(file?.added, catalogItem?.added);
  const facts: VodFallbackFact[] = [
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
    added: Number(added) > 0 ? toIsoDate(added).slice(0, 10) : '',
    format,
    year: yearFromReleaseOrTitle(extractXtreamVodInfo(details)?.releasedate, title),
    facts: facts.filter(({ value }) => value !== ''),
  };
}
