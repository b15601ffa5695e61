import { randomBytes } from 'node:crypto';
import type { Exchange } from '../http.ts';

/** What a portal knows of a box. */
export interface Box {
  readonly mac: string;
  /** The profile's verdict: 0 welcome, 1 blocked, 2 wants a login. */
  readonly status: 0 | 1 | 2;
  readonly message?: string;
  readonly isExpired?: boolean;
}

export const LOGIN = { username: 'demo', password: 'demo' };

/** The first is the one for everyday use, the others show what else portals say. */
export const BOXES: readonly Box[] = [
  { mac: '00:1A:79:00:00:01', status: 0 },
  { mac: '00:1A:79:00:00:02', status: 2 },
  { mac: '00:1A:79:00:00:03', status: 1, message: 'Your <b>STB</b> is blocked.<br/>Call the provider.' },
  { mac: '00:1A:79:00:00:04', status: 1, message: 'Device conflict: device ID mismatch' },
  { mac: '00:1A:79:00:00:05', status: 0, isExpired: true },
];

/** The box that a request comes from, by its cookie. */
export function boxOf({ request }: Exchange): Box | undefined {
  const [, cookie = ''] = /(?:^|;)\s*mac=([^;]+)/.exec(request.headers.cookie ?? '') ?? [];
  const mac = decodeURIComponent(cookie).toUpperCase();
  return BOXES.find((box) => box.mac === mac);
}

interface Session {
  readonly box: Box;
  isLoggedIn: boolean;
}

/** Tokens that the portal has given out; a restart forgets them, and boxes then have to shake hands again. */
export class Sessions {
  readonly #byToken = new Map<string, Session>();

  /** Keeps the token that a box still has, when it is one of ours. */
  shakeHands(box: Box, oldToken: string | null): { token: string; isNew: boolean } {
    if (oldToken && this.#byToken.get(oldToken)?.box === box) return { token: oldToken, isNew: false };
    const token = randomBytes(16).toString('hex').toUpperCase();
    this.#byToken.set(token, { box, isLoggedIn: false });
    return { token, isNew: true };
  }

  of({ request }: Exchange): Session | undefined {
    return this.#byToken.get((request.headers.authorization ?? '').replace(/^Bearer\s+/i, ''));
  }
}
