/*
 * Turns a finished download, or a series made of several, into the data of one card. Kind, key and
 * source name are taken from the entity itself, and the rest depends on whether it is a series, a
 * programme or another single item. Keys meant for the template stay untranslated, while texts
 * with numbers in them are translated here.
 */
import type { DownloadItem } from '~common/downloads/download';
import { countKey } from '~/core/locale/count-key';
import { formatMoment } from '~/core/locale/formats';
import type { DownloadActionType } from '../actions/download-actions.service';
import type { ItemCard } from '../items/item-wall.component';
import type { DownloadLibraryEntity, SeriesEntity } from '../listing/download-library-entities';

type Translate = (key: string, params?: Record<string, unknown>) => string;
type DownloadCard = ItemCard<DownloadLibraryEntity, DownloadActionType | 'open-episodes'>;

const KINDS: Record<DownloadLibraryEntity['kind'], { text: string; icon: string }> = {
  movie: { text: 'DOWNLOADS.MOVIE', icon: 'movie' },
  catchup: { text: 'DOWNLOADS.CATCHUP', icon: 'live_tv' },
  episode: { text: 'DOWNLOADS.EPISODE', icon: 'live_tv' },
  series: { text: 'DOWNLOADS.SERIES', icon: 'tv' },
};

/** A finished download; the episodes of a series share one card. */
export function toDownloadCard(entity: DownloadLibraryEntity, translate: Translate): DownloadCard {
  const { kind, key, sourceName } = entity;
  const { text, icon } = KINDS[kind];
  // For a series, title and poster come from the series itself, and its representative only lends
  // the card an id. For the others one item gives all of these.
  const [item, { title, posterUrl }] =
    entity.kind === 'series' ? [entity.representative, entity] : [entity.item, entity.item];
  const isProgramme = kind === 'catchup';
  return {
    item: entity,
    key,
    id: item.id,
    title,
    sourceName,
    cover: { url: posterUrl?.trim(), title, icon, shape: 'poster', isContained: isProgramme },
    kind: { text, look: kind },
    openText: isProgramme ? 'DOWNLOADS.PLAY' : 'DOWNLOADS.OPEN_DETAILS',
    ...(entity.kind === 'series'
      ? {
          episodes: translate(countKey('DOWNLOADS.EPISODE_COUNT_', entity.members.length), {
            count: entity.members.length,
          }),
          facts: seasonsText(entity, translate),
          menu: ['open-episodes'],
        }
      : {
          facts: isProgramme ? programmeText(item) : entity.episodeLabel,
          menu: ['play', 'reveal', 'copy-url', 'remove'],
        }),
  };
}

function seasonsText({ firstSeason: first, lastSeason: last }: SeriesEntity, translate: Translate): string {
  // Only undefined means that no season is known; a season 0 passes and is shown.
  if (first === undefined) return '';
  const seasons =
    first === last
      ? translate('DOWNLOADS.SEASON', { season: first })
      : translate('DOWNLOADS.SEASON_RANGE', { first, last });
  // The dot is part of the text, so an empty text leaves no stray separator behind. Seasons 1 to 3
  // use the range key, 2 to 2 the single one.
  return `· ${seasons}`;
}

function programmeText({ catchup }: DownloadItem): string {
  if (!catchup) return '';
  // The timestamp is in seconds, and the factor turns it into milliseconds: 1,700,000,000 becomes
  // 1,700,000,000,000.
  const start = formatMoment(catchup.startTimestamp * 1000, 'dateAndClock');
  return [catchup.channelName, start].filter(Boolean).join(' · ');
}
