import type { IncomingMessage } from 'node:http';
import { isPrivateAddress } from '../net/address-rules.ts';

/**
 * Who asks. A proxy in the own network names its client last in `X-Forwarded-For`; what stands before may be
 * made up by the client.
 */
export function clientOf({ socket, headers }: Pick<IncomingMessage, 'headers' | 'socket'>): string {
  const { remoteAddress = '' } = socket;
  const named = String(headers['x-forwarded-for'] ?? '')
    .split(',')
    .at(-1)
    ?.trim();
  return named && isPrivateAddress(remoteAddress) ? named : remoteAddress;
}

/** How many requests a client may have running at once. */
export class ClientLimits {
  readonly #most: number;
  readonly #running = new Map<string, number>();

  constructor(most: number) {
    this.#most = most;
  }

  /** False when the client has to wait; else `leave` is due at the end of the request. */
  enter(client: string): boolean {
    const running = this.#running.get(client) ?? 0;
    if (running >= this.#most) return false;
    this.#running.set(client, running + 1);
    return true;
  }

  leave(client: string): void {
    const running = this.#running.get(client) ?? 0;
    if (running > 1) this.#running.set(client, running - 1);
    else this.#running.delete(client);
  }
}
