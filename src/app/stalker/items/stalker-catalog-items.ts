import type { PortalItemEntry } from '~common/playlists/playlist';
import { firstTold, membersOf, readFlag } from '~common/portals/fields';
import { firstText, toTrimmedString } from '~common/text/loose-values';
import type { StalkerContentType } from '../protocol/stalker-request';
import { firstStalkerIdValue, stalkerItemId } from './stalker-ids';
import type { StalkerCatalogItem, StalkerChannel, StalkerItemInfo } from './stalker-records';

/** Any row of a portal's lists. */
export type StalkerRow = Readonly<Record<string, unknown>>;

/** Portals name pictures by their path. The portal's picture replaces any other cover. */
export function withStalkerCover<Row extends StalkerRow>(
  row: Row,
  portalUrl: string | undefined,
): Row & { screenshot_uri?: string; cover?: string } {
  const path = toTrimmedString(row['screenshot_uri']);
  const cover = path === '' ? undefined : pictureAddress(path, portalUrl);
  // Not spread: that takes the pages seconds for 20,000 channels.
  return Object.assign({}, row, { screenshot_uri: cover, cover });
}

function pictureAddress(path: string, portalUrl = ''): string {
  if (path === '' || /^https?:\/\//i.test(path) || !URL.canParse(portalUrl)) return path;
  return `${new URL(portalUrl).origin}${path.startsWith('/') ? '' : '/'}${path}`;
}

/** Many portals only name the file of a logo, which lies in a folder of theirs. */
function logoAddress(logo: string, portalUrl = ''): string {
  if (logo === '' || logo.includes('/') || !URL.canParse(portalUrl)) return pictureAddress(logo, portalUrl);
  const folder = portalUrl.replace(/\/(?:portal\.php|server\/load\.php|c\/?)$/i, '');
  return `${folder}/misc/logos/320/${logo}`;
}

export function normalizeStalkerChannel(row: StalkerRow, portalUrl?: string): StalkerChannel {
  return Object.assign({}, row, {
    source: undefined,
    id: firstStalkerIdValue(row['id'], row['stream_id']) ?? '',
    cmd: toTrimmedString(row['cmd']),
    name: toTrimmedString(row['name']) || undefined,
    o_name: toTrimmedString(row['o_name']) || undefined,
    logo: typeof row['logo'] === 'string' ? logoAddress(row['logo'].trim(), portalUrl) : undefined,
  });
}

/** What a title's page shows. Details that were added before go before what the portal lists. */
function buildStalkerItemInfo(row: StalkerRow): StalkerItemInfo {
  const info = membersOf(row['info']);
  const known = (...names: string[]): string => firstTold(info[names[0]], ...names.map((name) => row[name]));
  const metadata = Object.entries(info).filter(([name, value]) => name.startsWith('tmdb_') && value);
  return {
    name: firstText(info['name'], info['o_name'], row['o_name'], row['name'], row['title']),
    o_name: known('o_name') || undefined,
    movie_image: known('movie_image', 'cover', 'screenshot_uri', 'logo'),
    description: known('description'),
    actors: known('actors'),
    director: known('director'),
    releasedate: known('releasedate', 'year'),
    genre: known('genre', 'genres_str'),
    rating_imdb: known('rating_imdb'),
    rating_kinopoisk: known('rating_kinopoisk'),
    ...Object.fromEntries(metadata),
  };
}

const KEPT_FIELDS = [
  'series',
  // Its mere presence means that the film has files.
  'has_files',
  'use_http_tmp_link',
  'use_load_balancing',
  'video_id',
  'tv_genre_id',
] as const;

/** A row as its page takes it. */
export function toStalkerCatalogItem(row: StalkerRow): StalkerCatalogItem {
  const kept = KEPT_FIELDS.filter((field) => field in row).map((field) => [field, row[field]]);
  return {
    ...(Object.fromEntries(kept) as object),
    id: stalkerItemId(row['id'], row['stream_id']),
    cmd: toTrimmedString(row['cmd']),
    is_series: readFlag(row['is_series']) || undefined,
    category_id: toTrimmedString(row['category_id']) || undefined,
    info: buildStalkerItemInfo(row),
  };
}

/**
 * An item as favourites and history keep it. They tell its section by its category: only films have the portal's own
 * there. That of the others stays in `tv_genre_id`, where the parental lock finds it.
 */
export function toStalkerEntry(item: PortalItemEntry, type: StalkerContentType): PortalItemEntry {
  const category = toTrimmedString(item.category_id);
  const genre = firstText(item['tv_genre_id'], category);
  const { name, movie_image } = buildStalkerItemInfo(item);
  return {
    ...item,
    id: stalkerItemId(item.id, item['stream_id']),
    title: firstText(item.title) || name,
    cover: firstText(item.cover) || movie_image,
    ...(type === 'vod'
      ? { category_id: category || type }
      : { category_id: type, ...(genre !== '' && genre !== type && { tv_genre_id: genre }) }),
  };
}
