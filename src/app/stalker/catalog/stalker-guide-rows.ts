import type { EpgProgram } from '~common/guide-records';
import { membersOf, readNumber, readText } from '~common/portals/fields';
import { STALKER_BOX_TIME_ZONE } from '~common/portals/stalker-box';
import { toTrimmedString } from '~common/text/loose-values';
import { portalLocalTimeToEpochSeconds } from '~/core/portals/portal-time';
import type { StalkerRow } from '../items/stalker-catalog-items';

/** The next programmes of one channel, in order. */
export function readShortEpg(answer: unknown, channelId: string): EpgProgram[] {
  const { js } = membersOf(answer);
  return toPrograms(rowsIn(js) ?? [], channelId);
}

/** The programmes of all channels. Those of a channel are read when somebody asks for them. */
export class StalkerBulkGuide {
  private readonly rows = new Map<string, StalkerRow[]>();
  private readonly programs = new Map<string, readonly EpgProgram[]>();

  constructor(answer: unknown) {
    const { js } = membersOf(answer);
    const all = rowsIn(js);
    if (all) {
      for (const row of all) this.add(row['ch_id'], [row]);
    } else {
      const byChannel = membersOf(membersOf(js)['data'] ?? js);
      for (const [channelId, rows] of Object.entries(byChannel)) this.add(channelId, rowsIn(rows) ?? []);
    }
  }

  programsOf(channelId: string): readonly EpgProgram[] {
    const known = this.programs.get(channelId) ?? toPrograms(this.rows.get(channelId) ?? [], channelId);
    this.programs.set(channelId, known);
    return known;
  }

  private add(channel: unknown, rows: StalkerRow[]): void {
    const channelId = toTrimmedString(channel);
    if (channelId === '') return;
    const known = this.rows.get(channelId);
    if (known) known.push(...rows);
    else this.rows.set(channelId, rows);
  }
}

/** The list, wherever the portal puts it. */
function rowsIn(value: unknown): StalkerRow[] | undefined {
  const { data, epg, items } = membersOf(value);
  const list = [value, data, epg, items].find(Array.isArray) as unknown[] | undefined;
  return list?.map(membersOf);
}

function toPrograms(rows: readonly StalkerRow[], channel: string): EpgProgram[] {
  const programs: EpgProgram[] = [];
  for (const row of rows) {
    const startTimestamp = secondsOf(row['start_timestamp'], row['time'] ?? row['start']);
    const stopTimestamp = secondsOf(row['stop_timestamp'], row['time_to'] ?? row['stop']);
    if (startTimestamp === null || stopTimestamp === null) continue;
    programs.push({
      start: new Date(startTimestamp * 1000).toISOString(),
      stop: new Date(stopTimestamp * 1000).toISOString(),
      startTimestamp,
      stopTimestamp,
      channel,
      title: readText(row['name']),
      desc: readText(row['descr']) || null,
      category: readText(row['category']) || null,
    });
  }
  return programs.sort((a, b) => Number(a.startTimestamp) - Number(b.startTimestamp));
}

/** Texts are in the time of the box, wherever the device is. */
function secondsOf(timestamp: unknown, text: unknown): number | null {
  const seconds = Math.trunc(readNumber(timestamp) ?? 0);
  if (seconds > 0) return seconds;
  const written = toTrimmedString(text);
  const wallClock = portalLocalTimeToEpochSeconds(written, STALKER_BOX_TIME_ZONE);
  if (wallClock !== null) return wallClock;
  const time = Date.parse(written);
  return Number.isNaN(time) ? null : Math.floor(time / 1000);
}
