// What other servers do differently. Each habit has an account of its name, and `/control` gives it to any other.

import { asInWebPage, withEntities } from '../markup.ts';

/**
 * The keys make up the `Habit` type and are what `isHabit` accepts; the code that acts on a habit
 * compares with these same strings. The texts are shown to users by `moreToTry`, in the order
 * given here.
 */
export const HABITS = {
  'one-stream': 'one stream at a time; another one is refused until 5 s after its end',
  'mute-refusals': 'the same, with refusals that are empty, have the status 200 and may not be read by pages',
  'strict-count': 'the same, and the same stream once more is refused too, with 403',
  'takes-over': 'one stream at a time; a new one ends the old one',
  'object-lists': 'lists come as objects with gaps between their numbers',
  'late-films': 'the films begin to come after 40 s',
  'silent-actions': 'an unknown action is answered with nothing',
  'login-by-status': 'a wrong password gets 401, from the fifth on 403 for a minute',
  protection: 'a protection page stands before everything',
  cookie: 'a redirect to the same address sets a cookie that must come back',
  'stream-tokens': 'streams redirect to another host; a live one is good once, for 10 s',
  'no-hls': 'says m3u8, but plays only ts',
  'no-formats': 'names no formats, and plays only ts',
  'archive-clip':
    'of the archive only /timeshift/….m3u8 plays; .ts gives a clip, all others a web page with 200',
  'few-requests': 'more than 5 requests in a second get 429',
  bans: 'more than 10 requests in a second get 403 for two minutes',
  'error-answer': 'lists are answered with {"error": …} and 200',
  adverts: 'the old name now shows a web page with adverts',
  'plain-guide': 'guide texts are no Base64',
  entities: '&amp; and &#039; in names and guide texts, paragraphs in plots',
  'many-categories': 'titles stand in two categories, every other without a category_id',
  'no-container': 'films and episodes name no kind of file',
  'wrong-zone': 'the named time zone is not that of its clock',
  notice: 'a notice before the JSON and a comment after it',
  unended: 'the connection breaks after the last byte',
  'false-gzip': 'says gzip, and sends plain JSON',
  'bare-gzip': 'sends gzip without saying so',
  'double-gzip': 'packs twice, and says so once',
  'user-agent': 'lets in only the user agent TivoxDemo/1.0',
  'format-text': 'allowed formats as one text',
  'odd-times': 'guide rows with an empty stop, texts or milliseconds as time stamps',
  'date-text': 'the end of the account as a text',
  'empty-end': 'an endless account with an empty end',
  'zero-end': 'the same with the end 0',
  'past-end': 'an end in the past, though the status is Active',
  'own-status': 'the status is called Trial',
  'expired-clip': 'every channel plays the same clip',
  moved: 'everything redirects to another host name',
  'short-guide': 'no short guide; the long one ignores limits and repeats its rows',
  'day-guide': 'the short guide is that of the whole day, whatever is asked',
  'hourly-guide': 'the whole guide once an hour, cut in the middle',
  'odd-categories': 'categories that no list names, without titles or without a name',
  'digit-names': 'the film 1917 and the category 2024 are numbers',
  'odd-ids': 'ids that are 0, negative or there twice, and null among the rows',
  'untidy-details': 'N/A, 0 and 0000 for nothing, and 150 actors',
  'flat-episodes': 'all episodes of a series in one list',
  'no-series': 'no series: their lists are answered with the account',
  'no-groups': 'the lists of categories fail',
  'zero-category': 'the first category has the id 0',
  'late-account': 'what the server says of the account begins to come after 12 s',
  busy: 'everything is answered with "Too many connections", and 200',
  radio: 'radio stations among the channels, and a private address as its own',
} as const;

export type Habit = keyof typeof HABITS;
/**
 * `Object.hasOwn` keeps out names that every object inherits, such as `toString`, which `in` would
 * let through.
 */
export const isHabit = (value: unknown): value is Habit =>
  typeof value === 'string' && Object.hasOwn(HABITS, value);
export type Habits = readonly Habit[];

export type Row = Record<string, unknown>;

/**
 * Writes into the row it is given, so the caller must pass a copy. Where an account has both
 * habits, `odd-categories` runs last and overwrites what `many-categories` set.
 */
