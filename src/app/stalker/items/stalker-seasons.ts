import { firstText, toTrimmedString } from '~common/text/loose-values';
import { correctSeasonNumber } from '~common/text/seasons';
import type { StalkerSeason } from './stalker-records';

// Places to resume at are stored under these numbers, so the language doesn't matter.
const collator = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** The seasons of a series that the portal files among its films. Their episodes are loaded with each season. */
export function mapStalkerVodSeasons(
  rows: readonly StalkerSeason[],
  seriesTitle: string | undefined,
): StalkerSeason[] {
  const seasons = rows.map((row): StalkerSeason => {
    const number = toTrimmedString(row.season_number);
    return {
      id: toTrimmedString(row.id),
      video_id: toTrimmedString(row.video_id),
      season_number: number,
      name: toTrimmedString(row.name) || `Season ${number || 0}`,
    };
  });
  if (seasons.length !== 1) return seasons;

  const [season] = seasons;
  const providerSeasonNumber = stalkerSeasonNumber(season, seasons);
  const number = correctSeasonNumber({
    rawTitle: seriesTitle,
    providerSeasonNumber,
    providerSeasonCount: 1,
  });
  if (number === providerSeasonNumber) return seasons;
  const providerSeasonKey = stalkerSeasonKey(season);
  return [{ ...season, season_number: String(number), providerSeasonKey, providerSeasonNumber }];
}

export function stalkerSeasonKey({ season_number, name, id }: StalkerSeason): string {
  return firstText(season_number, name, id);
}

/** The number that the portal gives, else the place among all seasons. */
export function stalkerSeasonNumber(season: StalkerSeason, seasons: readonly StalkerSeason[]): number {
  const text = toTrimmedString(season.season_number);
  if (/^\d+$/.test(text)) return Number(text);
  const keys = seasons.map(stalkerSeasonKey).sort((a, b) => collator.compare(a, b));
  return Math.max(keys.indexOf(stalkerSeasonKey(season)), 0) + 1;
}
