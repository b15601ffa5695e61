import type { Database } from '../database/database.ts';
import type { HostGuideOperations } from '../database/host-operations.ts';
import { writeHostValue } from '../database/library/kept-values.ts';
import type { OperationsByThread } from '../database/operations.ts';

export const guideSourceOperations = {
  read: {
    guideImportTimes(database, urls) {
      const guides = database.all<{ url: string; importedAt: number }>`
        SELECT url, imported_at AS importedAt FROM epg_guides WHERE url IN (SELECT value FROM json_each(${urls}))`;
      return Object.fromEntries(guides.map(({ url, importedAt }) => [url, importedAt]));
    },

    listsWithGuide(database, guide) {
      const lists = database.all<{ url: string | null }>`
        SELECT record ->> 'url' AS url FROM playlists
        WHERE header IS NOT NULL AND ${guide} IN (SELECT trim(value) FROM json_each(record, '$.epgUrls'))`;
      return lists.flatMap(({ url }) => url ?? []);
    },
  },

  write: {
    storeGuideSources: (database, urls) =>
      database.transaction(() => {
        database.run`DELETE FROM epg_sources`;
        database.run`INSERT INTO epg_sources (url, position) SELECT value, key FROM json_each(${urls})`;
        writeHostValue(database, 'guideSourcesStoredAt', Date.now());
        return sourcesInOrder(database);
      }),
  },
} satisfies OperationsByThread<HostGuideOperations>;

/** Those for all playlists, then those that M3U lists bring along. */
function sourcesInOrder(database: Database): string[] {
  const sources = database.all<{ url: string }>`
    SELECT url FROM (
      SELECT url, 0 AS list, position FROM epg_sources
      UNION ALL
      SELECT trim(value), number, key FROM playlists, json_each(record, '$.epgUrls') WHERE header IS NOT NULL
    ) GROUP BY url ORDER BY min(list), position`;
  return sources.map(({ url }) => url);
}

/**
 * The guides that a lookup goes through, as their data numbers in order. Without `sourceUrls` these are the
 * listed sources, then what was imported since the list was stored: the guides of a list that is only tried.
 */
export function guidesInUse(database: Database, sourceUrls?: string[]): number[] {
  const sources = sourceUrls ?? sourcesInOrder(database);
  const guides = database.all<{ number: number }>`
    SELECT data_number AS number FROM epg_guides
    LEFT JOIN (SELECT trim(value) AS url, min(key) AS place FROM json_each(${sources}) GROUP BY 1) USING (url)
    WHERE place IS NOT NULL OR ${sourceUrls === undefined} AND imported_at >=
      coalesce((SELECT value FROM host_values WHERE key = 'guideSourcesStoredAt'), 0)
    ORDER BY place IS NULL, place`;
  return guides.map(({ number }) => number);
}

/**
 * The guide in use that was read from this source; all of them for an empty one. Where it has gone, those of the same host
 * stand in, since addresses change with their tokens.
 */
export function guidesOfSource(database: Database, source: string): number[] {
  const numbers = guidesInUse(database);
  if (source === '') return numbers;
  const guides = database.all<{ number: number; url: string }>`
    SELECT data_number AS number, url FROM epg_guides
    WHERE data_number IN (SELECT value FROM json_each(${numbers}))`;
  const same = guides.filter(({ url }) => url === source);
  const host = hostOf(source);
  const found = same.length > 0 || !host ? same : guides.filter(({ url }) => hostOf(url) === host);
  return found.map(({ number }) => number);
}

/** Empty for a file. */
function hostOf(source: string): string {
  return URL.canParse(source) ? new URL(source).host : '';
}
