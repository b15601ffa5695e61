import { readRating } from '~common/portals/fields';
import { toTrimmedString } from '~common/text/loose-values';
import { formatNumber } from '~/core/locale/formats';
import { channelDisplayName } from '~/core/text/channel-name';
import type { WatchState } from '~/library/positions/watch-state';
import type { XtreamArchive } from '../channels/xtream-catchup';

/** What a grid reads of a catalogue record. Providers fill different fields, and some with numbers as text. */
export interface GridItem extends XtreamArchive {
  title?: unknown;
  o_name?: unknown;
  name?: unknown;
  poster_url?: unknown;
  cover?: unknown;
  stream_icon?: unknown;
  logo?: unknown;
  rating_imdb?: unknown;
  rating?: unknown;
  /** How much has been watched, in percent. */
  progress?: number | null;
  watchState?: WatchState | null;
}

/** Some providers name a blank picture instead of none. */
const BLANK_PICTURE = /(^|\/)blank-icon\.(png|jpe?g|webp|gif|svg)([?#].*)?$/i;

/** Empty when there is none. */
export function gridItemTitle({ title, o_name, name }: GridItem, stripPrefix = false): string {
  const given = title ?? o_name ?? name;
  const text = typeof given === 'string' ? given : toTrimmedString(given);
  return channelDisplayName(text, stripPrefix).trim();
}

function usableArtworkUrl(value: unknown): string | null {
  const url = toTrimmedString(value);
  return url === '' || BLANK_PICTURE.test(url) ? null : url;
}

export function gridItemArtwork({ poster_url, cover, stream_icon, logo }: GridItem): string | null {
  const pictures = [poster_url, cover, stream_icon, logo].map(usableArtworkUrl);
  return pictures.find((picture) => picture !== null) ?? null;
}

export function gridItemRating({ rating_imdb, rating }: GridItem): string {
  return formatRating(rating_imdb) || formatRating(rating);
}

/** The icon on a cover, or null for none. A begun film shows its progress instead. */
export function gridItemWatchIcon({ watchState, progress }: GridItem): string | null {
  if (watchState === 'watched') return 'check';
  return watchState === 'in-progress' && !((progress ?? 0) > 0) ? 'remove_red_eye' : null;
}

/** "8.25/10" is 8.3. Empty for what nobody has rated. */
export function formatRating(value: unknown): string {
  const rating = readRating(value);
  return rating === null ? '' : formatNumber(rating, 1);
}
