// What other portals do differently. Each habit has a box of its own, and `/control` gives it to any other.

import type { Category } from '../catalogue/shelf.ts';
import { asInWebPage, withEntities } from '../markup.ts';

/** Of sessions: portals with these want one under every path. */
const SESSION_HABITS = {
  'empty-refusal': 'whoever has no session gets an empty answer',
  'false-refusal': 'whoever has no session gets {"js":false}',
  'word-refusal': 'whoever has no session gets "Invalid token"',
  'page-refusal': 'whose session has ended gets a web page',
  'open-genres': 'the genres are for everybody, all else wants a session',
  'empty-groups': 'the genres are for everybody, lists are empty without a session',
  'unknown-profile': 'knows no such box: a profile without an id, and empty lists',
  'short-tokens': 'a session ends after 30 s',
  'one-session': 'a new login ends the session before',
  'in-use': 'another box logs in 2 s after each login, and ends its session',
  'echoes-token': 'any token that a box offers comes back as good, and still is none',
  'wants-pings': 'a session ends after 70 s without a ping',
  'session-cookie': 'the cookie of the handshake must come back',
  'login-one': 'wants a login (demo, demo), and takes it with 1',
  'closed-paths': 'closes the connection at all paths but /stalker_portal/server/load.php',
  greeting: 'greets in msg and block_msg, though the box is welcome',
  messages: 'pings are answered with a message until it is confirmed',
  'cut-off': 'pings are answered with cut_off',
} as const;

/**
 * The session habits are spread in first, so this one object knows the name of each habit, while
 * `wantSession` still reads the smaller object alone. `as const` keeps the names literal, which
 * the type `Habit` needs.
 */
export const HABITS = {
  ...SESSION_HABITS,
  ended: 'the subscription has ended: all lists are empty',
  blocked: 'the box is blocked, and the profile says that the subscription has ended',
  'main-info': 'no account in the profile, only in get_main_info',
  'cut-list': 'the list of all channels ends after 25',
  'unknown-box': 'knows no such box: {"js":[]} to everything',
  moved: 'everything redirects to another host name',
  'few-requests': 'more than 5 requests in a second: 429 for 10 s',
  'late-lists': 'the list of all channels and the whole guide begin to come after 20 s',
  protection: 'a protection page stands before everything',
  'short-links': 'links must be opened within 10 s, those of channels are good once',
  'one-stream': 'one stream at a time; another one is refused until 5 s after its end',
  'link-limit': 'one stream at a time; links are refused with limit until 5 s after its end',
  'refused-links': 'refuses links: limit, link_fault, access_denied, nothing_to_play',
  'false-error': '"error": false or 0 beside a good link',
  'other-schemes': 'channels come by rtmp, rtsp and udp',
  'local-links': 'links name localhost, or leave out the number of the channel',
  'box-streams': 'streams come from another host, for boxes only',
  'many-servers': 'streams come from two hosts in turn',
  'script-films': 'films have addresses such as movie.php?stream=1.mp4',
  'phone-end': 'the end of the subscription stands in phone, and has passed',
  'date-end': 'the subscription ends on 01.06.2031',
  'no-end': 'the subscription ends on 0000-00-00 00:00:00',
  'repeated-pages': 'total_items is 0, and after the last page it comes again',
  'text-totals': 'total_items is a text, and after the last page comes false',
  'moving-rows': 'each page begins with the last row of the one before',
  'no-all-genre': 'the genre * and the list of all channels give nothing',
  'locked-rows': 'some genres are censored, some channels locked or outside of the subscription',
  'no-guide': 'no guide: [], false, or one row "No data"',
  'local-guide': 'times of the guide only as text, in the time zone of the box',
  'text-series': 'the episodes of a series in one entry come as "1,2,3" or as an object',
  'many-files': 'films have two files, those of odd films in an object',
  'bare-logos': 'logos are file names below misc/logos/320/',
  'untidy-rows': 'texts as in web pages, 0000, N/A and 0 for nothing, flags as 1, "1" or "true"',
  'high-count': 'pages count a channel more than there is',
  'by-category': 'films and series only by category',
  'no-radio': 'radio is answered with false',
  'takes-over': 'one stream at a time; a new one ends the old one',
  'cookie-streams': 'streams want the cookie of the box',
} as const;

