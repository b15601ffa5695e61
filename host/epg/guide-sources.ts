import { rmSync } from 'node:fs';
import { rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { EpgTrustOptions } from '../../common/bridge/bridge-records.ts';
import type { GuideOperations } from '../../common/bridge/guide-operations.ts';
import { isRemoteEpgSource } from '../../common/epg/epg-source-reference.ts';
import type {
  EpgFreshnessReport,
  EpgImportProgress,
  EpgOperationResult,
} from '../../common/guide-records.ts';
import { uniqueTrimmed } from '../../common/playlists/epg-urls.ts';
import type { DatabaseThreads } from '../database/database-threads.ts';
import { hostLog } from '../host-log.ts';
import { HostThread } from '../threads/host-thread.ts';
import { toPlainError } from '../threads/plain-error.ts';
import type { PlainError } from '../threads/plain-error.ts';
import type { GuideFetchCall, GuideImportCall, GuideWorkerData } from './guide-import-worker.ts';
import { guidePath } from './guide-source-reader.ts';
import type { GuideStats } from './new-guide.ts';

export interface GuideSourcesOptions {
  folder: string;
  database: DatabaseThreads;
  onProgress(progress: EpgImportProgress): void;
}

/** What an import comes to, as it is reported. */
type Outcome = Pick<EpgImportProgress, 'status' | 'stats' | 'error' | 'errorCode' | 'errorHost'>;

interface GuideImport {
  url: string;
  generation: number;
  trust: EpgTrustOptions;
  cancel: AbortController;
  outcome: PromiseWithResolvers<Outcome>;
}

const HOUR = 3_600_000;
/** As pages ask for it too. */
const FRESH_HOURS = 12;
const SUCCESS: EpgOperationResult = { success: true };

const MOST_AT_ONCE = 4;
/** A guide that takes longer to come gives up its place, so that those that trickle in hold up no others. */
const LONGEST_IN_PLACE_MS = 20_000;

/**
 * Imports guides in a thread of their own, and removes what no longer counts. Several are fetched at once; they
 * are stored one after another.
 */
export class GuideSources {
  readonly #database: DatabaseThreads;
  readonly #onProgress: (progress: EpgImportProgress) => void;
  readonly #thread: HostThread;
  /** Guides from the web lie there until they are stored. */
  readonly #fetched: string;
  readonly #waiting: GuideImport[] = [];
  readonly #running = new Map<GuideImport, Promise<void>>();
  /** Those of the running ones that no other has to wait for. */
  readonly #slow = new Set<GuideImport>();
  /** By address. Of several imports of a source the last one tells how it ends, also when an earlier one ends later. */
  readonly #latest = new Map<string, GuideImport>();
  #generations = 0;
  /** The last run may have been killed in the middle of an import. */
  #hasUnusedRows = true;
  readonly #ending = new AbortController();
  /** Settles when nobody writes any more. */
  #lastTurn: Promise<unknown> = Promise.resolve();

  constructor({ folder, database, onProgress }: GuideSourcesOptions) {
    this.#database = database;
    this.#onProgress = onProgress;
    this.#thread = new HostThread(new URL('./guide-import-worker.ts', import.meta.url), {
      workerData: { folder } satisfies GuideWorkerData,
    });
    this.#fetched = join(folder, 'fetched-guides');
    rmSync(this.#fetched, { recursive: true, force: true });
    this.#removeUnusedRows();
  }

  /** What pages ask of it; the database's threads answer the rest of the family. */
  readonly operations = {
    fetchEpg: async (urls, trust) => {
      const sources = uniqueTrimmed(urls);
      const { staleUrls } = await this.#checkFreshness(sources, FRESH_HOURS);
      const outcomes = await Promise.all(staleUrls.map((url) => this.#import(url, trust)));
      const failure = outcomes.find(({ status }) => status !== 'complete');
      if (!failure) return SUCCESS;
      // Of several sources it is enough when one has programmes: each failure has been reported.
      const imported = sources.length > 1 ? await this.#database.ask('guideImportTimes', sources) : {};
      return Object.keys(imported).length > 0 ? SUCCESS : toResult(failure);
    },

    forceFetchEpg: async (url, trust) => toResult(await this.#import(url.trim(), trust, 'anew')),

    checkEpgFreshness: (urls, maxAge) => this.#checkFreshness(urls, maxAge),

    reconcileEpgSources: async (urls) => {
      const counting = await this.#database.ask('storeGuideSources', uniqueTrimmed(urls));
      this.#cancel(({ url }) => !counting.includes(url));
      // The first page waits for this operation, so it doesn't wait for an import.
      this.#change('keepOnly', counting).catch((error: unknown) =>
        hostLog.error('Removing unused guides failed', error),
      );
      return SUCCESS;
    },

    clearEpgData: async () => {
      this.#cancel(() => true);
      await this.#change('keepOnly', []);
      return SUCCESS;
    },

    clearEpgDataForSource: async (url) => {
      const source = url.trim();
      this.#cancel((each) => each.url === source);
      await this.#change('forget', source);
      return SUCCESS;
    },
  } satisfies Partial<GuideOperations>;

  /** Stops all imports; what their sources had before stays. */
  async end(): Promise<void> {
    this.#ending.abort();
    this.#cancel(() => true);
    await Promise.all(this.#running.values());
    await this.#lastTurn;
    await this.#thread.call('close');
    await this.#thread.end();
  }

  /** Joins an import of the source that waits, and one that runs unless it is to begin anew. */
  #import(url: string, trust: EpgTrustOptions, anew?: 'anew'): Promise<Outcome> {
    const waiting = this.#waiting.find((each) => each.url === url);
    if (waiting) {
      waiting.trust = trust;
      return waiting.outcome.promise;
    }
    const running = [...this.#running.keys()].find((each) => each.url === url && !each.cancel.signal.aborted);
    if (running && !anew) return running.outcome.promise;

    const next: GuideImport = {
      url,
      generation: ++this.#generations,
      trust,
      cancel: new AbortController(),
      outcome: Promise.withResolvers(),
    };
    this.#latest.set(url, next);
    if (running) {
      running.outcome.resolve(next.outcome.promise);
      running.cancel.abort();
      this.#waiting.unshift(next);
    } else {
      this.#waiting.push(next);
    }
    this.#startWaiting();
    if (this.#waiting.includes(next) && !running)
      this.#report(next, { status: 'queued', queuePosition: next.generation });
    return next.outcome.promise;
  }

  #cancel(isMeant: (each: GuideImport) => boolean): void {
    for (const each of this.#running.keys()) if (isMeant(each)) each.cancel.abort();
    for (const each of this.#waiting.filter(isMeant)) {
      this.#waiting.splice(this.#waiting.indexOf(each), 1);
      this.#finish(each, { status: 'cancelled' });
    }
  }

  async #change(operation: 'keepOnly' | 'forget', sources: string | string[]): Promise<void> {
    await this.#thread.call(operation, sources);
    this.#hasUnusedRows = true;
    this.#removeUnusedRows();
  }

  #startWaiting(): void {
    while (this.#running.size - this.#slow.size < MOST_AT_ONCE) {
      const next = this.#waiting.shift();
      if (!next) return;
      this.#running.set(next, this.#run(next));
    }
  }

  async #run(next: GuideImport): Promise<void> {
    this.#report(next, { status: 'loading' });
    const patience = setTimeout(() => {
      this.#slow.add(next);
      this.#startWaiting();
    }, LONGEST_IN_PLACE_MS);
    const outcome = await this.#load(next);
    clearTimeout(patience);
    this.#slow.delete(next);
    this.#running.delete(next);
    this.#finish(next, outcome);
    this.#hasUnusedRows = true;
    this.#removeUnusedRows();
    this.#startWaiting();
  }

  async #load({ url, trust, generation, cancel: { signal } }: GuideImport): Promise<Outcome> {
    const fetched = join(this.#fetched, String(generation));
    try {
      const call: GuideImportCall = { source: url, path: fetched };
      if (isRemoteEpgSource(url)) {
        const lists = await this.#database.ask('listsWithGuide', url);
        const fetching: GuideFetchCall = { address: url, lists, trust, path: fetched };
        call.brokenOffBy = readAnswer<PlainError | null>(await this.#thread.call('fetch', fetching, signal));
      } else {
        call.path = guidePath(url);
      }
      const stats = readAnswer<GuideStats>(
        await this.#inTurn(() => this.#thread.call('import', call, signal)),
      );
      return signal.aborted ? { status: 'cancelled' } : { status: 'complete', stats };
    } catch (error) {
      const { name, message, code, host } = toPlainError(error);
      if (name === 'AbortError') return { status: 'cancelled' };
      return { status: 'error', error: message, errorCode: code, errorHost: host };
    } finally {
      await rm(fetched, { force: true });
    }
  }

  /** Rows of a running import are unused until its end, so they are removed between two. */
  #inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const turn = this.#lastTurn.then(async () => {
      // Before the next import, so that it can use their place in the file.
      if (this.#hasUnusedRows) await this.#removeRows();
      return work();
    });
    this.#lastTurn = turn.catch(() => undefined);
    return turn;
  }

  #removeUnusedRows(): void {
    void this.#inTurn(() => Promise.resolve());
  }

  async #removeRows(): Promise<void> {
    this.#hasUnusedRows = false;
    try {
      await this.#thread.call('removeUnusedRows', undefined, this.#ending.signal);
    } catch (error) {
      if (!this.#ending.signal.aborted) hostLog.error('Removing unused rows of guides failed', error);
    }
  }

  #finish(ended: GuideImport, outcome: Outcome): void {
    if (this.#latest.get(ended.url) === ended) this.#report(ended, outcome);
    ended.outcome.resolve(outcome);
  }

  #report({ url, generation }: GuideImport, change: Partial<EpgImportProgress>): void {
    this.#onProgress({ url, status: 'loading', generation, ...change });
  }

  async #checkFreshness(urls: string[], maxHours: number): Promise<EpgFreshnessReport> {
    const times = await this.#database.ask('guideImportTimes', uniqueTrimmed(urls));
    const areFresh = await Promise.all(
      urls.map((url) => isFresh(url.trim(), times[url.trim()], maxHours * HOUR)),
    );
    return {
      freshUrls: urls.filter((_, at) => areFresh[at]),
      staleUrls: urls.filter((_, at) => !areFresh[at]),
    };
  }
}

/** A file counts as long as it is the one that was read. */
async function isFresh(source: string, importedAt: number | undefined, maxAge: number): Promise<boolean> {
  if (importedAt === undefined) return false;
  const age = Date.now() - importedAt;
  if (age < 0 || age >= maxAge) return false;
  if (isRemoteEpgSource(source)) return true;
  const file = await stat(guidePath(source)).catch(() => undefined);
  return file !== undefined && file.mtimeMs <= importedAt;
}

function readAnswer<Answer>(json: Uint8Array): Answer {
  return JSON.parse(new TextDecoder().decode(json)) as Answer;
}

function toResult({ status, error }: Outcome): EpgOperationResult {
  return status === 'complete' ? SUCCESS : { success: false, message: error ?? 'The import was cancelled' };
}
