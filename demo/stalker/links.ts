/*
 * Turns the command of a list entry into an address that a player can open, and serves that
 * address afterwards. `answer` finds the film or channel and `#send` wraps the result or a
 * refusal. Boxes with a habit from `OWN_LINKS` get a random name, which is kept in `#links`
 * together with the box; other boxes get a plain address. When a named link is opened, the route
 * finds its box by that name, asks `#seats` first and `#open` second, and then sends the stream.
 */
import type { Catalogue } from '../catalogue/catalogue.ts';
import { otherHost, send, sendJson, sendNotFound } from '../http.ts';
import type { Exchange, Route } from '../http.ts';
import { sendChannel, sendFilm } from '../streams/routes.ts';
import { Seats } from '../streams/seats.ts';
import type { Box } from './boxes.ts';
import type { Habits } from './habits.ts';

const LINK_MS = 10_000;

interface Link {
  readonly box: Box;
  readonly isLive: boolean;
  /**
   * In milliseconds, as `Date.now()` gives them; `Infinity` while a short link is being read.
   */
  until: number;
}

const REFUSALS = ['limit', 'link_fault', 'access_denied', 'nothing_to_play'];
/** Boxes with these habits get links that tell who opens them. */
const OWN_LINKS: Habits = [
  'short-links',
  'cookie-streams',
  'many-servers',
  'takes-over',
  'box-streams',
  'one-stream',
  'link-limit',
];
const SCHEMES = [
  'ffmpeg rtmp://demo.invalid/live/',
  'ffrt rtsp://demo.invalid/live/',
  'ffmpeg udp://@239.0.0.1:',
];

/** Addresses of streams that a portal makes for a box. */
export class Links {
  readonly #links = new Map<string, Link>();
  readonly #seats = new Seats<Box>();

  /** No link that was given out is good any more, whether it was opened or not; without a box of all. */
  forget(box?: Box): void {
    // A Map may lose entries while it is being walked through. Streams that already run are not
    // ended by this.
    for (const [name, link] of this.#links) if (!box || link.box === box) this.#links.delete(name);
  }

  answer(exchange: Exchange, { channels }: Catalogue, box: Box): void {
    const { query } = exchange;
    const cmd = query.get('cmd') ?? '';
    if (query.get('type') === 'radio') {
      // The command of a radio row is already a full address, so it goes back as it came.
      this.#send(exchange, box, cmd);
    } else if (query.get('type') !== 'itv') {
      // An empty command stays empty and ends as `nothing_to_play`. Films have no channel number,
      // so the length of the command picks the variant in `#send`.
      this.#send(exchange, box, cmd && this.#film(exchange, box), cmd.length);
    } else {
      // "/ch/12_" gives 12. Without a match the id is NaN, no channel is found, and `#send` falls
      // back to its empty command.
      const id = Number(/\/ch\/(\d+)_/.exec(cmd)?.[1]);
      this.#send(exchange, box, channels.get(id) && this.#channel(exchange, box, id), id);
    }
  }

  #send(exchange: Exchange, box: Box, cmd = '', number = 0): void {
    const { habits } = box;
    // Channel 6 gets entry 6 % 4 = 2, `access_denied`. The limit below goes before this choice.
    let refusal = habits.includes('refused-links') ? REFUSALS[number % REFUSALS.length] : '';
    if (habits.includes('link-limit') && this.#seats.isTaken(box)) refusal = 'limit';
    // Stands beside a good link only: even numbers get false, odd ones 0. A refusal has its own
    // text in the other branch.
    const error = habits.includes('false-error') ? [false, 0][number % 2] : refusal;
    const js =
      cmd && !refusal
        ? { id: '1', cmd, streamer_id: 0, load: 0, error }
        : { cmd: '', error: refusal || 'nothing_to_play' };
    sendJson(exchange, { js, text: 'generated in: 0.01s' });
  }

  #channel({ origin }: Exchange, box: Box, id: number): string {
    // Even channels come as a playlist, odd ones as one long stream, so both kinds can be tried on
    // one box.
    const file = `${id}.${id % 2 === 0 ? 'm3u8' : 'ts'}`;
    if (box.habits.includes('other-schemes')) return `${SCHEMES[id % SCHEMES.length]}${id}`;
    if (box.habits.includes('local-links')) {
      // Channel 7 gets the localhost address, channel 8 one with `stream=` left empty, which is
      // answered with not found until a number is put in.
      return id % 2
        ? `ffmpeg http://localhost/ch/${id}_`
        : `ffmpeg ${origin}/play/live.php?mac=${box.mac}&stream=&extension=ts`;
    }
    return `ffmpeg ${this.#own(origin, box, file) ?? `${origin}/stream/${file}?play_token=demo`}`;
  }

