/*
 * Decides by an account's habits whether its request is refused, spoiled or let through.
 * `answersData` and `answersStream` run their checks in a fixed order and return true as soon as
 * one has sent an answer; on false the caller must answer. The counts, bans, seats and tokens
 * behind these checks are kept in memory by the `Admission` object, so routes that should count
 * together must share one.
 */
import type { Account } from '../accounts.ts';
import { failWith } from '../failures.ts';
import type { Failure } from '../failures.ts';
import { otherHost, send, sendJson } from '../http.ts';
import type { Exchange } from '../http.ts';
import { Seats } from '../streams/seats.ts';
import type { Habit } from './habits.ts';

const TOKEN_MS = 10_000;
const BAN_MS = 60_000;
const REQUESTS_A_SECOND = 5;
/**
 * The count includes the request at hand and is compared with `>`, so the eleventh within a second
 * brings the ban.
 */
const REQUESTS_BEFORE_BAN = 10;
const LONG_BAN_MS = 120_000;

/** Habits that spoil the answer to every request for data. */
const ANSWERS: Partial<Record<Habit, Failure>> = {
  protection: 'protection',
  adverts: 'html',
  cookie: 'cookie',
  moved: 'moved',
  notice: 'notice',
  unended: 'unended',
  'false-gzip': 'false-gzip',
  'bare-gzip': 'bare-gzip',
  'double-gzip': 'double-gzip',
  busy: 'busy',
};

const lacksUserAgent = ({ habits }: Account, { request }: Exchange) =>
  habits.includes('user-agent') && request.headers['user-agent'] !== 'TivoxDemo/1.0';

/** Who gets an answer: what servers count of each account. */
export class Admission {
  readonly #requests = new Map<Account, number[]>();
  readonly #bans = new Map<Account, number>();
  readonly #wrongLogins = new Map<Account, number[]>();
  readonly #seats = new Seats<Account>();
  readonly #tokens = new Map<string, { until: number; isLive: boolean }>();

  /** A wrong password for an account that refuses by status; false for all others. */
  refusesLogin(exchange: Exchange, account: Account | undefined): boolean {
    // An unknown user name arrives as undefined and gives false too, which leaves the answer to
    // the caller.
    if (!account?.habits.includes('login-by-status')) return false;
    // Four wrong passwords within 60 s get 401 and the fifth 403. Refused tries count as well, so
    // the 403 lasts as long as five of them fall within the minute.
    const isBanned = this.#count(this.#wrongLogins, account, BAN_MS) >= 5;
    sendJson(exchange, { error: isBanned ? 'Blocked' : 'Wrong password' }, isBanned ? 403 : 401);
    return true;
  }

  /** True when the request has its answer, and no other one follows. */
  async answersData(exchange: Exchange, account: Account): Promise<boolean> {
    const { habits } = account;
    if (habits.includes('few-requests') && this.#count(this.#requests, account, 1000) > REQUESTS_A_SECOND) {
      return failWith('429', exchange);
    }
    if (habits.includes('bans') && this.#isBanned(account)) return failWith('403', exchange);
    if (lacksUserAgent(account, exchange)) return failWith('403', exchange);
    if (habits.includes('error-answer') && exchange.query.has('action')) {
      sendJson(exchange, { error: 'Too many requests' });
      return true;
    }
    const action = exchange.query.get('action') ?? '';
    const isLate = habits.includes('late-films') && action === 'get_vod_streams';
    // When `failWith` comes back false, the checks go on and the normal answer can still follow.
    if (isLate && (await failWith('late', exchange))) return true;
    const isAboutAccount = action === '' || action === 'get_account_info';
    if (
      habits.includes('late-account') &&
      isAboutAccount &&
      (await failWith('late', exchange, { seconds: 12 }))
    )
      return true;
    if (habits.includes('no-groups') && action.endsWith('_categories')) return failWith('500', exchange);
    // The account's own order of habits decides which failure is tried first; habits without an
    // entry in `ANSWERS` are passed over.
    for (const habit of habits) {
      const failure = ANSWERS[habit];
      if (failure && (await failWith(failure, exchange))) return true;
    }
    return false;
  }

  /** The same for a stream. */
  answersStream(exchange: Exchange, account: Account, isLive: boolean): boolean {
    const { habits } = account;
    if (lacksUserAgent(account, exchange)) {
      send(exchange, 'text/html', '', 403);
      return true;
    }
    // Tokens are checked before seats, so a redirected request never reaches the seats. A request
    // without a token is redirected to get one, while one whose token fails gets 403 and so can't
    // go round in circles.
    if (habits.includes('stream-tokens') && !this.#takeToken(exchange)) {
      if (exchange.query.has('token')) send(exchange, 'text/html', '', 403);
      else this.#redirect(exchange, isLive);
      return true;
    }
    return this.#seats.refuse(exchange, account);
  }

  #isBanned(account: Account): boolean {
    // Requests during a ban count too, so going on at more than 10 a second moves its end to 120 s
    // after the latest.
    if (this.#count(this.#requests, account, 1000) > REQUESTS_BEFORE_BAN)
      this.#bans.set(account, Date.now() + LONG_BAN_MS);
    return (this.#bans.get(account) ?? 0) > Date.now();
  }

  #redirect({ path, query, origin, response }: Exchange, isLive: boolean): void {
    const token = crypto.randomUUID();
    this.#tokens.set(token, { isLive, until: Date.now() + TOKEN_MS });
    const target = otherHost(origin + path);
    target.search = new URLSearchParams([...query, ['token', token]]).toString();
    response.writeHead(302, { Location: target.href }).end();
  }

  /** Links of live streams are good once; those of lists and films as long as they are used. */
  #takeToken({ path, query }: Exchange): boolean {
    const name = query.get('token') ?? '';
    const token = this.#tokens.get(name);
    if (!token || token.until < Date.now()) return false;
    if (token.isLive && !path.endsWith('.m3u8')) this.#tokens.delete(name);
    // Each use moves the end 10 s on, so a playlist fetched every 5 s stays valid. For a token
    // just deleted this has no effect, as the map no longer holds it.
    token.until = Date.now() + TOKEN_MS;
    return true;
  }

  /** How often this has happened within the time, this one included. */
  #count(times: Map<Account, number[]>, account: Account, within: number): number {
    const recent = (times.get(account) ?? []).filter((time) => time > Date.now() - within);
    // Older times are dropped for good, so a map must keep to one length of time: `#requests` to
    // 1000 ms, `#wrongLogins` to `BAN_MS`.
    times.set(account, [...recent, Date.now()]);
    return recent.length + 1;
  }
}
