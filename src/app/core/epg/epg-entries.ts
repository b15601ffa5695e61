import type { RecordingProgram } from '~common/downloads/recording';
import { resolveTimestampMs } from '~common/text/loose-values';
import { subtractEpgOffset } from './epg-clock';

/** A guide entry of a portal. */
export interface PortalEpgEntry {
  start?: string | null;
  stop?: string | null;
  end?: string | null;
  /** Epoch seconds. */
  start_timestamp?: string | number | null;
  stop_timestamp?: string | number | null;
}

/** The key of a channel in the table of guide channels that the user chose. */
export function xtreamEpgMappingKey(playlistId: string, streamId: string | number): string {
  return `xtream:${playlistId}:${streamId}`;
}

export function stalkerEpgMappingKey(playlistId: string, channelId: string | number): string {
  return `stalker:${playlistId}:${channelId}`;
}

/** What a recording keeps of a programme. */
export function compactEpgProgram(program: {
  title: string;
  start: string;
  stop: string;
  description?: string | null;
  desc?: string | null;
}): RecordingProgram {
  const { title, start, stop } = program;
  const description = program.description?.trim() || program.desc?.trim();
  return { title, ...(description && { description }), start, stop };
}

/** The programmes that ran during a recording, in order. Its ends are real times, those of the programmes are not. */
export function programsInWindow<Program extends { start: string; stop: string }>(
  programs: readonly Program[],
  from: string | null | undefined,
  to: string | null | undefined,
  offsetMinutes: number,
): Program[] {
  const fromMs = subtractEpgOffset(Date.parse(from ?? ''), offsetMinutes);
  const toMs = subtractEpgOffset(Date.parse(to ?? ''), offsetMinutes);
  if (!(toMs > fromMs)) return [];
  return programs
    .filter(({ start, stop }) => Date.parse(start) < toMs && Date.parse(stop) > fromMs)
    .sort((a, b) => Date.parse(a.start) - Date.parse(b.start));
}

/** The first entries that are not over yet. */
export function upcomingEpgEntries<Entry extends PortalEpgEntry>(
  entries: readonly Entry[],
  offsetMinutes: number,
  count: number,
  nowMs = Date.now(),
): Entry[] {
  const guideSeconds = Math.floor(subtractEpgOffset(nowMs, offsetMinutes) / 1000);
  const startMs = (entry: Entry): number => resolveTimestampMs(entry.start_timestamp, entry.start) ?? 0;
  const stopMs = (entry: Entry): number =>
    resolveTimestampMs(entry.stop_timestamp, entry.stop || entry.end) ?? 0;
  return entries
    .filter((entry) => stopMs(entry) > guideSeconds * 1000)
    .sort((a, b) => startMs(a) - startMs(b))
    .slice(0, count);
}
