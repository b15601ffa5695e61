/*
 * Answers the requests of set-top boxes as a portal does, from the handshake to the lists.
 * `Portal.answer` finds the box, counts the request, lets habits that concern everything answer
 * first, and checks the session before it looks at the action. Profile, login, pings and main info
 * are answered here, the rest goes to `answerContent`. Sessions, recent requests, lock-outs and
 * confirmed messages are kept in memory per box, and `forget` ends or resets part of that.
 */
import type { Catalogue } from '../catalogue/catalogue.ts';
import { failWith } from '../failures.ts';
import { send, sendJson } from '../http.ts';
import type { Exchange } from '../http.ts';
import { LOGIN, boxOf } from './boxes.ts';
import type { Box } from './boxes.ts';
import { answerContent } from './content.ts';
import { changeEnd, wantSession } from './habits.ts';
import type { Habit, Habits } from './habits.ts';
import { Links } from './links.ts';
import { Sessions } from './sessions.ts';

const REQUESTS_A_SECOND = 5;
/**
 * Used both for the lock in `#count` and for the answer, so the two agree.
 */
const LOCK_OUT_SECONDS = 10;

const REFUSALS: Partial<Record<Habit, string>> = {
  'empty-refusal': '',
  'false-refusal': '{"js":false,"text":""}',
  'word-refusal': 'Invalid token',
  'page-refusal': '<!doctype html><title>Portal</title><h1>For set-top boxes</h1>',
};

const MESSAGES: Partial<Record<Habit, string>> = {
  greeting: 'Welcome to <b>Demo TV</b>!',
  blocked: 'Your subscription has ended.',
};

/**
 * The habit overrules the state of the box itself: 1 means blocked.
 */
const statusOf = ({ status, habits }: Box) => (habits.includes('blocked') ? 1 : status);

const answer = (exchange: Exchange, js: unknown) => sendJson(exchange, { js, text: 'generated in: 0.01s' });

function refuse(exchange: Exchange, habits: Habits = []): void {
  // With a web page for everybody no program would look for a portal here.
  const isNew = !/Bearer \S/.test(exchange.request.headers.authorization ?? '');
  const texts = habits.map((habit) => (isNew && habit === 'page-refusal' ? undefined : REFUSALS[habit]));
  // Compared with `undefined`, because the empty text of `empty-refusal` is an answer too. Without
  // a habit that has a text, the last one is sent.
  send(exchange, 'text/html', texts.find((text) => text !== undefined) ?? 'Authorization failed.');
}

const now = () => Math.floor(Date.now() / 1000);
const DAY = 86_400;
/**
 * Counted from the moment of the request, so an expired box ended 30 days ago whenever it asks.
 * Only the date is kept, as in 2031-06-01.
 */
const endOf = ({ isExpired }: Box) =>
  new Date((now() + (isExpired ? -30 : 365) * DAY) * 1000).toISOString().slice(0, 10);

/** The portal's side of its boxes. */
export class Portal {
  readonly #catalogue: Catalogue;
  readonly #boxes: readonly Box[];
  readonly #sessions = new Sessions();
  /**
   * Times in milliseconds of the requests within the last second.
   */
  readonly #times = new Map<Box, number[]>();
  readonly #lockedUntil = new Map<Box, number>();
  /** Boxes whose user has seen the message. */
  readonly #informed = new Set<Box>();
  readonly links = new Links();

  constructor(catalogue: Catalogue, boxes: readonly Box[]) {
    this.#catalogue = catalogue;
    this.#boxes = boxes;
  }

  get boxes(): readonly Box[] {
    return this.#boxes;
  }

