import { toTrimmedString } from '~common/text/loose-values';
import { correctSeasonNumber } from '~common/text/seasons';
import type { StalkerRow } from './stalker-catalog-items';
import type { StalkerEpisode, StalkerSeason, StalkerSeriesGroup } from './stalker-records';
import { stalkerSeasonKey, stalkerSeasonNumber } from './stalker-seasons';

/** Stored positions and downloads know episodes by this number: it must never come out otherwise. */
export function stalkerStringHash(text: string): number {
  let hash = 0;
  for (let place = 0; place < text.length; place += 1) {
    hash = (Math.imul(hash, 31) + text.charCodeAt(place)) | 0;
  }
  return Math.abs(hash);
}

/** Episodes of seasons that have lists of their own, by season key. */
export function mapStalkerSeasonEpisodes(
  seasons: readonly (StalkerSeason & { rows?: readonly StalkerRow[] })[],
  { parentSeriesId, fallbackPoster }: { parentSeriesId: string; fallbackPoster: string },
): Record<string, StalkerEpisode[]> {
  return Object.fromEntries(
    seasons.map((season) => {
      const key = stalkerSeasonKey(season);
      const providerKey = season.providerSeasonKey ?? key;
      const seasonNumber = stalkerSeasonNumber(season, seasons);
      const episodes = (season.rows ?? []).map((row): StalkerEpisode => {
        const number = numberOf(row['series_number']) || numberOf(row['episode_num']);
        const originalId = toTrimmedString(row['id']);
        const duration = toTrimmedString(row['duration']);
        return {
          id: String(
            stalkerStringHash(JSON.stringify(['vod', parentSeriesId, originalId, providerKey, number])),
          ),
          episode_num: number,
          title: toTrimmedString(row['name']) || `Episode ${number}`,
          container_extension: 'mpg',
          season: seasonNumber,
          custom_sid: 'vod-series',
          added: '',
          direct_source: '',
          info: {
            movie_image: toTrimmedString(row['cover']) || fallbackPoster,
            plot: toTrimmedString(row['description']),
            duration: duration && `${duration} min`,
          },
          legacyTrackingId: stalkerStringHash(`vod_${providerKey}_${number}`),
          originalId,
          ...(season.providerSeasonNumber !== undefined && {
            providerSeasonNumber: season.providerSeasonNumber,
          }),
        };
      });
      return [key, episodes];
    }),
  );
}

/** Episodes that are known by their numbers alone, by season. */
export function mapEmbeddedSeriesEpisodes(
  groups: readonly StalkerSeriesGroup[],
  poster: string,
  seriesTitle: string | undefined,
): Record<string, StalkerEpisode[]> {
  return Object.fromEntries(
    groups.map(({ cmd, series }, place) => {
      const season = correctSeasonNumber({
        rawTitle: seriesTitle,
        providerSeasonNumber: place + 1,
        providerSeasonCount: groups.length,
      });
      const episodes = series.map((number): StalkerEpisode => ({
        id: String(stalkerStringHash(`${cmd ?? ''}_ep_${number}`)),
        episode_num: number,
        title: `Episode ${number}`,
        container_extension: '',
        season,
        custom_sid: 'regular-series',
        added: '',
        direct_source: '',
        info: { movie_image: poster },
        originalCmd: cmd,
      }));
      return [String(season), episodes];
    }),
  );
}

/** One group for each season, or for the episodes that the item itself names. */
export function buildStalkerSeriesGroups(
  item: { id?: unknown; cmd?: string; series?: unknown; info?: { name?: unknown } } | null,
  seasons: readonly StalkerSeason[],
): StalkerSeriesGroup[] {
  if (item && Array.isArray(item.series) && item.series.length > 0) {
    const name = toTrimmedString(item.info?.name) || 'Episodes';
    return [{ id: toTrimmedString(item.id), name, cmd: item.cmd, series: episodeNumbers(item.series) }];
  }
  return seasons.map(({ id, name, cmd, series }) => ({
    id: toTrimmedString(id),
    name: toTrimmedString(name),
    cmd,
    series: episodeNumbers(series),
  }));
}

function episodeNumbers(series: unknown): number[] {
  return Array.isArray(series) ? series.map(numberOf).filter((number) => number > 0) : [];
}

function numberOf(value: unknown): number {
  const number = Number(toTrimmedString(value));
  return Number.isFinite(number) ? number : 0;
}
