import type { XtreamEpgListing } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';
import { portalLocalTimeToEpochSeconds } from '~/core/portals/portal-time';

type RawListing = Record<string, unknown>;

/** No date lies beyond. */
const LAST_SECOND = 8_640_000_000_000;

/** The programmes in a server's guide answer by their start. Entries without a beginning or an end are left out. */
export function readXtreamEpgListings(
  answer: unknown,
  timezone?: string,
  { channelAsEpgId = false } = {},
): XtreamEpgListing[] {
  const listings = (answer as { epg_listings?: unknown } | null | undefined)?.epg_listings;
  const entries: RawListing[] = typeof listings === 'object' && listings ? Object.values(listings) : [];
  return entries
    .map((entry, place) => {
      const start = readTime(entry?.['start_timestamp'], entry?.['start'], timezone);
      const stop = readTime(entry?.['stop_timestamp'], entry?.['stop'] ?? entry?.['end'], timezone);
      const channelId = textOf(entry?.['channel_id']);
      const listing: XtreamEpgListing = {
        id: textOf(entry?.['id'] ?? place),
        epg_id: textOf(entry?.['epg_id']) || (channelAsEpgId ? channelId : ''),
        title: decodeText(entry?.['title']),
        description: decodeText(entry?.['description']),
        lang: textOf(entry?.['lang']),
        start: start.text,
        end: stop.text,
        stop: stop.text,
        channel_id: channelId,
        start_timestamp: textOf(start.seconds),
        stop_timestamp: textOf(stop.seconds),
      };
      return { listing, startMs: Date.parse(start.text) || 0 };
    })
    .filter(({ listing }) => listing.start && listing.stop)
    .sort((a, b) => a.startMs - b.startMs)
    .map(({ listing }) => listing);
}

/** The epoch seconds where there are any, else the date text in the server's zone. */
function readTime(timestamp: unknown, date: unknown, timezone?: string): { text: string; seconds?: number } {
  const seconds = Number.parseInt(textOf(timestamp), 10);
  if (seconds > 0 && seconds <= LAST_SECOND) return { text: isoText(seconds * 1000), seconds };
  const text = toTrimmedString(date);
  const local = portalLocalTimeToEpochSeconds(text, timezone);
  const instant = local === null ? Date.parse(text.replace(' ', 'T')) : local * 1000;
  return { text: Number.isNaN(instant) ? text : isoText(instant) };
}

function isoText(instant: number): string {
  return new Date(instant).toISOString();
}

/** Servers encode texts with Base64, but not all of them do. */
function decodeText(value: unknown): string {
  const text = textOf(value);
  try {
    const bytes = Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes).trim();
  } catch {
    return text.trim();
  }
}

function textOf(value: unknown): string {
  return value == null ? '' : String(value);
}