/**
 * Derived from the keys, so a new entry above is at once a valid habit for the compiler and for
 * `isHabit`.
 */
export type Habit = keyof typeof HABITS;
export type Habits = readonly Habit[];
/**
 * `Object.hasOwn` instead of `in`, so inherited names such as "toString" are not taken for habits.
 */
export const isHabit = (value: unknown): value is Habit =>
  typeof value === 'string' && Object.hasOwn(HABITS, value);

/**
 * One session habit among many is enough. Moving an entry between the two objects above therefore
 * changes which boxes need a session on `/portal.php`.
 */
export const wantSession = (habits: Habits) => habits.some((habit) => Object.hasOwn(SESSION_HABITS, habit));

type Row = Record<string, unknown>;

/**
 * `parseInt` stops at the first character that is no digit, so the id "12:3" of a season gives 12,
 * where `Number` would give NaN.
 */
const numberOf = ({ id }: Row) => parseInt(String(id));

/**
 * The id decides, so a channel keeps its state from one request to the next. Ids 3, 10 and 17 are
 * outside of the subscription and lose their command; 4, 9 and 14 are locked and censored. Id 24
 * meets both conditions, and the first one wins.
 */
function changeSubscription(row: Row): Row {
  const id = numberOf(row);
  if (id % 7 === 3) return { ...row, open: 0, cmd: '' };
  return { ...row, open: 1, lock: id % 5 === 4 ? 1 : 0, censored: id % 5 === 4 ? '1' : '0' };
}

/**
 * Works on a copy and takes its variants from the id, so the same row is untidy in the same way
 * each time.
 */
function untidy(row: Row): Row {
  const id = numberOf(row);
  const changed: Row = { ...row, name: withEntities(row['name'], id % 2 === 0) };
  // Flags that are 0 or missing stay as they are; set ones take a form by id % 3: id 6 gives 1, id
  // 7 gives "1", id 8 gives "true".
  for (const flag of ['is_series', 'is_season', 'is_episode'])
    if (Number(row[flag])) changed[flag] = [1, '1', 'true'][id % 3];
  // Rows without a description, such as channels and seasons, stop here, or they would gain a year
  // and a director that they never had.
  if (!('description' in row)) return changed;
  const nothing = { year: '0000', rating_imdb: id % 2 ? 'N/A' : '0.0', time: '0', director: 'N/A' };
  // `nothing` is spread after the row, so that it replaces the real values. The original title
  // becomes the changed name.
  return { ...changed, ...nothing, o_name: changed['name'], description: asInWebPage(row['description']) };
}

/** An entry of an ordered list as a portal with these habits sends it. */
export function changeRow(given: unknown, habits: Habits): unknown {
  if (habits.length === 0) return given;
  let row = given as Row;
  // Of the rows made in rows.ts only those of channels have this key, so it tells them from films,
  // series and radio.
  const isChannel = 'xmltv_id' in row;
  if (habits.includes('locked-rows') && isChannel) row = changeSubscription(row);
  // An empty logo stays empty, and rows without one don't get one.
  if (habits.includes('bare-logos') && row['logo']) row = { ...row, logo: `${numberOf(row)}.png` };
  if (habits.includes('untidy-rows')) row = untidy(row);
  const { series } = row;
  // Films carry an empty `series`, which must stay an empty array. Three episodes become "1,2,3"
  // under an odd id, and {"0":1,"1":2,"2":3} under an even one.
  if (habits.includes('text-series') && Array.isArray(series) && series.length > 0) {
    row = { ...row, series: numberOf(row) % 2 ? series.join(',') : { ...series } };
  }
  return row;
}

