import { stat } from 'node:fs/promises';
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
import type { GuideImportCall, GuideWorkerData } from './guide-import-worker.ts';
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

/** Imports guides one after another, in a thread of their own, and removes what no longer counts. */
export class GuideSources {
  readonly #database: DatabaseThreads;
  readonly #onProgress: (progress: EpgImportProgress) => void;
  readonly #thread: HostThread;
  readonly #waiting: GuideImport[] = [];
  #running: GuideImport | undefined;
  #generations = 0;
  /** The last run may have been killed in the middle of an import. */
  #hasUnusedRows = true;
  readonly #ending = new AbortController();
  #work: Promise<void> | undefined;

  constructor({ folder, database, onProgress }: GuideSourcesOptions) {
    this.#database = database;
    this.#onProgress = onProgress;
    this.#thread = new HostThread(new URL('./guide-import-worker.ts', import.meta.url), {
      workerData: { folder } satisfies GuideWorkerData,
    });
    this.#startWork();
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

  /** Stops a running import; what its source had before stays. */
  async end(): Promise<void> {
    this.#ending.abort();
    this.#cancel(() => true);
    await this.#work;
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
    const running = this.#running?.url === url ? this.#running : undefined;
    if (running && !anew && !running.cancel.signal.aborted) return running.outcome.promise;

    const next: GuideImport = {
      url,
      generation: ++this.#generations,
      trust,
      cancel: new AbortController(),
      outcome: Promise.withResolvers(),
    };
    if (running) {
      running.outcome.resolve(next.outcome.promise);
      running.cancel.abort();
      this.#waiting.unshift(next);
    } else {
      this.#waiting.push(next);
      if (this.#work) this.#report(next, { status: 'queued', queuePosition: next.generation });
    }
    this.#startWork();
    return next.outcome.promise;
  }

  #cancel(isMeant: (each: GuideImport) => boolean): void {
    if (this.#running && isMeant(this.#running)) this.#running.cancel.abort();
    for (const each of this.#waiting.filter(isMeant)) {
      this.#waiting.splice(this.#waiting.indexOf(each), 1);
      this.#finish(each, { status: 'cancelled' });
    }
  }

  async #change(operation: 'keepOnly' | 'forget', sources: string | string[]): Promise<void> {
    await this.#thread.call(operation, sources);
    this.#hasUnusedRows = true;
    this.#startWork();
  }

  #startWork(): void {
    this.#work ??= this.#workOff();
  }

  async #workOff(): Promise<void> {
    while (!this.#ending.signal.aborted) {
      // Before the next import, so that it can use their place in the file.
      if (this.#hasUnusedRows) await this.#removeUnusedRows();
      this.#running = this.#waiting.shift();
      if (!this.#running) break;
      const outcome = await this.#run(this.#running);
      this.#finish(this.#running, outcome);
      this.#running = undefined;
      this.#hasUnusedRows = true;
    }
    this.#work = undefined;
  }

  async #run(next: GuideImport): Promise<Outcome> {
    const { url, trust, cancel } = next;
    this.#report(next, { status: 'loading' });
    try {
      const call: GuideImportCall = { source: url, trust };
      const answer = await this.#thread.call('import', call, cancel.signal);
      const stats = JSON.parse(new TextDecoder().decode(answer)) as GuideStats;
      return cancel.signal.aborted ? { status: 'cancelled' } : { status: 'complete', stats };
    } catch (error) {
      const { name, message, code, host } = toPlainError(error);
      if (name === 'AbortError') return { status: 'cancelled' };
      return { status: 'error', error: message, errorCode: code, errorHost: host };
    }
  }

  async #removeUnusedRows(): Promise<void> {
    this.#hasUnusedRows = false;
    try {
      await this.#thread.call('removeUnusedRows', undefined, this.#ending.signal);
    } catch (error) {
      if (!this.#ending.signal.aborted) hostLog.error('Removing unused rows of guides failed', error);
    }
  }

  /** One that began anew meanwhile goes on for whoever watches it. */
  #finish(ended: GuideImport, outcome: Outcome): void {
    if (!this.#waiting.some(({ url }) => url === ended.url)) this.#report(ended, outcome);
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

function toResult({ status, error }: Outcome): EpgOperationResult {
  return status === 'complete' ? SUCCESS : { success: false, message: error ?? 'The import was cancelled' };
}
