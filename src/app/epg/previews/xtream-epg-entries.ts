/*
 * Converts imported programmes to the portal's entry format, so that previews can treat both
 * alike. Missing texts become empty strings, and times are written as strings of whole seconds.
 */
import type { EpgProgram } from '~common/guide-records';
import type { XtreamEpgListing } from '~common/portals/xtream-answers';
import { resolveTimestampMs } from '~common/text/loose-values';

/** A programme of an imported guide in the shape of a portal's own entries. */
export function toXtreamEpgListing(program: EpgProgram, channelId: string): XtreamEpgListing {
  const { title, desc, start, stop, startTimestamp, stopTimestamp } = program;
  return {
    id: `${channelId}|${start}`,
    epg_id: '',
    title: title ?? '',
    description: desc ?? '',
    lang: '',
    start,
    end: stop,
    stop,
    channel_id: channelId,
    start_timestamp: secondsText(startTimestamp, start),
    stop_timestamp: secondsText(stopTimestamp, stop),
  };
}

/**
 * Rounds down to whole seconds, so 30.5 becomes 30; a time that cannot be resolved gives '0'.
 */
function secondsText(seconds: number | null, text: string): string {
  return String(Math.floor((resolveTimestampMs(seconds, text) ?? 0) / 1000));
}
