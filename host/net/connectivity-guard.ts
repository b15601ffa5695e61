import { connectivityGuardSkipMessage } from '../../common/portals/portal-requests.ts';
import { RequestFailure } from './request-failure.ts';

const FAILURES_IN_A_ROW = 3;
const PAUSE_MS = 30_000;
const MOST_HOSTS = 1000;

/** Spares the user the same long wait for a dead host again and again. */
export class ConnectivityGuard {
  readonly #hosts = new Map<string, { failures: number; pausedUntil: number }>();

  /** Throws while the host of this address is to be left alone. */
  check(url: URL): void {
    if (Date.now() < (this.#hosts.get(url.host)?.pausedUntil ?? 0)) {
      throw new RequestFailure('skipped', connectivityGuardSkipMessage(url.host));
    }
  }

  countFailure(url: URL): void {
    const failures = (this.#hosts.get(url.host)?.failures ?? 0) + 1;
    const pausedUntil = failures >= FAILURES_IN_A_ROW ? Date.now() + PAUSE_MS : 0;
    this.#hosts.delete(url.host);
    this.#hosts.set(url.host, { failures, pausedUntil });
    const [oldest] = this.#hosts.keys();
    if (this.#hosts.size > MOST_HOSTS) this.#hosts.delete(oldest);
  }

  /** After any answer of the host, and when the user wants another try. */
  reset(url: URL): void {
    this.#hosts.delete(url.host);
  }
}
