import type { EpgProgram } from '~common/guide-records';
import { resolveTimestampMs, toTrimmedString } from '~common/text/loose-values';
import { answerData, membersOf } from '~/stalker/protocol/portal-answer';

/** The programmes of one channel in their order, out of the answer to `get_short_epg`. Those without times are left out. */
export function readShortEpg(answer: unknown, channelId: string): EpgProgram[] {
  const { js } = membersOf(answer);
  const { data } = answerData(answer);
  const rows: unknown[] = [js, data].find(Array.isArray) ?? [];
  return rows
    .flatMap((row) => toProgram(membersOf(row), channelId) ?? [])
    .sort((a, b) => (a.startTimestamp ?? 0) - (b.startTimestamp ?? 0));
}

function toProgram(row: ReturnType<typeof membersOf>, channelId: string): EpgProgram | null {
  const startMs = timeOf(row['start_timestamp'], row['time'] ?? row['start']);
  const stopMs = timeOf(row['stop_timestamp'], row['time_to'] ?? row['stop']);
  if (startMs === null || stopMs === null) return null;
  return {
    start: new Date(startMs).toISOString(),
    stop: new Date(stopMs).toISOString(),
    startTimestamp: Math.floor(startMs / 1000),
    stopTimestamp: Math.floor(stopMs / 1000),
    channel: channelId,
    title: toTrimmedString(row['name']),
    desc: toTrimmedString(row['descr']) || null,
    category: toTrimmedString(row['category']) || null,
  };
}

/** The text is in the portal's own time, so the timestamp counts where there is one. */
function timeOf(timestamp: unknown, text: unknown): number | null {
  const timeMs = resolveTimestampMs(timestamp, toTrimmedString(text).replace(' ', 'T'));
  return timeMs !== null && Math.abs(timeMs) <= 8.64e15 ? timeMs : null;
}
