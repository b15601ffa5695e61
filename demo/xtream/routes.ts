/*
 * Answers the Xtream addresses: `player_api.php` for data, and the paths for live streams, films,
 * series and the archive. A data request passes through login, `Admission` and the account's
 * status before `answerAction` picks the rows, which `rows.ts` builds and `habits.ts` then
 * distorts. Streams take a similar way through `play`, which calls the sender only for an account
 * that is active and admitted. The routes share one `Admission`, so its counts and tokens hold
 * across them.
 */
import { findAccount } from '../accounts.ts';
import type { Account } from '../accounts.ts';
import type { Catalogue } from '../catalogue/catalogue.ts';
import { programmesOf } from '../catalogue/programmes.ts';
import type { Category } from '../catalogue/shelf.ts';
import { send, sendJson, sendJsonList, sendNotFound, sendTexts } from '../http.ts';
import type { Exchange, Route } from '../http.ts';
import { sendArchive, sendChannel, sendFilm } from '../streams/routes.ts';
import { Admission } from './admission.ts';
import {
  changeAccount,
  changeCategories,
  changeDetails,
  changeListings,
  changeTitles,
  isRadio,
} from './habits.ts';
import type { Habits, Row } from './habits.ts';
import {
  accountAnswer,
  categoryRow,
  channelRow,
  filmDetails,
  filmRow,
  listing,
  now,
  seriesDetails,
  seriesRow,
} from './rows.ts';

/**
 * In seconds, like the result of `now`.
 */
const DAY = 86_400;

/** A list as an object, with gaps where rows were filtered out. */
function* numberedRows(rows: Iterable<unknown>): Iterable<string> {
  // Holds the opening brace until the first row is out and a comma from then on, so it also tells
  // at the end whether there was any row: without one the whole answer is `{}`.
  let before = '{';
  let number = 0;
  for (const row of rows) {
    yield `${before}"${number}":${JSON.stringify(row)}`;
    before = ',';
    // Skips a number after each one that leaves 1 when divided by 5, so the keys run 0, 1, 3, 4,
    // 5, 6, 8.
    number += number % 5 === 1 ? 2 : 1;
  }
  yield before === '{' ? '{}' : '}';
}

/** The rows as a server with these habits sends them. */
const sendRows = (exchange: Exchange, rows: Iterable<unknown>, habits: Habits) =>
  habits.includes('object-lists')
    ? sendTexts(exchange, 'application/json', numberedRows(rows))
    : sendJsonList(exchange, rows, (row) => row);

/**
 * Makes a row only when the next one is asked for, so a long list needn't be built in memory
 * first.
 */
function* mapped<T>(items: Iterable<T>, row: (item: T) => Row): Iterable<Row> {
  for (const item of items) yield row(item);
}

/**
 * Rows of the guide between two times in seconds. An unknown channel, or one without a `guideId`,
 * gives an empty list and no error.
 */
function listings(catalogue: Catalogue, id: number, from: number, to: number, limit = Infinity) {
  const channel = catalogue.channels.get(id);
  const rows = [];
  if (channel?.guideId) {
    for (const programme of programmesOf(channel, from, to)) {
      // Tested before the row is added, so a limit of 4 stops at the fifth programme and asks for
      // no more.
      if (rows.length >= limit) break;
      rows.push(listing(channel, programme));
    }
  }
  return rows;
}

/** Answers one action; an unknown one gives the account, as no action does. */
function answerAction(
  exchange: Exchange,
  catalogue: Catalogue,
  account: Account,
  guideDays: number,
): unknown {
  const { query, origin } = exchange;
  const { channels, films, series } = catalogue;
  // A missing or empty parameter means all categories. The text '0' is not empty, so it asks for
  // category 0.
  const category = query.get('category_id') ? Number(query.get('category_id')) : undefined;
  // A missing parameter gives 0 and one that is no number gives NaN; the lookups below then take
  // their branch for something not found.
  const id = (name: string) => Number(query.get(name));
  const { habits } = account;
  const sendCategories = (categories: readonly Category[]) =>
    sendRows(exchange, changeCategories(categories.map(categoryRow), habits), habits);
  const sendTitles = (rows: Iterable<Row>) => sendRows(exchange, changeTitles(rows, habits), habits);
  const action = query.get('action') ?? '';
  // With `no-series` the three series actions all begin with `get_series` and so end in the
  // default branch. `action` keeps its value, so an account that also has `silent-actions` gets
  // the empty answer there.
  switch (habits.includes('no-series') && action.startsWith('get_series') ? '' : action) {
    case 'get_live_categories':
      return sendCategories(channels.categories);
    case 'get_vod_categories':
      return sendCategories(films.categories);
    case 'get_series_categories':
      return sendCategories(series.categories);
    case 'get_live_streams':
      return sendTitles(mapped(channels.items(category), channelRow(origin)));
    case 'get_vod_streams':
      return sendTitles(mapped(films.items(category), filmRow(origin)));
    case 'get_series':
      return sendTitles(mapped(series.items(category), seriesRow(origin)));
    case 'get_vod_info': {
      // An unknown film gets a record with an empty `info` and no `movie_data`.
      const film = films.get(id('vod_id'));
      return sendJson(exchange, changeDetails(film ? filmDetails(film, origin) : { info: [] }, habits));
    }
    case 'get_series_info': {
      const found = series.get(id('series_id'));
      return sendJson(exchange, changeDetails(found ? seriesDetails(found, origin) : [], habits));
    }
    case 'get_short_epg': {
      // No limit, 0 and anything that isn't a number all mean 4.
      const limit = id('limit') || 4;
      // The whole day reaches 12 hours back and 12 ahead and passes no limit; otherwise the rows
      // start from now and the limit cuts them off.
      const rows = habits.includes('day-guide')
        ? listings(catalogue, id('stream_id'), now() - DAY / 2, now() + DAY / 2)
        : listings(catalogue, id('stream_id'), now(), now() + 9 * DAY, limit);
      return sendJson(exchange, {
        epg_listings: habits.includes('short-guide') ? [] : changeListings(rows, habits),
      });
    }
    case 'get_simple_data_table':
    case 'get_simple_date_table': {
      // The long guide goes back as many days as the channel's archive, so programmes that can be
      // replayed are in it; without an archive it starts now.
      const past = catalogue.channels.get(id('stream_id'))?.archiveDays ?? 0;
      const rows = listings(catalogue, id('stream_id'), now() - past * DAY, now() + guideDays * DAY);
      return sendJson(exchange, { epg_listings: changeListings(rows, habits) });
    }
    default:
      // Only a named action can be met with silence; a request without one still gets the account,
      // which clients need for logging in.
      if (action && habits.includes('silent-actions')) return send(exchange, 'text/html', '');
      return sendJson(exchange, changeAccount(accountAnswer(account, origin), habits));
  }
}

