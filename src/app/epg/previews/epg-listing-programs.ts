import type { EpgProgram } from '~common/guide-records';
import type { XtreamEpgListing } from '~common/portals/xtream-answers';
import { resolveTimestampMs } from '~common/text/loose-values';
import { programOnAir, programStartMs } from '~/core/epg/program-times';

/** A portal's entry as a programme. */
export function toEpgProgram(listing: XtreamEpgListing): EpgProgram {
  const { start, end, stop = end, title, description, channel_id, id } = listing;
  return {
    start,
    stop: stop || end,
    startTimestamp: toSeconds(listing.start_timestamp, start),
    stopTimestamp: toSeconds(listing.stop_timestamp, stop || end),
    channel: channel_id || id,
    title,
    desc: description || null,
    category: null,
  };
}

/** What a row shows of programmes in their order: the one on air, else the next one. */
export function pickPreviewProgram(programs: readonly EpgProgram[], nowMs: number): EpgProgram | null {
  const next = programs.find((program) => programStartMs(program) > nowMs);
  return programOnAir(programs, nowMs) ?? next ?? null;
}

function toSeconds(seconds: string, text: string): number | null {
  const timeMs = resolveTimestampMs(seconds, text);
  return timeMs === null ? null : Math.floor(timeMs / 1000);
}
