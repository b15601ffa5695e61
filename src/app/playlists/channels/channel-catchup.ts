import type { EpgProgram } from '~common/guide-records';
import type { M3uChannel } from '~common/playlists/playlist';
import { addEpgOffset, subtractEpgOffset } from '~/core/epg/epg-clock';
import { fillPlaceholders, hasPlaceholders } from './catchup-placeholders';

type Channel = Pick<M3uChannel, 'url' | 'catchup' | 'timeshift' | 'tvg'> | null | undefined;
type Program = Pick<EpgProgram, 'start' | 'startTimestamp'> &
  Partial<Pick<EpgProgram, 'stop' | 'stopTimestamp'>>;

/** How many days back the channel's archive goes; 0 without one. */
export function catchupDaysOf(channel: Channel): number {
  const given = [channel?.catchup?.days, channel?.timeshift, channel?.tvg?.rec].find((days) => days?.trim());
  const days = Number(given);
  return days > 0 && Number.isFinite(days) ? days : 0;
}

export function hasCatchup(channel: Channel): boolean {
  return archiveAddressOf(channel) !== null;
}

/**
 * Where the programme plays from the archive; null when it can't. The archive goes by the real time, which the offset
 * makes of a programme's own. `now` is in epoch seconds, the time zone that of the server.
 */
export function buildCatchupUrl(
  channel: Channel,
  program: Program,
  offsetMinutes = 0,
  { now, timeZone }: { now?: number; timeZone?: string } = {},
): string | null {
  const address = archiveAddressOf(channel);
  const start = secondsOf(program.start, program.startTimestamp);
  if (!address || !start) return null;
  const end = secondsOf(program.stop, program.stopTimestamp);
  const times = {
    start: addEpgOffset(start * 1000, offsetMinutes) / 1000,
    end: end && addEpgOffset(end * 1000, offsetMinutes) / 1000,
    now: Math.floor(now && now > 0 && Number.isFinite(now) ? now : Date.now() / 1000),
    timeZone,
  };
  if (hasPlaceholders(address)) return fillPlaceholders(address, times);
  const url = new URL(address);
  url.searchParams.set('utc', String(times.start));
  url.searchParams.set('lutc', String(times.now));
  return url.href;
}

/** The moment at which an archive address was built, in epoch seconds of the guide's clock. */
export function readCatchupNowParam(url: string | null | undefined, offsetMinutes = 0): number | null {
  if (!url || !URL.canParse(url)) return null;
  const now = Number(new URL(url).searchParams.get('lutc'));
  return now > 0 && Number.isFinite(now) ? subtractEpgOffset(now * 1000, offsetMinutes) / 1000 : null;
}

/** The archive has an address of its own, or lies behind the live one. */
function archiveAddressOf(channel: Channel): string | null {
  if (!channel || catchupDaysOf(channel) === 0) return null;
  const source = channel.catchup?.source?.trim() ?? '';
  if (isWebAddress(source)) return fillPlaceholders(source, { start: 0, end: 0, now: 0 }) && source;
  const type = channel.catchup?.type?.trim().toLowerCase() ?? '';
  const url = channel.url?.trim() ?? '';
  return (type === '' || type === 'shift') && isWebAddress(url) ? url : null;
}

function isWebAddress(text: string): boolean {
  return /^https?:\/\//i.test(text) && URL.canParse(text);
}

/** In epoch seconds. */
function secondsOf(text = '', timestamp?: number | null): number | null {
  if (timestamp && timestamp > 0) return Math.floor(timestamp);
  // Guides in XMLTV form: 202601311830 +0100.
  const [, year, month, day, hour, minute, offset] =
    /^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d) *([+-]\d{4})$/.exec(text.trim()) ?? [];
  const time = Date.parse(
    year ? `${year}-${month}-${day}T${hour}:${minute}${offset.slice(0, 3)}:${offset.slice(3)}` : text,
  );
  return Number.isNaN(time) ? null : Math.floor(time / 1000);
}