function changeCategory(row: Row, id: number, habits: Habits): void {
  // Read before either habit changes the field. A row in category 3 gets the `category_ids` 3 and
  // 4, and with an even id its `category_id` becomes null.
  const own = Number(row['category_id']);
  if (habits.includes('many-categories')) {
    row['category_ids'] = [own, own + 1];
    if (id % 2 === 0) row['category_id'] = null;
  }
  if (habits.includes('odd-categories') && id % 4 === 0) {
    // Ids that are multiples of 4 take the four values in turn: 4 gives the empty text, 8 gives
    // '0', 12 gives '99999' and 16 gives null.
    row['category_id'] = [null, '', '0', '99999'][(id / 4) % 4];
    row['category_ids'] = [];
  }
}

/** A channel, film or series as a server with these habits lists it. */
export function changeTitle(given: Row, habits: Habits): Row {
  // Without habits the row itself comes back, otherwise a shallow copy, so the given row is never
  // written to.
  if (habits.length === 0) return given;
  const row = { ...given };
  const id = Number(row['num']);
  // Names change for every third id, and the second argument is true for multiples of 6.
  if (habits.includes('entities') && id % 3 === 0) row['name'] = withEntities(row['name'], id % 2 === 0);
  // Has to come before `changeCategory`, which then works from category 0: with `many-categories`
  // as well, the row ends up with the `category_ids` 0 and 1.
  if (habits.includes('zero-category') && Number(row['category_id']) === 1)
    Object.assign(row, { category_id: '0', category_ids: [0] });
  // A number instead of a text, for the ids 1, 11, 21 and so on. It comes after the entities, so
  // for 21, which both habits touch, the number wins.
  if (habits.includes('digit-names') && id % 10 === 1) row['name'] = 1917;
  // The test with `in` spares rows that have no such field, which would otherwise gain one with
  // null.
  if (habits.includes('no-container') && 'container_extension' in row) changeContainer(row, id);
  if (habits.includes('radio') && row['stream_type'] === 'live' && isRadio(id))
    row['stream_type'] = 'radio_streams';
  changeCategory(row, id, habits);
  return row;
}

/**
 * True for 15, 35, 55 and so on. The list of channels and the route that plays them both ask here,
 * so a channel listed as radio also plays as radio.
 */
export const isRadio = (id: number) => id % 20 === 15;

/**
 * Even ids get null, odd ones lose the key altogether, so a client meets both ways of leaving it
 * out.
 */
function changeContainer(row: Row, id: number): void {
  if (id % 2 === 0) row['container_extension'] = null;
  else delete row['container_extension'];
}

/** All rows of a list, with those that don't belong there. */
export function* changeTitles(rows: Iterable<Row>, habits: Habits): Iterable<Row | null> {
  // Starts as false without the habit, so the extra rows are skipped altogether; an empty list
  // gets none either.
  let isFirst = habits.includes('odd-ids');
  for (const row of rows) {
    if (isFirst) {
      const id = 'series_id' in row ? 'series_id' : 'stream_id';
      // The extra rows go out as they are, without `changeTitle`. The last is the first row
      // itself, which the loop then yields once more, and that makes its id appear twice.
      yield* [null, { ...row, [id]: 0 }, { ...row, [id]: -7 }, row];
    }
    isFirst = false;
    yield changeTitle(row, habits);
  }
}

export function changeCategories(rows: Row[], habits: Habits): (Row | null)[] {
  // A row gets one change at most, since the first habit that matches returns: with `digit-names`
  // the first category keeps its id and its name is not given entities.
  const changed: (Row | null)[] = rows.map((row, index) => {
    if (habits.includes('digit-names') && index === 0) return { ...row, category_name: 2024 };
    if (habits.includes('zero-category') && Number(row['category_id']) === 1)
      return { ...row, category_id: '0' };
    return habits.includes('entities') ? { ...row, category_name: withEntities(row['category_name']) } : row;
  });
  // The additions follow the mapping, so no other habit alters them: null goes to the front, 998
  // and 999 to the end.
  if (habits.includes('odd-ids')) changed.unshift(null);
  if (habits.includes('odd-categories')) {
    changed.push(
      { category_id: '998', category_name: null },
      { category_id: '999', category_name: 'Without titles' },
    );
  }
  return changed;
}

