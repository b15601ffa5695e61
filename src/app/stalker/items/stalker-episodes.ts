/*
 * Makes the episode lists of a series, keyed by season, from the two forms in which portals give
 * them. Seasons with rows of their own go straight through `mapStalkerSeasonEpisodes`. Where only
 * episode numbers are known, `buildStalkerSeriesGroups` first makes groups, which
 * `mapEmbeddedSeriesEpisodes` turns into episodes. Both ways derive ids by hashing a text, so the
 * parts of that text and their order have to stay as they are.
 */
import { firstTold, readEpisodeNumbers, readNumber } from '~common/portals/fields';
import { toTrimmedString } from '~common/text/loose-values';
import { correctSeasonNumber } from '~common/text/seasons';
import type { StalkerRow } from './stalker-catalog-items';
import type { StalkerEpisode, StalkerSeason, StalkerSeriesGroup } from './stalker-records';
import { stalkerSeasonKey, stalkerSeasonNumber } from './stalker-seasons';

/** Stored positions and downloads know episodes by this number: it must never come out otherwise. */
function stalkerStringHash(text: string): number {
  let hash = 0;
  for (let place = 0; place < text.length; place += 1) {
    // `Math.imul` and `| 0` keep the value within 32 bits, where plain multiplication would lose
    // digits on long texts. For "ab" it is 97, then 97 * 31 + 98 = 3105.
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
      // The hashes below use the portal's own key where there is one, while the result is filed
      // under `key`.
      const providerKey = season.providerSeasonKey ?? key;
      const seasonNumber = stalkerSeasonNumber(season, seasons);
      const episodes = (season.rows ?? []).map((row): StalkerEpisode => {
        // `||` and not `??`, so that a 0 in the first field also gives way to the second. With
        // neither, the number is 0.
        const number = readNumber(row['series_number']) || readNumber(row['episode_num']) || 0;
        const originalId = toTrimmedString(row['id']);
        // Bare digits are taken as minutes: "45" becomes "45 min", while "00:45:00" stays as it
        // is.
        const duration = firstTold(row['duration']);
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
            duration: /^\d+$/.test(duration) ? `${duration} min` : duration,
          },
          legacyTrackingId: stalkerStringHash(`vod_${providerKey}_${number}`),
          originalId,
          ...(season.providerSeasonNumber !== undefined && {
            providerSeasonNumber: season.providerSeasonNumber,
          }),
        };
      });
      // A season without rows still gets its key, with an empty list.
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
    groups.map(({ cmd, series, season: number = 1 }) => {
      // A group without a season counts as season 1; that is the case for episodes that the item
      // itself names. The title and the number of groups help to correct what the portal says.
      const season = correctSeasonNumber({
        rawTitle: seriesTitle,
        providerSeasonNumber: number,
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
  // Episodes named by the item go first: if there are some, `seasons` isn't looked at.
  const own = readEpisodeNumbers(item?.series);
  if (item && own.length > 0) {
    const name = toTrimmedString(item.info?.name) || 'Episodes';
    return [{ id: toTrimmedString(item.id), name, cmd: item.cmd, series: own }];
  }
  // Holds one number for each season in the same order, so `place` fits both lists.
  const numbers = seasonNumbersOf(seasons);
  return seasons.map(({ id, name, cmd, series }, place) => ({
    id: toTrimmedString(id),
    name: toTrimmedString(name),
    season: numbers[place],
    cmd,
    series: readEpisodeNumbers(series),
  }));
}

/** Their names tell them, since portals may begin with specials or with the second season. Else their places do. */
function seasonNumbersOf(seasons: readonly StalkerSeason[]): number[] {
  // Takes the first run of one to three digits that isn't part of a longer one: "Season 2 (2019)"
  // gives "2", and "2019" alone gives nothing.
  const named = seasons.map(({ name }) => /(?<!\d)\d{1,3}(?!\d)/.exec(toTrimmedString(name))?.[0]);
  // One name without a number, or two with the same, and all seasons are counted by place. "Season
  // 2" and "Season 3" give 2 and 3; "Season 1" and "Season 01" are equal as numbers, so they give
  // 1 and 2.
  const areTelling = !named.includes(undefined) && new Set(named.map(Number)).size === seasons.length;
  return seasons.map((_season, place) => (areTelling ? Number(named[place]) : place + 1));
}
