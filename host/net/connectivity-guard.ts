import { connectivityGuardSkipMessage } from '../../common/portals/portal-requests.ts';
import { RequestFailure } from './request-failure.ts';

const FAILURES_IN_A_ROW = 3;
const PAUSE_MS = 30_000;
const MOST_SERVERS = 1000;

/**
 * Spares the user the same long wait for a dead server again and again. One that doesn't speak https may answer all the
 * same.
 */
export class ConnectivityGuard {
  /** By scheme, host and port. */
  readonly #servers = new Map<string, { failures: number; pausedUntil: number }>();

  /** Throws while the server at this address is to be left alone. */
  check(url: URL): void {
    if (Date.now() < (this.#servers.get(url.origin)?.pausedUntil ?? 0)) {
      throw new RequestFailure('skipped', connectivityGuardSkipMessage(url.host));
    }
  }

  countFailure(url: URL): void {
    const failures = (this.#servers.get(url.origin)?.failures ?? 0) + 1;
    const pausedUntil = failures >= FAILURES_IN_A_ROW ? Date.now() + PAUSE_MS : 0;
    this.#servers.delete(url.origin);
    this.#servers.set(url.origin, { failures, pausedUntil });
    const [oldest] = this.#servers.keys();
    if (this.#servers.size > MOST_SERVERS) this.#servers.delete(oldest);
  }

  /** After any answer of the server, and when the user wants another try. */
  reset(url: URL): void {
    this.#servers.delete(url.origin);
  }
}