/** What a film or series says about itself. */
export function changeDetails<Details>(details: Details, habits: Habits): Details {
  // The trip through JSON makes a deep copy, so the caller's object stays as it was, and calls the
  // function for each key at any depth, inner values before the ones that hold them. The first
  // habit that matches a key decides its value.
  const changed = JSON.parse(JSON.stringify(details), (name, value: unknown) => {
    if (habits.includes('no-container') && name === 'container_extension') return null;
    if (habits.includes('entities') && (name === 'name' || name === 'title'))
      return withEntities(value, true);
    if (habits.includes('entities') && (name === 'plot' || name === 'description')) return asInWebPage(value);
    if (habits.includes('untidy-details') && Object.hasOwn(NOTHING, name)) return NOTHING[name];
    // Works for both shapes that `episodes` can have, a list of lists or an object of lists by
    // season: seasons with 10 and 8 episodes give one list of 18.
    if (habits.includes('flat-episodes') && name === 'episodes') return Object.values(value as Row).flat();
    return value;
  }) as Details;
  return changed;
}

/**
 * Must stand above `NOTHING`, which reads it while the module loads. `NOTHING` itself may stand
 * below `changeDetails`, as it is read there only when that function is called.
 */
const manyActors = Array.from({ length: 150 }, (_, at) => `Actor Number ${at + 1}`).join(', ');
/** How servers write that they know nothing. */
const NOTHING: Row = {
  ...{ releasedate: '0000-00-00', releaseDate: '0000', rating: 'N/A', rating_imdb: '0.0', genre: 'N/A' },
  ...{
    duration: '0',
    duration_secs: 0,
    episode_run_time: '0',
    director: 'N/A',
    country: 'n/a',
    o_name: 'null',
  },
  ...{ actors: manyActors, cast: manyActors, youtube_trailer: '0' },
};

const fromBase64 = (text: unknown) => Buffer.from(String(text), 'base64').toString();
const toBase64 = (text: string) => Buffer.from(text).toString('base64');

export function changeListings(rows: Row[], habits: Habits): Row[] {
  // Works on copies. The two texts arrive as Base64 and are decoded first, because entities have
  // to be put into the readable text; they are packed again unless the guide is to be plain.
  const changed = rows.map((given, index) => {
    const row = { ...given };
    for (const field of ['title', 'description']) {
      let text = fromBase64(row[field]);
      if (habits.includes('entities')) text = withEntities(text);
      row[field] = habits.includes('plain-guide') ? text : toBase64(text);
    }
    if (habits.includes('odd-times')) {
      row['stop'] = '';
      // A row without this field gives NaN, which fails the tests below, so the field isn't added
      // to rows that lack it.
      const start = Number(row['start_timestamp']);
      if (start && index % 3 === 1) row['start_timestamp'] = row['start'];
      // Of three rows in a row the first keeps its seconds, the second gets the text of `start`,
      // and the third gets milliseconds: 1704067200 becomes 1704067200000.
      if (start && index % 3 === 2) row['start_timestamp'] = start * 1000;
    }
    return row;
  });
  // Each row is followed by itself, so two rows a and b come out as a, a, b, b.
  return habits.includes('short-guide') ? changed.flatMap((row) => [row, row]) : changed;
}

interface AccountAnswer {
  user_info: Row;
  server_info: Row;
}

/**
 * Lays the fields of each habit over copies of both records. A habit without an entry gives
 * undefined, which `Object.assign` skips; where two set the same field, the later one in the
 * account's list wins.
 */
export function changeAccount({ user_info, server_info }: AccountAnswer, habits: Habits): AccountAnswer {
  const user: Partial<Record<Habit, Row>> = {
    'one-stream': { max_connections: '1' },
    'mute-refusals': { max_connections: '1' },
    'strict-count': { max_connections: '1' },
    'takes-over': { max_connections: '1' },
    'no-formats': { allowed_output_formats: [] },
    'format-text': { allowed_output_formats: 'm3u8,ts' },
    'date-text': { exp_date: '2031-06-01 00:00:00' },
    'empty-end': { exp_date: '' },
    'zero-end': { exp_date: '0' },
    'past-end': { exp_date: '1704067200' },
    'expired-clip': { exp_date: '1704067200' },
    'own-status': { status: 'Trial' },
  };
  const server: Partial<Record<Habit, Row>> = {
    'wrong-zone': { timezone: 'America/New_York' },
    radio: { url: '10.0.0.5', port: '25461' },
  };
  return {
    user_info: Object.assign({ ...user_info }, ...habits.map((habit) => user[habit])) as Row,
    server_info: Object.assign({ ...server_info }, ...habits.map((habit) => server[habit])) as Row,
  };
}