  /** `sessions` end at once, as when another box logs in; `links` are no longer good; `requests` are counted anew. */
  forget(what: 'links' | 'requests' | 'sessions', box?: Box): void {
    // Without a box each branch concerns all of them. For `requests` the box objects are changed
    // in place, so whoever holds them sees the new counts.
    if (what === 'links') this.links.forget(box);
    else if (what === 'sessions') this.#sessions.forget(box);
    else
      for (const each of box ? [box] : this.#boxes) Object.assign(each, { requests: {}, mostInASecond: 0 });
  }

  /** Full portals give nothing to a box that hasn't shaken hands and, where they want it, logged in. */
  async answer(exchange: Exchange, isFull: boolean): Promise<void> {
    const { path, query } = exchange;
    const box = boxOf(this.#boxes, exchange);
    if (!box) return refuse(exchange);
    // Counted before anything is refused, so that the request that goes over the limit already
    // meets the lock in `#answersAll`.
    this.#count(exchange, box);
    if (await this.#answersAll(exchange, box)) return;
    const { habits } = box;
    // The socket is destroyed without an answer, so the box sees a broken connection and no
    // status.
    if (habits.includes('closed-paths') && !path.startsWith('/stalker_portal')) {
      exchange.request.socket.destroy();
      return;
    }
    const wantsSession = isFull || wantSession(habits);
    const showsGroups = habits.includes('open-genres') || habits.includes('empty-groups');
    const isOpen = showsGroups && query.get('action') === 'get_genres';
    // Must come before the check of the session, or no box could ever get one.
    if (query.get('action') === 'handshake') return this.#shakeHands(exchange, box);
    const session = this.#sessions.of(exchange);
    // A token that was given to another box doesn't count as a session here.
    const isKnown = session?.box === box && this.#hasCookie(exchange, box);
    if (wantsSession && !isKnown && !isOpen) {
      const isList = habits.includes('empty-groups') && query.get('action') === 'get_ordered_list';
      return isList ? answer(exchange, { total_items: 0, data: [] }) : refuse(exchange, habits);
    }
    switch (query.get('action')) {
      case 'get_profile':
        // Under `/portal.php` there may be no session at all; the box then counts as not logged
        // in.
        return answer(exchange, this.#profile(box, session?.isLoggedIn ?? false));
      case 'do_auth': {
        const isRight = query.get('login') === LOGIN.username && query.get('password') === LOGIN.password;
        // A wrong login also takes back an earlier right one.
        if (session) session.isLoggedIn = isRight;
        return answer(exchange, isRight && habits.includes('login-one') ? 1 : isRight);
      }
      case 'get_events':
        // The request for events is the ping, so its time is noted on the session.
        if (session) session.lastPing = Date.now();
        return answer(exchange, { data: this.#event(box) });
      case 'confirm_event':
        this.#informed.add(box);
        return answer(exchange, true);
      case 'get_main_info':
        // The end is spread in last, so that `phone-end` can replace the empty `phone`.
        return answer(exchange, {
          fname: 'demo',
          mac: box.mac,
          phone: '',
          tariff_plan: 'Basic',
          status: 1,
          ...changeEnd({ end_date: endOf(box) }, habits),
        });
    }
    // The actions above are answered before this, so a blocked box can still read in its profile
    // why it gets nothing. Status 2 waits for a login and locks only where a session is wanted.
    const isLocked = statusOf(box) === 1 || (wantsSession && box.status === 2 && !session?.isLoggedIn);
    if (isLocked) return refuse(exchange, habits);
    if (habits.includes('unknown-profile') || habits.includes('ended')) return answer(exchange, []);
    await answerContent(exchange, this.#catalogue, box, this.links);
  }

  /** True when a habit that concerns every request has given the answer. */
  async #answersAll(exchange: Exchange, box: Box): Promise<boolean> {
    const { habits } = box;
    if (habits.includes('protection')) return failWith('protection', exchange);
    // Here the result decides: if `failWith` gives false, the request goes on to the habits below.
    if (habits.includes('moved') && (await failWith('moved', exchange))) return true;
    if (habits.includes('few-requests') && (this.#lockedUntil.get(box) ?? 0) > Date.now()) {
      return failWith('429', exchange, { seconds: LOCK_OUT_SECONDS });
    }
    if (!habits.includes('unknown-box')) return false;
    answer(exchange, []);
    return true;
  }

  #count({ query }: Exchange, box: Box): void {
    const name = `${query.get('type')} ${query.get('action')}`;
    box.requests[name] = (box.requests[name] ?? 0) + 1;
    // Older times are dropped at each request, so the list stays as short as the last second was
    // quiet.
    const recent = [...(this.#times.get(box) ?? []).filter((time) => time > Date.now() - 1000), Date.now()];
    this.#times.set(box, recent);
    box.mostInASecond = Math.max(box.mostInASecond, recent.length);
    // The sixth request within a second sets the lock for 10 s. It is noted for any box, but read
    // only with `few-requests`.
    if (recent.length > REQUESTS_A_SECOND) this.#lockedUntil.set(box, Date.now() + LOCK_OUT_SECONDS * 1000);
  }

  #shakeHands(exchange: Exchange, box: Box): void {
    const offered = exchange.query.get('token');
    const { token, isNew } = this.#sessions.shakeHands(box, offered);
    if (box.habits.includes('session-cookie')) {
      // Set before `answer`, since headers can't be added once the answer has gone out.
      exchange.response.setHeader('Set-Cookie', `PHPSESSID=${token.slice(0, 8)}; Path=/`);
    }
    // `not_valid` is 1 only if the box offered a token and got a new one instead; a first
    // handshake without a token gives 0.
    answer(exchange, { token, random: token.slice(0, 8).toLowerCase(), not_valid: isNew && offered ? 1 : 0 });
  }

  #hasCookie({ request }: Exchange, { habits }: Box): boolean {
    return !habits.includes('session-cookie') || /PHPSESSID=\w+/.test(request.headers.cookie ?? '');
  }

  #profile(box: Box, isLoggedIn: boolean): object {
    const { habits } = box;
    // Status 2 turns into 0 with the login, and then the profile gets its id.
    const status = box.status === 2 && isLoggedIn ? 0 : statusOf(box);
    // The first habit with a message wins over the box's own message; with neither, the text is
    // empty and `block_msg` is empty too.
    const [message = box.message ?? ''] = habits.flatMap((habit) => MESSAGES[habit] ?? []);
    const isKnown = status === 0 && !habits.includes('unknown-profile');
    // `account_info` as `undefined` is left out of the JSON. Its `status` runs the other way
    // round: 0 for a blocked box, 1 otherwise.
    return {
      id: isKnown ? '42' : null,
      name: 'demo',
      mac: box.mac,
      status,
      msg: message,
      block_msg: message && `<p>${message}</p>`,
      watchdog_timeout: '60',
      timeslot: 5,
      account_info:
        habits.includes('unknown-profile') || habits.includes('main-info')
          ? undefined
          : {
              login: LOGIN.username,
              tariff_plan_name: 'Basic',
              status: status === 1 ? 0 : 1,
              ...changeEnd({ expire_date: endOf(box) }, habits),
            },
    };
  }

  #event(box: Box): object {
    const nothing = { msgs: 0, additional_services_on: '1' };
    if (box.habits.includes('cut-off')) return { ...nothing, msgs: 1, id: '8', event: 'cut_off' };
    // Confirming is remembered for the box and not for the session, so a new login doesn't bring
    // the message back.
    if (!box.habits.includes('messages') || this.#informed.has(box)) return nothing;
    const text = 'Maintenance tonight from <b>2 to 3</b>.';
    return { ...nothing, msgs: 1, id: '7', event: 'send_msg', need_confirm: '1', msg: text };
  }
}
