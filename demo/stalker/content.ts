/*
 * Answers the content requests of a Stalker box that has been let in: categories, lists, links and
 * guide. `answerContent` picks the answer by `action` and `type`, and the box's habits bend it on
 * the way, by delaying, refusing, shortening or changing rows. Short answers are built whole and
 * wrapped in `js`, whereas the two long lists are generators that hand out their JSON piece by
 * piece.
 */
import type { Catalogue } from '../catalogue/catalogue.ts';
import { failWith } from '../failures.ts';
import { jsonList, sendJson, sendTexts } from '../http.ts';
import type { Exchange } from '../http.ts';
import type { Box } from './boxes.ts';
import { changeCategory, changeGuide, changeRow } from './habits.ts';
import type { Habits } from './habits.ts';
import type { Links } from './links.ts';
import { PAGE, listPage } from './lists.ts';
import { EPISODES_AS_FILMS, SERIES_AS_FILMS, categoryRow, channelRow, programmeRows } from './rows.ts';

const DAY = 86_400;
const LATE_SECONDS = 20;
const SHORT_LIST = 25;

const now = () => Math.floor(Date.now() / 1000);
const answer = (exchange: Exchange, js: unknown) => sendJson(exchange, { js, text: 'generated in: 0.01s' });

/** The guide of all channels as one object, written channel by channel. */
function* wholeGuide({ channels }: Catalogue, hours: number): Iterable<string> {
  // Holds the opening of the JSON until the first channel is written, and a comma from then on, so
  // that it also tells at the end whether there was one. With none, the result is
  // {"js":{"data":{}}}.
  let before = '{"js":{"data":{';
  for (const channel of channels.items()) {
    if (!channel.guideId) continue;
    yield `${before}"${channel.id}":${JSON.stringify([...programmeRows(channel, now(), now() + hours * 3600)])}`;
    before = ',';
  }
  yield before === ',' ? '}}}' : `${before}}}}`;
}

function* allChannels({ channels }: Catalogue, origin: string, habits: Habits): Iterable<string> {
  const row = channelRow(origin);
  yield `{"js":{"total_items":${channels.size},"max_page_items":${PAGE},"data":`;
  // A list cut to 25 rows still announces the full count above, such as 300.
  const last = habits.includes('cut-list') ? SHORT_LIST : undefined;
  yield* jsonList(channels.items(undefined, 0, last), (channel) => changeRow(row(channel), habits));
  yield '}}';
}

function categoriesOf({ channels, films, series, radio }: Catalogue, type: string | null) {
  if (type === 'itv') return channels.categories;
  if (type === 'series') return series.categories;
  // Any type but the three named, a missing one too, counts as films.
  return type === 'radio' ? radio.categories : [...films.categories, SERIES_AS_FILMS, EPISODES_AS_FILMS];
}

/** What a box gets that is let in. */
export async function answerContent(
  exchange: Exchange,
  catalogue: Catalogue,
  box: Box,
  links: Links,
): Promise<unknown> {
  const { query, origin } = exchange;
  const { habits } = box;
  const type = query.get('type');
  const action = query.get('action');
  const isLong = action === 'get_all_channels' || action === 'get_epg_info';
  if (isLong && habits.includes('late-lists')) {
    // A truthy result means that there is nothing left to send; otherwise the list still follows.
    if (await failWith('late', exchange, { seconds: LATE_SECONDS })) return undefined;
  }
  if (type === 'radio' && habits.includes('no-radio')) return answer(exchange, false);
  switch (action) {
    case 'get_genres':
    case 'get_categories': {
      const rows = categoriesOf(catalogue, type).map((category) =>
        changeCategory(category, categoryRow(category), habits),
      );
      return answer(exchange, action === 'get_genres' ? [{ id: '*', title: 'All' }, ...rows] : rows);
    }
    case 'get_ordered_list':
      return answer(exchange, listPage(catalogue, query, origin, habits));
    case 'get_all_channels':
      if (habits.includes('no-all-genre')) return answer(exchange, false);
      return sendTexts(exchange, 'application/json', allChannels(catalogue, origin, habits));
    case 'create_link':
      return links.answer(exchange, catalogue, box);
    case 'get_short_epg': {
      const id = parseInt(query.get('ch_id') ?? '');
      const channel = catalogue.channels.get(id);
      const rows = channel?.guideId ? [...programmeRows(channel, now(), now() + DAY)] : [];
      // A missing, zero or unreadable `size` gives four programmes at most.
      return answer(exchange, changeGuide(rows.slice(0, Number(query.get('size')) || 4), id, habits));
    }
    case 'get_epg_info':
      if (habits.includes('no-guide')) return answer(exchange, false);
      // `period` counts hours, 3 if absent or zero: the guide then covers programmes up to 10800
      // seconds from now.
      return sendTexts(exchange, 'application/json', wholeGuide(catalogue, Number(query.get('period')) || 3));
    default:
      return answer(exchange, false);
  }
}
