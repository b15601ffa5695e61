import { readText } from '~common/portals/fields';
import type { XtreamEpgListing } from '~common/portals/xtream-answers';
import { firstText, toTrimmedString } from '~common/text/loose-values';
import { portalLocalTimeToEpochSeconds } from '~/core/portals/portal-time';

type RawListing = Record<string, unknown>;

/** How a server writes the texts of its guide. One text alone may look like both, so it is kept for each source. */
export interface GuideTexts {
  arePlain?: boolean;
}

interface ListingOptions {
  channelAsEpgId?: boolean;
  texts?: GuideTexts;
}

/** No date lies beyond, in seconds; larger numbers are milliseconds. */
const LAST_SECOND = 99_999_999_999;

/** The programmes in a server's guide answer by their start. Entries without a beginning or an end are left out. */
export function readXtreamEpgListings(
  answer: unknown,
  timezone?: string,
  { channelAsEpgId = false, texts = {} }: ListingOptions = {},
): XtreamEpgListing[] {
  const listings = (answer as { epg_listings?: unknown } | null | undefined)?.epg_listings;
  const entries: RawListing[] = typeof listings === 'object' && listings ? Object.values(listings) : [];
  const readTitle = textReader(entries, texts);
  const programs = new Map<string, { listing: XtreamEpgListing; startMs: number }>();
  for (const [place, entry] of entries.entries()) {
    const start = readTime(entry?.['start_timestamp'], entry?.['start'], timezone);
    const stop = readTime(entry?.['stop_timestamp'], firstText(entry?.['stop'], entry?.['end']), timezone);
    const channelId = textOf(entry?.['channel_id']);
    const listing: XtreamEpgListing = {
      id: textOf(entry?.['id'] ?? place),
      epg_id: textOf(entry?.['epg_id']) || (channelAsEpgId ? channelId : ''),
      title: readTitle(entry?.['title']),
      description: readTitle(entry?.['description']),
      lang: textOf(entry?.['lang']),
      start: start.text,
      end: stop.text,
      stop: stop.text,
      channel_id: channelId,
      start_timestamp: textOf(start.seconds),
      stop_timestamp: textOf(stop.seconds),
    };
    const key = `${start.text} ${stop.text} ${listing.title}`;
    if (!listing.start || !listing.stop || programs.has(key)) continue;
    programs.set(key, { listing, startMs: Date.parse(start.text) || 0 });
  }
  return [...programs.values()].sort((a, b) => a.startMs - b.startMs).map(({ listing }) => listing);
}

/** The epoch seconds where there are any, else the date text in the server's zone. Either may stand for the other. */
function readTime(timestamp: unknown, date: unknown, timezone?: string): { text: string; seconds?: number } {
  const stamp = toTrimmedString(timestamp);
  const number = /^\d+$/.test(stamp) ? Number(stamp) : 0;
  const seconds = number > LAST_SECOND ? Math.floor(number / 1000) : number;
  if (seconds > 0 && seconds <= LAST_SECOND) return { text: isoText(seconds * 1000), seconds };
  const text = firstText(date, number > 0 || stamp === '0' ? '' : stamp);
  const local = portalLocalTimeToEpochSeconds(text, timezone);
  const instant = local === null ? Date.parse(text.replace(' ', 'T')) : local * 1000;
  return { text: Number.isNaN(instant) ? text : isoText(instant) };
}

function isoText(instant: number): string {
  return new Date(instant).toISOString();
}

/** Most servers encode titles and descriptions with Base64. Those that don't show it by any text that can't be it. */
function textReader(entries: readonly RawListing[], known: GuideTexts): (value: unknown) => string {
  const texts = entries
    .flatMap((entry) => [textOf(entry?.['title']), textOf(entry?.['description'])])
    .filter((text) => text !== '');
  const arePlain = texts.some((text) => decodeBase64(text) === null);
  if (arePlain || texts.length > 2) known.arePlain = arePlain;
  return (value) => {
    const text = textOf(value);
    return readText((known.arePlain ? null : decodeBase64(text)) ?? text);
  };
}

/** Null for what is no Base64 of a readable text. */
function decodeBase64(text: string): string | null {
  if (text.length % 4 !== 0 || !/^[A-Za-z\d+/]*={0,2}$/.test(text)) return null;
  try {
    const bytes = Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
    const decoded = new TextDecoder('utf-8', { fatal: true }).decode(bytes);
    return /[\0-\x08\x0b\x0c\x0e-\x1f]/.test(decoded) ? null : decoded;
  } catch {
    return null;
  }
}

function textOf(value: unknown): string {
  return value == null ? '' : String(value);
}