  #film({ origin }: Exchange, box: Box): string {
    if (box.habits.includes('script-films'))
      return `ffmpeg ${origin}/play/movie.php?mac=${box.mac}&stream=1.mp4&type=movie`;
    return `ffmpeg ${this.#own(origin, box, 'film.mp4') ?? `${origin}/movie/demo/demo/1.mp4?play_token=demo`}`;
  }

  /** A link that looks at who opens it, and when. */
  #own(origin: string, box: Box, file: string): string | undefined {
    // `undefined` tells the callers to use the plain address.
    if (!OWN_LINKS.some((habit) => box.habits.includes(habit))) return undefined;
    // The route takes only `\w` in the name, so the dashes have to go.
    const name = crypto.randomUUID().replaceAll('-', '');
    this.#links.set(name, { box, isLive: file !== 'film.mp4', until: Date.now() + LINK_MS });
    const address = `${origin}/play/${name}/${file}`;
    // The new link is already counted: the first stays on this host, the second goes to the other.
    // Links of other boxes count too.
    const isElsewhere = box.habits.includes('many-servers') && this.#links.size % 2 === 0;
    return isElsewhere || box.habits.includes('box-streams') ? otherHost(address).href : address;
  }

  /** The list of a channel is read again and again, and a film piece by piece: that keeps their links. */
  #open({ request, response }: Exchange, name: string, format: string): boolean {
    const link = this.#links.get(name);
    if (!link || link.until < Date.now()) return false;
    if (link.box.habits.includes('box-streams') && !/MAG\d/.test(request.headers['user-agent'] ?? ''))
      return false;
    if (link.box.habits.includes('cookie-streams') && !request.headers.cookie?.includes(link.box.mac))
      return false;
    if (!link.box.habits.includes('short-links')) return true;
    // A `ts` stream is a single long answer, so its link is gone once opened. A playlist is
    // fetched repeatedly and keeps its entry.
    if (link.isLive && format !== 'm3u8') this.#links.delete(name);
    // A film may take longer than 10 s to send, so the time stands still until the answer closes
    // and then starts anew.
    link.until = Infinity;
    response.on('close', () => (link.until = Date.now() + LINK_MS));
    return true;
  }

  routes(): Route[] {
    return [
      [
        /^\/play\/(\w+)\/(\w+)\.(ts|m3u8|mp4)$/,
        (exchange, name, id, format) => {
          const box = this.#links.get(name)?.box;
          // Asked before `#open`, which may use the link up: a box refused for its seat can still
          // open the same link later.
          if (box && this.#seats.refuse(exchange, box)) return undefined;
          if (!this.#open(exchange, name, format)) return send(exchange, 'text/html', '', 403);
          return id === 'film' ? sendFilm(exchange, format) : sendChannel(exchange, Number(id), format);
        },
      ],
      [/^\/ch\/(\d+)_$/, (exchange, id) => sendChannel(exchange, Number(id), 'ts')],
      [
        /^\/play\/live\.php$/,
        (exchange) => {
          // A missing or empty number gives 0 and other text NaN; both end as not found.
          const id = Number(exchange.query.get('stream'));
          return id ? sendChannel(exchange, id, 'ts') : sendNotFound(exchange);
        },
      ],
      [/^\/play\/movie\.php$/, (exchange) => sendFilm(exchange, 'mp4')],
    ];
  }
}