interface Page {
  total_items: number | string;
  cur_page: number;
  max_page_items: number;
  data: unknown;
}

/** `rows` gives those from one place to another. */
export function changePage(
  page: Page,
  rows: (from: number, to: number) => unknown[],
  habits: Habits,
): unknown {
  // These are new names for the two fields, not types. Of the habits below the first that applies
  // gives the answer, so they don't add up.
  const { cur_page: number, max_page_items: length } = page;
  const total = Number(page.total_items);
  // With 28 rows in pages of 14 the answer says 29, so whoever divides expects a third page, and
  // finds it empty.
  if (habits.includes('high-count')) return { ...page, total_items: total + 1 };
  // At least one page, or an empty list would have `repeated-pages` ask for rows from -14 on.
  const pages = Math.max(1, Math.ceil(total / length));
  if (habits.includes('text-totals')) return number > pages ? false : { ...page, total_items: String(total) };
  // Pages past the end are taken back to the last one: of 30 rows, page 5 shows rows 28 to 30
  // again, though `cur_page` still says 5.
  if (habits.includes('repeated-pages')) {
    const shown = Math.min(number, pages);
    return { ...page, total_items: 0, data: rows((shown - 1) * length, shown * length) };
  }
  // The kind of list isn't known here, so the command gives it away. Episodes from `partsOfSeries`
  // have such commands too. A match also proves that there is a first row to read the id of.
  const isFile = habits.includes('many-files') && JSON.stringify(page.data).includes('/media/file_');
  if (isFile && numberOf((page.data as Row[])[0]) % 2) return { ...page, data: { ...(page.data as Row[]) } };
  // Page 2 reads from 13 to 28 and so has 15 rows. The first page has none before it and stays as
  // it is.
  if (habits.includes('moving-rows') && number > 1) {
    return { ...page, data: rows((number - 1) * length - 1, number * length) };
  }
  return page;
}

/**
 * Categories 4, 8, 12 and so on are censored; the row is copied, not changed.
 */
export const changeCategory = ({ id }: Category, row: Row, habits: Habits): Row =>
  habits.includes('locked-rows') && id % 4 === 0 ? { ...row, censored: 1 } : row;

/**
 * The Swedish locale writes 2030-01-31 13:05:00, the same form as the UTC texts of `timeText`, so
 * only the hour tells them apart.
 */
const berlin = new Intl.DateTimeFormat('sv', {
  timeZone: 'Europe/Berlin',
  dateStyle: 'short',
  timeStyle: 'medium',
});

/** The guide of one channel. */
export function changeGuide(rows: Row[], channel: number, habits: Habits): unknown {
  // The number of the channel picks the kind of nothing: 3 gives [], 4 gives false, 5 gives the
  // single row.
  if (habits.includes('no-guide'))
    return [[], false, [{ name: 'No data', time: '', time_to: '' }]][channel % 3];
  if (!habits.includes('local-guide')) return rows;
  // Both timestamps are taken out of the row, so that the text is all that is left. One comes as a
  // number and the other as text, hence `Number`; the formatter wants milliseconds.
  return rows.map(({ start_timestamp: start, stop_timestamp: stop, ...row }) => ({
    ...row,
    time: berlin.format(Number(start) * 1000),
    time_to: berlin.format(Number(stop) * 1000),
  }));
}

/** When the subscription ends, under the names that portals have for it. */
export function changeEnd(end: Row, habits: Habits): Row {
  // The caller's own key is kept: `end_date` from the main info, `expire_date` from the profile.
  // `phone-end` leaves that key out, and its `phone` replaces the empty one in the main info.
  const [name] = Object.keys(end);
  if (habits.includes('phone-end')) return { phone: 'December 31, 2024, 12:00 am' };
  if (habits.includes('date-end')) return { [name]: '01.06.2031' };
  if (habits.includes('no-end')) return { [name]: '0000-00-00 00:00:00' };
  return end;
}