export function xtreamRoutes(catalogue: Catalogue, accounts: readonly Account[], guideDays: number): Route[] {
  const refuse = (exchange: Exchange) => send(exchange, 'text/html', '', 403);
  // Made once for each call of `xtreamRoutes`, outside the handlers; one made per request would
  // forget its counts and tokens at once.
  const admission = new Admission();
  /** Plays something for an account that may see it; else that is said. */
  const play = (
    exchange: Exchange,
    [username, password]: (string | null)[],
    kind: 'live' | 'film' | 'archive',
    start: (account: Account) => unknown,
  ) => {
    const account = findAccount(accounts, username, password);
    // An unknown login and an account that isn't active get the same empty 403, and neither
    // reaches `admission`, so they add nothing to its state.
    if (account?.status !== 'Active') return refuse(exchange);
    if (admission.answersStream(exchange, account, kind === 'live')) return undefined;
    return start(account);
  };
  const playsOnlyTs = ({ habits }: Account) => habits.includes('no-hls') || habits.includes('no-formats');
  const noArchive = (exchange: Exchange) => send(exchange, 'text/html', '<h1>Not available</h1>');
  return [
    [
      /^\/player_api\.php$/,
      async (exchange) => {
        const { query, origin } = exchange;
        const account = findAccount(accounts, query.get('username'), query.get('password'));
        // Looked up by name alone, to tell a wrong password for a known account from an unknown
        // name. Only the former can be refused by status; otherwise the answer is `auth: 0`.
        const named = accounts.find(({ username }) => username === query.get('username'));
        if (!account && admission.refusesLogin(exchange, named)) return undefined;
        // Comes before the test of the status, so an expired or banned account shows its habits
        // too.
        if (account && (await admission.answersData(exchange, account))) return undefined;
        if (!account) return sendJson(exchange, { user_info: { auth: 0 } });
        // Whatever the action, an account that isn't active gets its plain record, without the
        // changes of `changeAccount`.
        if (account.status !== 'Active') return sendJson(exchange, accountAnswer(account, origin));
        return answerAction(exchange, catalogue, account, guideDays);
      },
    ],
    [
      /^\/live\/([^/]+)\/([^/]+)\/(\d+)(?:\.(ts|m3u8))?$/,
      (exchange, username, password, id, format) =>
        play(exchange, [username, password], 'live', (account) => {
          const channel = catalogue.channels.get(Number(id));
          if (!channel) return refuse(exchange);
          // The order matters here: an account that plays only ts gets 404 for m3u8 even if it
          // also has `expired-clip` or `radio`.
          if (format === 'm3u8' && playsOnlyTs(account)) return sendNotFound(exchange);
          // The path may end without a format, which then counts as ts. The last argument is a
          // length in seconds, as the archive routes below show by multiplying their minutes by
          // 60.
          if (account.habits.includes('expired-clip')) return sendArchive(exchange, format || 'ts', 10);
          if (account.habits.includes('radio') && isRadio(channel.id)) {
            return exchange.response.writeHead(302, { Location: '/radio/1.mp3' }).end();
          }
          return sendChannel(exchange, channel.id, format || 'ts');
        }),
    ],
    [
      /^\/(?:movie|series)\/([^/]+)\/([^/]+)\/\d+\.(\w+)$/,
      (exchange, username, password, container) =>
        play(exchange, [username, password], 'film', () => sendFilm(exchange, container)),
    ],
    [
      /^\/timeshift\/([^/]+)\/([^/]+)\/(\d+)\/[\d:-]+\/\d+\.(ts|m3u8)$/,
      (exchange, username, password, minutes, format) =>
        play(exchange, [username, password], 'archive', ({ habits }) =>
          sendArchive(
            exchange,
            format,
            habits.includes('archive-clip') && format === 'ts' ? 10 : Number(minutes) * 60,
          ),
        ),
    ],
    [
      /^\/streaming\/timeshift\.php$/,
      (exchange) => {
        // The same archive by query instead of path. With `archive-clip` it never plays, whatever
        // the extension, while the path above still sends a clip of 10 s for ts.
        const { query } = exchange;
        return play(exchange, [query.get('username'), query.get('password')], 'archive', ({ habits }) =>
          habits.includes('archive-clip')
            ? noArchive(exchange)
            : sendArchive(exchange, query.get('extension') ?? 'ts', Number(query.get('duration')) * 60),
        );
      },
    ],
  ];
}
