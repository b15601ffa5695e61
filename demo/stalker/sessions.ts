import { randomBytes } from 'node:crypto';
import type { Exchange } from '../http.ts';
import type { Box } from './boxes.ts';

const LIFETIME_MS = 30_000;
const PING_MS = 70_000;
const OTHER_LOGIN_MS = 2000;

interface Session {
  readonly box: Box;
  readonly began: number;
  isLoggedIn: boolean;
  lastPing: number;
}

/** Tokens that the portal has given out; a restart forgets them, and boxes then have to shake hands again. */
export class Sessions {
  readonly #byToken = new Map<string, Session>();

  /** Keeps the token that a box still has, when it is one of ours. */
  shakeHands(box: Box, oldToken: string | null): { token: string; isNew: boolean } {
    if (oldToken && box.habits.includes('echoes-token')) return { token: oldToken, isNew: false };
    if (oldToken && this.#find(oldToken)?.box === box) return { token: oldToken, isNew: false };
    if (box.habits.includes('one-session')) this.forget(box);
    const token = randomBytes(16).toString('hex').toUpperCase();
    this.#byToken.set(token, { box, began: Date.now(), isLoggedIn: false, lastPing: Date.now() });
    return { token, isNew: true };
  }

  of({ request }: Exchange): Session | undefined {
    return this.#find((request.headers.authorization ?? '').replace(/^Bearer\s+/i, ''));
  }

  /** Ends the sessions of a box, or all. */
  forget(box?: Box): void {
    for (const [token, session] of this.#byToken) {
      if (!box || session.box === box) this.#byToken.delete(token);
    }
  }

  #find(token: string): Session | undefined {
    const session = this.#byToken.get(token);
    if (!session) return undefined;
    const { habits } = session.box;
    const age = Date.now() - session.began;
    const hasEnded =
      (habits.includes('short-tokens') && age > LIFETIME_MS) ||
      (habits.includes('in-use') && age > OTHER_LOGIN_MS) ||
      (habits.includes('wants-pings') && Date.now() - session.lastPing > PING_MS);
    return hasEnded ? undefined : session;
  }
}
