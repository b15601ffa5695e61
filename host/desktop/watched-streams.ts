import type { StreamOperations } from '../../common/bridge/portal-operations.ts';
import type { HostOperations } from './bridge/host-operation.ts';

/** Who changes channel opens the next stream in a moment. */
const LINGER_MS = 10_000;
/** Servers go on counting a connection after its end. */
const COUNTED_MS = 30_000;
const OF_PAGE = 'page ';

/** The streams that somebody watches, in the page or in a player of its own. Providers count them for each account. */
export class WatchedStreams {
  readonly #addresses = new Map<string, string>();
  readonly #ending = new Set<NodeJS.Timeout>();
  readonly #lingering: string[] = [];
  readonly #lingerMs: number;
  /** When a download from there has ended last. */
  readonly #downloaded = new Map<string | undefined, number>();
  /** Called before a stream opens, which waits for it, and some time after the last one has ended. */
  onChange: () => Promise<void> | void = () => {};

  constructor(lingerMs = LINGER_MS) {
    this.#lingerMs = lingerMs;
  }

  /**
   * Resolves when the stream may open, and tells whether a download has just ended, for it or by itself, that its provider
   * may still count. Its player passes the same key to `end`.
   */
  async begin(key: string, url: string): Promise<boolean> {
    const address = addressOf(url);
    if (!address) return false;
    this.#addresses.set(key, address);
    await this.onChange();
    return performance.now() - (this.#downloaded.get(address) ?? -Infinity) < COUNTED_MS;
  }

  end(key: string): void {
    const address = this.#addresses.get(key);
    if (address === undefined) return;
    this.#addresses.delete(key);
    this.#lingering.push(address);
    const timer = setTimeout(() => {
      this.#ending.delete(timer);
      this.#lingering.splice(this.#lingering.indexOf(address), 1);
      void this.onChange();
    }, this.#lingerMs);
    this.#ending.add(timer);
    timer.unref();
  }

  readonly operations: HostOperations<Pick<StreamOperations, 'setStreamWatched'>> = {
    setStreamWatched: (streamUrl, isWatched) => {
      if (isWatched) return this.begin(OF_PAGE + streamUrl, streamUrl);
      this.end(OF_PAGE + streamUrl);
      return false;
    },
  };

  noteDownloadEnd(url: string): void {
    this.#downloaded.set(addressOf(url), performance.now());
  }

  /** The page has gone, and what it played with it. */
  pageGone(): void {
    for (const key of [...this.#addresses.keys()]) if (key.startsWith(OF_PAGE)) this.end(key);
  }

  /** How many connections to the host and port of this address are taken, or about to be. */
  countAt(url: string): number {
    const address = addressOf(url);
    const watched = [...this.#addresses.values()].filter((one) => one === address).length;
    return Math.max(watched, address !== undefined && this.#lingering.includes(address) ? 1 : 0);
  }
}

const addressOf = (url: string): string | undefined => URL.parse(url)?.host;
