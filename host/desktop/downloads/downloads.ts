import { access, constants, mkdir, rm, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { DownloadProgress } from '../../../common/bridge/transfer-operations.ts';
import type {
  DownloadActionResult,
  DownloadItem,
  DownloadMetadataSnapshot,
  DownloadRequest,
  DownloadRequestHeaders,
  DownloadStatus,
} from '../../../common/downloads/download.ts';
import { mayStartDownload, resolveDownloadIdentity } from '../../../common/downloads/download-identity.ts';
import { redactForLog } from '../../../common/text/redaction.ts';
import { hostText } from '../../../common/text/host-texts.ts';
import type { DatabaseThreads } from '../../database/database-threads.ts';
import type { StoredDownload } from '../../database/host-operations.ts';
import { hostLog } from '../../host-log.ts';
import type { AddressRules } from '../../net/address-rules.ts';
import { RequestFailure } from '../../net/request-failure.ts';
import type { WatchedStreams } from '../watched-streams.ts';
import { downloadFileName } from './file-name.ts';
import { exists, fileFailureText, finishFile, partOf, reservePlace } from './file-place.ts';
import { PLAYLIST, receiveFile } from './receive-file.ts';

export interface DownloadsOptions {
  database: Pick<DatabaseThreads, 'ask'>;
  rules: AddressRules;
  watched: WatchedStreams;
  trustedTlsHosts(): readonly string[];
  /** Null when the list has changed. */
  onUpdate(progress: DownloadProgress[] | null): void;
  /** Between tries after a lost connection, in milliseconds. */
  pauses?: readonly number[];
}

interface Transfer {
  stop: AbortController;
  /** Resolves when its connection and its file are closed. */
  ended: Promise<void>;
}

const SUCCESS: DownloadActionResult = { success: true };
const UNFINISHED: readonly DownloadStatus[] = ['queued', 'downloading', 'paused'];
const ENDED: readonly DownloadStatus[] = ['completed', 'failed', 'canceled'];
/** What an entry keeps of its request. */
const KEPT = [
  ...(['playlistId', 'contentType', 'xtreamId', 'seriesXtreamId', 'seasonNumber', 'episodeNumber'] as const),
  ...(['episodeIdentityScope', 'title', 'url', 'posterUrl', 'metadataSnapshot'] as const),
  ...(['catchup', 'place', 'portalItem'] as const),
];
const REPORT_EVERY_MS = 1000;
/** The last one is repeated as long as there is progress in between. */
const PAUSES_MS = [1000, 2000, 5000, 15_000, 30_000];
/** Servers go on counting a connection after its end, and refuse the next one. */
const LONGEST_COUNT_MS = 30_000;

/** The list of downloads, and what runs of them: one for each source, and none that would throw a viewer out. */
export class Downloads {
  readonly #options: DownloadsOptions;
  readonly #entries = new Map<number, StoredDownload>();
  readonly #transfers = new Map<number, Transfer>();
  #isEnding = false;
  /** When a connection was last in use, by a download or a viewer. */
  #lastUse = 0;
  #reporting: NodeJS.Timeout | undefined;
  /** Entries are added one after the other, so that none gets in twice. */
  #adding: Promise<unknown> = Promise.resolve();

  constructor(options: DownloadsOptions) {
    this.#options = options;
    options.watched.onChange = () => this.#makeRoom();
  }

  /** What was not finished when the program ended waits for the user. */
  async load(): Promise<void> {
    for (const entry of await this.#options.database.ask('readDownloads')) {
      this.#entries.set(entry.id, entry);
      if (entry.status === 'queued' || entry.status === 'downloading') {
        await this.#change(entry.id, await stateAfterCrash(entry));
      }
    }
  }

  async list(): Promise<DownloadItem[]> {
    return Promise.all([...this.#entries.values()].map((entry) => this.#toItem(entry)));
  }

  async get(id: number): Promise<DownloadItem | null> {
    const entry = this.#entries.get(id);
    return entry ? this.#toItem(entry) : null;
  }

  start(request: DownloadRequest): Promise<DownloadActionResult> {
    const adding = this.#adding.then(() => this.#add(request));
    this.#adding = adding.catch(() => {});
    return adding;
  }

  async pause(id: number): Promise<DownloadActionResult> {
    return this.#leave(id, ['queued', 'downloading'], 'paused');
  }

  async cancel(id: number): Promise<DownloadActionResult> {
    return this.#leave(id, UNFINISHED, 'canceled');
  }

  async resume(id: number, folder: string): Promise<DownloadActionResult> {
    return this.#queue(id, ['paused'], folder);
  }

  async retry(id: number, folder: string): Promise<DownloadActionResult> {
    return this.#queue(id, ['failed', 'canceled'], folder);
  }

  async redownloadMissing(id: number): Promise<DownloadActionResult> {
    const entry = this.#entries.get(id);
    if (!entry?.filePath || (await exists(entry.filePath))) return refusal('The file is not missing');
    return this.#queue(id, ['completed'], dirname(entry.filePath));
  }

  async remove(id: number): Promise<DownloadActionResult> {
    return this.#drop([...this.#entries.values()].filter((entry) => entry.id === id));
  }

  async clearCompleted(playlistId?: string): Promise<DownloadActionResult> {
    return this.#drop(
      [...this.#entries.values()].filter(
        (entry) =>
          ENDED.includes(entry.status) && (playlistId === undefined || entry.playlistId === playlistId),
      ),
    );
  }

  /** The user has removed all sources: their entries go, and with them what was not finished. */
  async removeAll(): Promise<void> {
    await this.#drop([...this.#entries.values()]);
  }

  async updateMetadata(
    id: number,
    metadataSnapshot: DownloadMetadataSnapshot,
  ): Promise<DownloadActionResult> {
    if (!this.#entries.has(id)) return refusal('This download no longer exists');
    await this.#change(id, { metadataSnapshot });
    return SUCCESS;
  }

  /** Whether a finished download lies there. */
  hasFile(path: string): boolean {
    return [...this.#entries.values()].some(
      (entry) => entry.status === 'completed' && entry.filePath === path,
    );
  }

  /** Ends what runs; the next start finds it paused. */
  async end(): Promise<void> {
    this.#isEnding = true;
    const running = [...this.#transfers.keys()];
    await Promise.all(running.map((id) => this.#stop(id)));
    await Promise.all(running.map((id) => this.#change(id, { status: 'paused' })));
  }

  async #add(request: DownloadRequest): Promise<DownloadActionResult> {
    const title = titleOf(request);
    if (!/^https?:$/.test(URL.parse(title.url)?.protocol ?? '')) {
      return refusal('Only addresses that begin with http can be downloaded');
    }
    const match = resolveDownloadIdentity(request, await this.list());
    if (!mayStartDownload(match)) {
      const isThere = match.kind === 'match' && match.download.status === 'completed';
      return {
        ...refusal(isThere ? 'This title is downloaded already' : 'This title is being downloaded already'),
        reason: isThere ? 'already-downloaded' : 'already-in-progress',
      };
    }
    const fields = {
      ...title,
      headers: requestHeaders(request.headers ?? (await this.#headersOfSource(title.playlistId))),
      maxConnections: request.maxConnections ?? 1,
    };
    if (match.kind === 'match') {
      const { id, status } = match.download;
      // A link may have expired: the new one goes on with what is there.
      await this.#change(id, fields);
      return this.#queue(id, [status], request.downloadFolder);
    }
    const now = new Date().toISOString();
    const entry: Omit<StoredDownload, 'id'> = {
      ...fields,
      status: 'paused',
      fileAvailability: 'available',
      createdAt: now,
      updatedAt: now,
    };
    const id = await this.#options.database.ask('addDownload', entry);
    this.#entries.set(id, { ...entry, id });
    return this.#queue(id, ['paused'], request.downloadFolder);
  }

  async #headersOfSource(playlistId: string): Promise<DownloadRequestHeaders> {
    const source = await this.#options.database.ask('dbGetAppPlaylist', playlistId, { content: false });
    return { userAgent: source?.userAgent, referer: source?.referrer, origin: source?.origin };
  }

  /** Goes on with the part that is there; else a new one begins in the folder. */
  async #queue(id: number, from: readonly DownloadStatus[], folder: string): Promise<DownloadActionResult> {
    const entry = this.#entries.get(id);
    if (!entry || !from.includes(entry.status)) return refusal('This download no longer waits for that');
    const changes: Partial<StoredDownload> = { status: 'queued', errorMessage: undefined };
    try {
      if (!entry.filePath || !(await exists(partOf(entry.filePath)))) {
        await requireFolder(folder);
        const name = downloadFileName(entry.title, entry.url, entry.contentType);
        changes.filePath = await reservePlace(folder, name, (path) => this.#isTaken(path, id));
        changes.bytesDownloaded = 0;
        changes.totalBytes = undefined;
      }
    } catch (error) {
      const errorMessage = messageOf(error, folder);
      await this.#change(id, { status: 'failed', errorMessage });
      return refusal(errorMessage);
    }
    await this.#change(id, changes);
    this.#fill();
    return SUCCESS;
  }

  #isTaken(path: string, id: number): boolean {
    return [...this.#entries.values()].some((entry) => entry.id !== id && entry.filePath === path);
  }

  async #leave(
    id: number,
    from: readonly DownloadStatus[],
    status: DownloadStatus,
  ): Promise<DownloadActionResult> {
    await this.#stop(id);
    const entry = this.#entries.get(id);
    // It may have come to its end meanwhile.
    if (!entry || !from.includes(entry.status)) return refusal('This download has ended');
    await this.#change(id, { status });
    this.#fill();
    return SUCCESS;
  }

  async #drop(entries: StoredDownload[]): Promise<DownloadActionResult> {
    const ids = entries.map(({ id }) => id);
    await Promise.all(ids.map((id) => this.#stop(id)));
    for (const id of ids) {
      const entry = this.#entries.get(id);
      this.#entries.delete(id);
      if (entry?.filePath && entry.status !== 'completed') await rm(partOf(entry.filePath), { force: true });
    }
    await this.#options.database.ask('removeDownloads', ids);
    this.#options.onUpdate(null);
    this.#fill();
    return SUCCESS;
  }

  async #stop(id: number): Promise<void> {
    const transfer = this.#transfers.get(id);
    transfer?.stop.abort();
    await transfer?.ended;
  }

  /** Before a stream opens, its provider has to see that the download is gone. */
  async #makeRoom(): Promise<void> {
    this.#lastUse = Date.now();
    const inTheWay = [...this.#transfers.keys()].filter((id) => !this.#hasRoom(id));
    await Promise.all(
      inTheWay.map(async (id) => {
        await this.#stop(id);
        if (this.#entries.get(id)?.status === 'downloading') await this.#change(id, { status: 'queued' });
      }),
    );
    this.#fill();
  }

  #hasRoom(id: number): boolean {
    const entry = this.#entries.get(id);
    return entry !== undefined && this.#options.watched.countAt(entry.url) < entry.maxConnections;
  }

  /** Begins whatever may run now. */
  #fill(): void {
    if (this.#isEnding) return;
    const busy = new Set([...this.#transfers.keys()].map((id) => this.#entries.get(id)?.playlistId));
    for (const { id, status, playlistId } of this.#entries.values()) {
      if (status !== 'queued' || busy.has(playlistId) || !this.#hasRoom(id)) continue;
      busy.add(playlistId);
      const stop = new AbortController();
      const ended = this.#run(id, stop.signal).finally(() => {
        this.#transfers.delete(id);
        this.#report();
        this.#fill();
      });
      this.#transfers.set(id, { stop, ended });
    }
    this.#report();
  }

  async #run(id: number, signal: AbortSignal): Promise<void> {
    await this.#change(id, { status: 'downloading' });
    const pauses = this.#options.pauses ?? PAUSES_MS;
    let most = 0;
    let failures = 0;
    while (!signal.aborted) {
      try {
        return await this.#receive(id, signal);
      } catch (error) {
        if (signal.aborted) return;
        const { bytesDownloaded = 0, filePath = '' } = this.#entries.get(id) ?? {};
        failures = bytesDownloaded > most ? 1 : failures + 1;
        most = Math.max(most, bytesDownloaded);
        const isPassing = isShortLived(error, Date.now() - this.#lastUse < LONGEST_COUNT_MS);
        if (isPassing && failures <= pauses.length) {
          await pause(pauses[failures - 1], undefined, { signal }).catch(() => {});
          continue;
        }
        const errorMessage = messageOf(error, dirname(filePath));
        return this.#change(id, { status: 'failed', errorMessage });
      }
    }
  }

  async #receive(id: number, signal: AbortSignal): Promise<void> {
    const { url, headers, filePath = '', totalBytes: announced } = this.#entries.get(id) as StoredDownload;
    const { rules, trustedTlsHosts } = this.#options;
    const request = { rules, headers, signal, trustedTlsHosts: trustedTlsHosts(), announced };
    const size = await receiveFile(url, partOf(filePath), request, (bytesDownloaded, totalBytes) => {
      const entry = this.#entries.get(id);
      if (!entry) return;
      this.#lastUse = Date.now();
      // After a crash the file itself tells how much has come, but not how much there is.
      if (totalBytes !== undefined && totalBytes !== entry.totalBytes) void this.#change(id, { totalBytes });
      entry.bytesDownloaded = bytesDownloaded;
    });
    const path = await finishFile(filePath);
    await this.#change(id, {
      status: 'completed',
      filePath: path,
      bytesDownloaded: size,
      totalBytes: size,
    });
  }

  async #change(id: number, changes: Partial<StoredDownload>): Promise<void> {
    const entry = this.#entries.get(id);
    if (!entry) return;
    Object.assign(entry, changes, { updatedAt: new Date().toISOString() });
    try {
      await this.#options.database.ask('changeDownload', entry);
    } catch (error) {
      // The transfer matters more, and the disk may be full for a while.
      hostLog.error('The state of a download was not stored', error);
    }
    this.#options.onUpdate(null);
  }

  #report(): void {
    if (this.#transfers.size === 0) {
      clearInterval(this.#reporting);
      this.#reporting = undefined;
      return;
    }
    this.#reporting ??= setInterval(() => {
      const running = [...this.#transfers.keys()].flatMap((id) => this.#entries.get(id) ?? []);
      this.#options.onUpdate(
        running.map(({ id, bytesDownloaded, totalBytes }) => ({ id, bytesDownloaded, totalBytes })),
      );
    }, REPORT_EVERY_MS);
  }

  async #toItem(entry: StoredDownload): Promise<DownloadItem> {
    const { headers: _, maxConnections: __, ...item } = entry;
    const isMissing = item.status === 'completed' && !(await exists(item.filePath ?? ''));
    return { ...item, fileAvailability: isMissing ? 'missing' : 'available' };
  }
}

const refusal = (error: string): DownloadActionResult => ({ success: false, error });

/** The system's usual place for them. */
export const usualDownloadFolder = (): string => join(homedir(), 'Downloads');

/** Rejects when nothing can be stored there. A folder that the user has chosen may be on a disk that is gone. */
export async function requireFolder(folder: string): Promise<void> {
  if (folder === usualDownloadFolder()) await mkdir(folder, { recursive: true });
  if (!(await stat(folder)).isDirectory()) throw new Error(`${folder} is no folder`);
  await access(folder, constants.W_OK | constants.X_OK);
}

async function stateAfterCrash({
  filePath = '',
  totalBytes,
}: StoredDownload): Promise<Partial<StoredDownload>> {
  const [part, file] = await Promise.all(
    [partOf(filePath), filePath].map((path) => stat(path).catch(() => null)),
  );
  // The file had its name already, and only the note was missing.
  if (!part && file && file.size === totalBytes) return { status: 'completed', bytesDownloaded: file.size };
  return { status: 'paused', bytesDownloaded: part?.size ?? 0 };
}

function titleOf(request: DownloadRequest): Pick<DownloadRequest, (typeof KEPT)[number]> {
  const kept = KEPT.map((name) => [name, request[name]]);
  return Object.fromEntries(kept) as Pick<DownloadRequest, (typeof KEPT)[number]>;
}

function requestHeaders({ userAgent, referer, origin }: DownloadRequestHeaders) {
  const headers = { 'User-Agent': userAgent, Referer: referer, Origin: origin };
  return Object.fromEntries(
    Object.entries(headers).filter((header): header is [string, string] => Boolean(header[1])),
  );
}

/** Whether it can be better in a moment. */
function isShortLived(error: unknown, mayBeCounted: boolean): boolean {
  if (!(error instanceof RequestFailure)) return false;
  const { kind, status = 0, code } = error;
  if (kind === 'unreadable') return code !== PLAYLIST;
  if (kind !== 'http') return kind === 'connection' || kind === 'timeout';
  return status >= 500 || status === 429 || (mayBeCounted && status !== 404 && status !== 410);
}

function messageOf(error: unknown, folder: string): string {
  if (error instanceof RequestFailure && error.kind === 'http') {
    return hostText(
      'The provider refused the download ({{status}}). Its link may have expired: start it again from its page',
      { status: error.status ?? '' },
    );
  }
  return fileFailureText(error, folder) ?? redactForLog((error as Error).message);
}
