/*
 * Looks up stored titles by name, either for a list of names or for the copies of one film across
 * sources. Both ways normalize what is asked and compare it with `title_base`, so stored names
 * must come from the same rules. The search for copies then reads each candidate's JSON to compare
 * years.
 */
import type { TitleOperations } from '../../../common/bridge/library-operations.ts';
import type { TitleSourceRow } from '../../../common/playback-records.ts';
import type { TitleMatch, XtreamContentRow } from '../../../common/portals/xtream-records.ts';
import { normalizeTitle } from '../../../common/text/title-forms.ts';
import { haveCommonReading, titleReadings } from '../../../common/text/title-readings.ts';
import type { OperationsByThread } from '../operations.ts';

interface Copy {
  playlistId: string;
  playlistName: string;
  category: string | null;
  row: string;
}

export const titleOperations = {
  read: {
    dbMatchTitles: (database, titles) =>
      [...new Set(titles)].flatMap((queryTitle) => {
        const { exact, base, trailingYear } = normalizeTitle(queryTitle);
        if (exact === '') return [];
        // `IS` lets a missing year equal a missing year, where `=` would give NULL. `trailingYear`
        // answers the year that the query left out: `Dune` finds `Dune 2021` with 2021, but gets
        // null for a plain `Dune`.
        const found = database.all<Omit<TitleMatch, 'queryTitle'> & { others: string }>`
            SELECT playlists.id AS playlistId, playlists.name AS playlistName, type, xtream_id AS xtreamId,
              category_id AS categoryId, category AS providerCategoryId,
              (SELECT json_group_array(category) FROM more_categories WHERE content = content_rows.id) AS others,
              iif(title_base = ${base} AND title_year IS ${trailingYear}, NULL, title_year) AS trailingYear
            FROM content_rows JOIN playlists ON number = playlist
            WHERE title_base = ${exact} OR (title_base = ${base} AND title_year IS ${trailingYear})
            ORDER BY number, content_rows.id`;
        return found.map(({ others, ...match }) => ({
          ...match,
          moreCategoryIds: JSON.parse(others) as number[],
          queryTitle,
        }));
      }),

    dbFindTitleSources(database, { title, year, excludePlaylistId, keepContentId }) {
      const { exact, base } = normalizeTitle(title);
      const wanted = titleReadings(title, year);
      // Gathers candidates whatever their year. With a null `keepContentId` its comparison is
      // NULL, so nothing of the excluded source gets in. `category` in the WHERE is the column,
      // not the alias for the name, since SQLite looks for columns first.
      const copies = database.all<Copy>`
        SELECT playlists.id AS playlistId, playlists.name AS playlistName, row,
          (SELECT name FROM categories WHERE id = category_id) AS category
        FROM content_rows JOIN playlists ON number = playlist
        WHERE title_base IN (${base}, ${exact})
          AND type = 'movie' AND (playlists.id <> ${excludePlaylistId} OR xtream_id = ${keepContentId})
          AND (playlist, type, category) NOT IN withheld_categories AND content_rows.id NOT IN withheld_content
        ORDER BY number, content_rows.id`;
      const found = copies.flatMap(({ playlistId, playlistName, category, row }): TitleSourceRow[] => {
        const film = JSON.parse(row) as XtreamContentRow;
        // The year in the answer is that of the last reading in common with the wanted ones.
        // Without any, the candidate is dropped, as a `Dune` of 1984 is when 2021 is wanted.
        const reading = titleReadings(film.title, film.release_year).findLast((reading) =>
          haveCommonReading([reading], wanted),
        );
        if (!reading) return [];
        return [
          {
            playlistId,
            playlistName,
            xtreamId: film.xtream_id,
            title: film.title,
            matchConfidence: normalizeTitle(film.title).exact === exact ? 'exact' : 'fuzzy',
            year: reading.year,
            posterUrl: film.poster_url || undefined,
            categoryNames: category === null ? [] : [category],
          },
        ];
      });
      const isFuzzy = ({ matchConfidence }: TitleSourceRow): number => Number(matchConfidence === 'fuzzy');
      // The sort is stable, so exact and fuzzy copies each keep the order of the query.
      return found.sort((a, b) => isFuzzy(a) - isFuzzy(b));
    },
  },
} satisfies OperationsByThread<TitleOperations>;
