import type { IncomingMessage } from 'node:http';
import type { HostOptions } from '../host-options.ts';
import { isPrivateAddress } from '../net/address-rules.ts';
import { ConnectivityGuard } from '../net/connectivity-guard.ts';
import { networkOf } from '../net/local-network.ts';
import { AnswerMemory, VisitorMemory } from '../net/request-memory.ts';
import { Turns } from '../net/taking-turns.ts';
import type { ParseThread } from '../threads/parse-thread.ts';

const MOST_VISITORS = 1000;

/** One of those who share the host, with what is his of it: nobody else waits for him, or for his dead servers. */
class Visitor {
  requests = 0;
  readonly guard = new ConnectivityGuard();
  readonly turns = new Turns();
  readonly memory: VisitorMemory;
  readonly parseThread: ParseThread;

  constructor(memory: VisitorMemory, parseThread: ParseThread) {
    this.memory = memory;
    this.parseThread = parseThread;
  }
}

export class Visitors {
  readonly #visitors = new Map<string, Visitor>();
  readonly #memory: AnswerMemory;
  readonly #parseThread: ParseThread;
  readonly #hasProxy: boolean;

  constructor({ limits, origins }: HostOptions, parseThread: ParseThread) {
    this.#memory = new AnswerMemory(limits.allBytes);
    this.#hasProxy = origins.length > 0;
    this.#parseThread = parseThread;
  }

  of(request: IncomingMessage): Visitor {
    const name = nameOf(request, this.#hasProxy);
    const visitor =
      this.#visitors.get(name) ?? new Visitor(new VisitorMemory(this.#memory), this.#parseThread.share());
    this.#visitors.delete(name);
    this.#visitors.set(name, visitor);
    if (this.#visitors.size > MOST_VISITORS) {
      const [idle] = [...this.#visitors].find(([, { requests }]) => requests === 0) ?? [name];
      this.#visitors.delete(idle);
    }
    return visitor;
  }
}

/**
 * A proxy in the own network names its client last in `X-Forwarded-For`; what stands before may be made up by the
 * client, and without a proxy all of it.
 */
function nameOf({ socket, headers }: IncomingMessage, hasProxy: boolean): string {
  const { remoteAddress = '' } = socket;
  const named = String(headers['x-forwarded-for'] ?? '')
    .split(',')
    .at(-1)
    ?.trim();
  return networkOf(named && hasProxy && isPrivateAddress(remoteAddress) ? named : remoteAddress);
}
