import { toTrimmedString } from '~common/text/loose-values';

/** What a provider tells about a channel's archive. Numbers may come as text. */
export interface XtreamArchive {
  tv_archive?: unknown;
  tv_archive_duration?: unknown;
}

/** How many days back the archive reaches; 0 when that is not known. */
export function getXtreamArchiveDays(channel: XtreamArchive): number {
  return Math.max(0, Number(toTrimmedString(channel.tv_archive_duration)) || 0);
}

/** Some providers announce an archive that holds nothing. */
export function isXtreamCatchupAvailable(channel: XtreamArchive): boolean {
  return Number(toTrimmedString(channel.tv_archive)) === 1 && getXtreamArchiveDays(channel) > 0;
}

export function catchupLabelKey(days: number): string {
  return days > 0 ? 'CHANNELS.CATCHUP_AVAILABLE_DAYS' : 'CHANNELS.CATCHUP_AVAILABLE';
}
