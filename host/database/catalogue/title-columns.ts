import { TITLE_FORMS_VERSION } from '../../../common/text/title-forms.ts';
import { titleReadings } from '../../../common/text/title-readings.ts';
import type { TitleReading } from '../../../common/text/title-readings.ts';
import type { HostDatabaseOperations } from '../host-operations.ts';
import { writeHostValue } from '../library/kept-values.ts';
import { ROWS_IN_A_STEP } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';

/** What `title_base` and `title_year` of a film or series hold. */
export function datedReading(title: string): TitleReading | undefined {
  return titleReadings(title).at(-1);
}

interface StoredTitle {
  id: number;
  title: string;
  name: string | null;
  year: number | null;
}

export const titleColumnOperations = {
  write: {
    *renewTitleColumns(database) {
      const version = database.first<{ value: string }>`
        SELECT value FROM host_values WHERE key = 'titleFormsVersion'`?.value;
      if (version === `${TITLE_FORMS_VERSION}`) return;
      for (let last = 0; ;) {
        const titles = database.all<StoredTitle>`
          SELECT id, '{' || members || '}' ->> 'title' AS title, title_base AS name, title_year AS year
          FROM content WHERE id > ${last} AND type <> 'live' ORDER BY id LIMIT ${ROWS_IN_A_STEP}`;
        if (titles.length === 0) break;
        last = titles[titles.length - 1].id;
        database.transaction(() => {
          for (const { id, title, name, year } of titles) {
            const reading = datedReading(title);
            if (reading?.name === name && reading.year === year) continue;
            database.run`
              UPDATE content SET title_base = ${reading?.name}, title_year = ${reading?.year} WHERE id = ${id}`;
          }
        });
        yield;
      }
      writeHostValue(database, 'titleFormsVersion', TITLE_FORMS_VERSION);
    },
  },
} satisfies OperationsByThread<HostDatabaseOperations>;
