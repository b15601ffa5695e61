/*
 * Checks the order, the choice of date and the limit of newestTitles against a fixed time, so that
 * the result does not depend on the day of the run.
 */
import { describe, expect, it } from 'vitest';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { newestTitles } from './newest-titles';

const now = Date.parse('2026-06-01');
const seconds = now / 1000;
const title = (name: string, dates: object): XtreamContentRow =>
  ({ type: 'movie', title: name, added: '', ...dates }) as XtreamContentRow;

describe('newestTitles', () => {
  it('sorts by the date that counts, in seconds or milliseconds', () => {
    // Counted back from now, the dates kept are 100, 200, 300 and 400 seconds old. The series
    // ignores its newer added date, and "0" gives way to the last change. The future date and the
    // date text are dropped.
    const titles = [
      title('second', { added: String(seconds - 200) }),
      title('first', { added: now - 100_000 }),
      title('series', { type: 'series', added: seconds, last_modified: String(seconds - 300) }),
      title('by its change', { added: '0', last_modified: seconds - 400 }),
      title('of the day after tomorrow', { added: seconds + 2 * 86_400 }),
      title('without a date', { added: '2026-05-01' }),
    ];
    const names = newestTitles(titles, now).map(({ title }) => title.title);
    expect(names).toEqual(['first', 'second', 'series', 'by its change']);
  });

  it('keeps 30', () => {
    const many = Array.from({ length: 45 }, (_, at) => title(`${at}`, { added: seconds - at }));
    expect(newestTitles(many, now)).toHaveLength(30);
  });
});
