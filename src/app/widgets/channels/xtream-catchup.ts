import { readFlag, readNumber } from '~common/portals/fields';
import { countKey } from '~/core/locale/count-key';
import type { Translator } from '~/core/locale/translator';

/** What a provider tells about a channel's archive. Numbers may come as text. */
export interface XtreamArchive {
  tv_archive?: unknown;
  tv_archive_duration?: unknown;
}

/** How many days back the archive reaches; 0 when that is not known. */
export function getXtreamArchiveDays(channel: XtreamArchive): number {
  return Math.max(0, readNumber(channel.tv_archive_duration) ?? 0);
}

/** Some providers announce an archive that holds nothing. */
export function isXtreamCatchupAvailable(channel: XtreamArchive): boolean {
  return readFlag(channel.tv_archive) && getXtreamArchiveDays(channel) > 0;
}

/** With 0 days the archive's length is not known. */
export function catchupLabel(days: number, translate: Translator): string {
  if (days === 0) return translate('CHANNELS.CATCHUP_AVAILABLE');
  return translate(countKey('CHANNELS.CATCHUP_AVAILABLE_DAYS_', days), { count: days });
}
