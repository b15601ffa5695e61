import type { Catalogue } from '../catalogue/catalogue.ts';
import { jsonList, send, sendJson, sendTexts } from '../http.ts';
import type { Exchange, Route } from '../http.ts';
import { PAGE, listPage } from './lists.ts';
import { EPISODES_AS_FILMS, SERIES_AS_FILMS, categoryRow, channelRow, programmeRows } from './rows.ts';
import { LOGIN, Sessions, boxOf } from './sessions.ts';
import type { Box } from './sessions.ts';

const DAY = 86_400;

const now = () => Math.floor(Date.now() / 1000);
const dateText = (seconds: number) => new Date(seconds * 1000).toISOString().slice(0, 10);
const answer = (exchange: Exchange, js: unknown) => sendJson(exchange, { js, text: 'generated in: 0.01s' });
const refuse = (exchange: Exchange) => send(exchange, 'text/html', 'Authorization failed.');

function answerLink(exchange: Exchange, catalogue: Catalogue): void {
  const { query, origin } = exchange;
  const cmd = query.get('cmd') ?? '';
  const link = (path: string) =>
    answer(exchange, { id: '1', cmd: `ffmpeg ${origin}${path}`, streamer_id: 0, load: 0, error: '' });
  if (query.get('type') === 'itv') {
    const [, id] = /\/ch\/(\d+)_/.exec(cmd) ?? [];
    if (catalogue.channels.get(Number(id)))
      return link(`/stream/${id}.${Number(id) % 2 === 0 ? 'm3u8' : 'ts'}?play_token=demo`);
  } else if (query.get('type') === 'radio') {
    return answer(exchange, { id: '1', cmd, error: '' });
  } else if (cmd) {
    return link('/movie/demo/demo/1.mp4?play_token=demo');
  }
  return answer(exchange, { cmd: '', error: 'nothing_to_play' });
}

/** The guide of all channels as one object, written channel by channel. */
function* wholeGuide({ channels }: Catalogue, hours: number): Iterable<string> {
  let before = '{"js":{"data":{';
  for (const channel of channels.items()) {
    if (!channel.guideId) continue;
    yield `${before}"${channel.id}":${JSON.stringify([...programmeRows(channel, now(), now() + hours * 3600)])}`;
    before = ',';
  }
  yield before === ',' ? '}}}' : `${before}}}}`;
}

function* allChannels({ channels }: Catalogue, origin: string): Iterable<string> {
  yield `{"js":{"total_items":${channels.size},"max_page_items":${PAGE},"data":`;
  yield* jsonList(channels.items(), channelRow(origin));
  yield '}}';
}

const expiryOf = ({ isExpired }: Box) => now() + (isExpired ? -30 : 365) * DAY;

function answerContent(exchange: Exchange, catalogue: Catalogue, box: Box): unknown {
  const { query, origin } = exchange;
  const type = query.get('type');
  switch (query.get('action')) {
    case 'get_genres':
      return answer(exchange, [{ id: '*', title: 'All' }, ...catalogue.channels.categories.map(categoryRow)]);
    case 'get_categories': {
      const { films, series, radio } = catalogue;
      const film = [...films.categories, SERIES_AS_FILMS, EPISODES_AS_FILMS];
      const categories = type === 'series' ? series.categories : type === 'radio' ? radio.categories : film;
      return answer(exchange, categories.map(categoryRow));
    }
    case 'get_ordered_list':
      return answer(exchange, listPage(catalogue, query, origin));
    case 'get_all_channels':
      return sendTexts(exchange, 'application/json', allChannels(catalogue, origin));
    case 'create_link':
      return answerLink(exchange, catalogue);
    case 'get_short_epg': {
      const channel = catalogue.channels.get(Number(query.get('ch_id')));
      const rows = channel?.guideId ? [...programmeRows(channel, now(), now() + DAY)] : [];
      return answer(exchange, rows.slice(0, Number(query.get('size')) || 4));
    }
    case 'get_epg_info':
      return sendTexts(exchange, 'application/json', wholeGuide(catalogue, Number(query.get('period')) || 3));
    case 'get_events':
      return answer(exchange, { data: { msgs: 0, additional_services_on: '1' } });
    case 'get_main_info':
      return answer(exchange, {
        fname: 'demo',
        mac: box.mac,
        phone: '',
        tariff_plan: 'Basic',
        end_date: dateText(expiryOf(box)),
        status: 1,
      });
    default:
      return answer(exchange, false);
  }
}

function answerProfile(exchange: Exchange, box: Box, isLoggedIn: boolean): void {
  const status = box.status === 2 && isLoggedIn ? 0 : box.status;
  answer(exchange, {
    id: status === 0 ? '42' : null,
    name: 'demo',
    mac: box.mac,
    status,
    msg: box.message ?? '',
    block_msg: box.message ? `<p>${box.message}</p>` : '',
    watchdog_timeout: '60',
    timeslot: 5,
    account_info: {
      login: LOGIN.username,
      expire_date: dateText(expiryOf(box)),
      tariff_plan_name: 'Basic',
      status: box.status === 1 ? 0 : 1,
    },
  });
}

/** `full` portals give nothing to a box that hasn't shaken hands and, where they want it, logged in. */
function answerPortal(
  exchange: Exchange,
  catalogue: Catalogue,
  sessions: Sessions,
  isFull: boolean,
): unknown {
  const { query } = exchange;
  const box = boxOf(exchange);
  if (!box) return refuse(exchange);
  if (query.get('action') === 'handshake') {
    const { token, isNew } = sessions.shakeHands(box, query.get('token'));
    return answer(exchange, {
      token,
      random: token.slice(0, 8).toLowerCase(),
      not_valid: isNew && query.get('token') ? 1 : 0,
    });
  }
  const session = sessions.of(exchange);
  if (isFull && session?.box !== box) return refuse(exchange);
  if (query.get('action') === 'get_profile')
    return answerProfile(exchange, box, session?.isLoggedIn ?? false);
  if (query.get('action') === 'do_auth') {
    const isRight = query.get('login') === LOGIN.username && query.get('password') === LOGIN.password;
    if (session) session.isLoggedIn = isRight;
    return answer(exchange, isRight);
  }
  const isLocked = box.status === 1 || (isFull && box.status === 2 && !session?.isLoggedIn);
  return isLocked ? refuse(exchange) : answerContent(exchange, catalogue, box);
}

export function stalkerRoutes(catalogue: Catalogue): Route[] {
  const sessions = new Sessions();
  return [
    [/^\/portal\.php$/, (exchange) => answerPortal(exchange, catalogue, sessions, false)],
    [
      /^(?:\/stalker_portal)?\/server\/load\.php$/,
      (exchange) => answerPortal(exchange, catalogue, sessions, true),
    ],
    [
      /^(?:\/stalker_portal)?\/c\/?$/,
      (exchange) =>
        send(exchange, 'text/html', '<!doctype html><title>Portal</title><h1>For set-top boxes</h1>'),
    ],
  ];
}
