import { findAccount } from '../accounts.ts';
import type { Account } from '../accounts.ts';
import type { Catalogue } from '../catalogue/catalogue.ts';
import { programmesOf } from '../catalogue/programmes.ts';
import { send, sendJson, sendJsonList } from '../http.ts';
import type { Exchange, Route } from '../http.ts';
import { sendArchive, sendChannel, sendFilm } from '../streams/routes.ts';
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

const DAY = 86_400;

function listings(catalogue: Catalogue, id: number, from: number, to: number, limit = Infinity) {
  const channel = catalogue.channels.get(id);
  const rows = [];
  if (channel?.guideId) {
    for (const programme of programmesOf(channel, from, to)) {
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
  const category = query.get('category_id') ? Number(query.get('category_id')) : undefined;
  const id = (name: string) => Number(query.get(name));
  switch (query.get('action')) {
    case 'get_live_categories':
      return sendJson(exchange, channels.categories.map(categoryRow));
    case 'get_vod_categories':
      return sendJson(exchange, films.categories.map(categoryRow));
    case 'get_series_categories':
      return sendJson(exchange, series.categories.map(categoryRow));
    case 'get_live_streams':
      return sendJsonList(exchange, channels.items(category), channelRow(origin));
    case 'get_vod_streams':
      return sendJsonList(exchange, films.items(category), filmRow(origin));
    case 'get_series':
      return sendJsonList(exchange, series.items(category), seriesRow(origin));
    case 'get_vod_info': {
      const film = films.get(id('vod_id'));
      return sendJson(exchange, film ? filmDetails(film, origin) : { info: [] });
    }
    case 'get_series_info': {
      const found = series.get(id('series_id'));
      return sendJson(exchange, found ? seriesDetails(found, origin) : []);
    }
    case 'get_short_epg': {
      const limit = id('limit') || 4;
      return sendJson(exchange, {
        epg_listings: listings(catalogue, id('stream_id'), now(), now() + 9 * DAY, limit),
      });
    }
    case 'get_simple_data_table':
    case 'get_simple_date_table': {
      const past = catalogue.channels.get(id('stream_id'))?.archiveDays ?? 0;
      const rows = listings(catalogue, id('stream_id'), now() - past * DAY, now() + guideDays * DAY);
      return sendJson(exchange, { epg_listings: rows });
    }
    default:
      return sendJson(exchange, accountAnswer(account, origin));
  }
}

export function xtreamRoutes(catalogue: Catalogue, accounts: readonly Account[], guideDays: number): Route[] {
  const refuse = (exchange: Exchange) => send(exchange, 'text/html', '', 403);
  const may = (username: string | null, password: string | null) =>
    findAccount(accounts, username, password)?.status === 'Active';
  return [
    [
      /^\/player_api\.php$/,
      (exchange) => {
        const { query, origin } = exchange;
        const account = findAccount(accounts, query.get('username'), query.get('password'));
        if (!account) return sendJson(exchange, { user_info: { auth: 0 } });
        if (account.status !== 'Active') return sendJson(exchange, accountAnswer(account, origin));
        return answerAction(exchange, catalogue, account, guideDays);
      },
    ],
    [
      /^\/live\/([^/]+)\/([^/]+)\/(\d+)(?:\.(ts|m3u8))?$/,
      (exchange, username, password, id, format) =>
        may(username, password) && catalogue.channels.get(Number(id))
          ? sendChannel(exchange, Number(id), format || 'ts')
          : refuse(exchange),
    ],
    [
      /^\/(?:movie|series)\/([^/]+)\/([^/]+)\/\d+\.(\w+)$/,
      (exchange, username, password, container) =>
        may(username, password) ? sendFilm(exchange, container) : refuse(exchange),
    ],
    [
      /^\/timeshift\/([^/]+)\/([^/]+)\/(\d+)\/[\d:-]+\/\d+\.(ts|m3u8)$/,
      (exchange, username, password, minutes, format) =>
        may(username, password) ? sendArchive(exchange, format, Number(minutes) * 60) : refuse(exchange),
    ],
    [
      /^\/streaming\/timeshift\.php$/,
      (exchange) => {
        const { query } = exchange;
        if (!may(query.get('username'), query.get('password'))) return refuse(exchange);
        return sendArchive(exchange, query.get('extension') ?? 'ts', Number(query.get('duration')) * 60);
      },
    ],
  ];
}
