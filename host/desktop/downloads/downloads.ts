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
import {
  exists,
  fileFailureText,
  finishFile,
  hasSpace,
  lacksSpace,
  partOf,
  reservePlace,
} from './file-place.ts';
import { PLAYLIST, receiveFile } from './receive-file.ts';

export interface DownloadsOptions {
  database: Pick<DatabaseThreads, 'ask'>;
  rules: AddressRules;
  watched: WatchedStreams;
  trustedTlsHosts(): readonly string[];
  /** Null when the list has changed. */
  onUpdate(progress: DownloadProgress[] | null): void;
  /** The page answers with `giveLink`. */
  onLinkWanted(id: number): void;
  /** Between the first tries after a failure, in milliseconds. */
  pauses?: readonly number[];
  /** How long a source is left alone when the program starts, and after each later failure: longer each time. */
  rest?: number;
}

interface Link {
  url: string | null;
  headers?: Record<string, string>;
}

interface Transfer {
  stop: AbortController;
  /** Resolves when its connection and its file are closed. */
  ended: Promise<void>;
}

const SUCCESS: DownloadActionResult = { success: true };
/** Something else came first; the list shows what. */
const OUTRUN: DownloadActionResult = { success: false };
const UNFINISHED: readonly DownloadStatus[] = ['queued', 'downloading', 'paused'];
const ENDED: readonly DownloadStatus[] = ['completed', 'failed', 'canceled'];
/** What an entry keeps of its request. */
const KEPT = [
  ...(['playlistId', 'contentType', 'xtreamId', 'seriesXtreamId', 'seasonNumber', 'episodeNumber'] as const),
  ...(['episodeIdentityScope', 'title', 'url', 'posterUrl', 'metadataSnapshot'] as const),
  ...(['catchup', 'place', 'portalItem', 'portalLink'] as const),
];
const REPORT_EVERY_MS = 1000;
/** They begin anew with each progress. Servers refuse a connection for some time after the end of another one. */
const PAUSES_MS = [1000, 2000, 5000, 15_000, 30_000];
const REST_MS = 30_000;
const MOST_RESTS = 10;
/** A portal may have to be found and logged in to first. */
const LINK_MS = 30_000;

/** The list of downloads, and what runs of them: one for each source, and none that would throw a viewer out. */
export class Downloads {
  readonly #options: DownloadsOptions;
  readonly #entries = new Map<number, StoredDownload>();
  readonly #transfers = new Map<number, Transfer>();
  #isEnding = false;
  /** Sources and folders that are left alone for a while. */
  readonly #resting = new Map<string, NodeJS.Timeout>();
  /** How often each source has failed since something last came from it. */
  readonly #failures = new Map<string, number>();
  /** When a download last gave way to others of its source. */
  readonly #gaveWay = new Map<number, number>();
  readonly #links = new Map<number, (link: Link) => void>();
  #reporting: NodeJS.Timeout | undefined;
  /** Entries are added one after the other, so that none gets in twice. */
  #adding: Promise<unknown> = Promise.resolve();

  constructor(options: DownloadsOptions) {
    this.#options = options;
    options.watched.onChange = () => this.#makeRoom();
  }

  /** What was not finished when the program ended goes on. What the page plays at once comes first. */
  async load(): Promise<void> {
    for (const entry of await this.#options.database.ask('readDownloads')) {
      this.#entries.set(entry.id, entry);
      if (entry.status === 'queued' || entry.status === 'downloading') {
        await this.#change(entry.id, await stateAfterCrash(entry));
        this.#rest(entry.playlistId);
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

  /** What has come is deleted. */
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
    if (!entry?.filePath || (await exists(entry.filePath))) return OUTRUN;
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
    if (!this.#entries.has(id)) return OUTRUN;
    await this.#change(id, { metadataSnapshot });
    return SUCCESS;
  }

  /** A new address for a download that has asked for one; null when its provider gives none. */
  giveLink(id: number, url: string | null, headers?: Record<string, string>): void {
    this.#links.get(id)?.({ url, headers });
  }

  /** Whether a finished download lies there. */
  hasFile(path: string): boolean {
    return [...this.#entries.values()].some(
      (entry) => entry.status === 'completed' && entry.filePath === path,
    );
  }

  /** Ends what runs; after the next start it goes on. */
  async end(): Promise<void> {
    this.#isEnding = true;
    for (const timer of this.#resting.values()) clearTimeout(timer);
    const running = [...this.#transfers.keys()];
    await Promise.all(running.map((id) => this.#stop(id)));
    await Promise.all(running.map((id) => this.#change(id, { status: 'queued' })));
  }

  async #add(request: DownloadRequest): Promise<DownloadActionResult> {
    const title = titleOf(request);
    if (!/^https?:$/.test(URL.parse(title.url)?.protocol ?? '')) {
      return refusal(hostText('Only http and https addresses can be asked'));
    }
    const match = resolveDownloadIdentity(request, await this.list());
    if (!mayStartDownload(match)) {
      const isThere = match.kind === 'match' && match.download.status === 'completed';
      return {
        success: false,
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

  /** Goes on with the part that is there, or on a disk that may come back; else a new one begins in the folder. */
  async #queue(id: number, from: readonly DownloadStatus[], folder: string): Promise<DownloadActionResult> {
    const entry = this.#entries.get(id);
    if (!entry || !from.includes(entry.status)) return OUTRUN;
    const changes: Partial<StoredDownload> = { status: 'queued', errorMessage: undefined };
    try {
      if (!(await hasPart(entry))) {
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
    this.#failures.delete(entry.playlistId);
    this.#wake(entry.playlistId, folderOf(entry));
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
    if (!entry || !from.includes(entry.status)) return OUTRUN;
    const changes: Partial<StoredDownload> = { status, errorMessage: undefined };
    if (status === 'canceled') {
      await rm(partOf(entry.filePath ?? ''), { force: true });
      Object.assign(changes, { bytesDownloaded: 0, totalBytes: undefined });
    }
    await this.#change(id, changes);
    // Its folder may have waited for room for it.
    this.#wake(folderOf(entry));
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
    this.#wake(...entries.map(folderOf));
    return SUCCESS;
  }

  async #stop(id: number): Promise<void> {
    const transfer = this.#transfers.get(id);
    transfer?.stop.abort();
    await transfer?.ended;
  }

  /** Before a stream opens, its provider has to see that the download is gone. */
  async #makeRoom(): Promise<void> {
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

  /** Leaves a source alone, and then goes on with what waits for it. */
  #rest(playlistId: string, times = 1): void {
    clearTimeout(this.#resting.get(playlistId));
    const length = (this.#options.rest ?? REST_MS) * Math.min(times, MOST_RESTS);
    const timer = setTimeout(() => this.#wake(playlistId), length);
    this.#resting.set(playlistId, timer.unref());
  }

  /** Leaves a folder alone until there is room for the rest of this download. */
  #awaitSpace(entry: StoredDownload): void {
    const folder = folderOf(entry);
    const { bytesDownloaded = 0, totalBytes = 0 } = entry;
    clearTimeout(this.#resting.get(folder));
    const timer = setTimeout(async () => {
      const isReady = await hasSpace(folder, Math.max(1, totalBytes - bytesDownloaded));
      // Meanwhile the user may have asked to go on.
      if (this.#resting.get(folder) !== timer) return;
      if (isReady) this.#wake(folder);
      else this.#awaitSpace(entry);
    }, this.#options.rest ?? REST_MS);
    this.#resting.set(folder, timer.unref());
  }

  #wake(...sourcesAndFolders: string[]): void {
    for (const one of sourcesAndFolders) {
      clearTimeout(this.#resting.get(one));
      this.#resting.delete(one);
    }
    this.#fill();
  }

  /** Begins whatever may run now. */
  #fill(): void {
    if (this.#isEnding) return;
    const running = [...this.#transfers.keys()].map((id) => this.#entries.get(id)?.playlistId);
    const busy = new Set([...running, ...this.#resting.keys()]);
    const turn = ({ id }: StoredDownload): number => this.#gaveWay.get(id) ?? 0;
    const entries = [...this.#entries.values()].sort((one, other) => turn(one) - turn(other));
    for (const entry of entries) {
      const { id, status, playlistId } = entry;
      if (status !== 'queued' || busy.has(playlistId) || busy.has(folderOf(entry))) continue;
      if (!this.#hasRoom(id)) continue;
      busy.add(playlistId);
      const stop = new AbortController();
      const ended = this.#run(id, stop.signal).finally(() => {
        this.#transfers.delete(id);
        this.#options.watched.noteDownloadEnd(this.#entries.get(id)?.url ?? entry.url);
        this.#report();
        this.#fill();
      });
      this.#transfers.set(id, { stop, ended });
    }
    this.#report();
  }

  async #run(id: number, signal: AbortSignal): Promise<void> {
    await this.#change(id, { status: 'downloading', errorMessage: undefined });
    const { pauses = PAUSES_MS } = this.#options;
    let { bytesDownloaded: most = 0 } = this.#entries.get(id) ?? {};
    while (!signal.aborted) {
      try {
        return await this.#receive(id, signal);
      } catch (error) {
        if (signal.aborted) return;
        const entry = this.#entries.get(id) as StoredDownload;
        const { bytesDownloaded = 0, playlistId } = entry;
        const errorMessage = messageOf(error, folderOf(entry));
        if (!(error instanceof RequestFailure) && lacksSpace(error)) {
          // It keeps its turn: others would fail there as well.
          this.#awaitSpace(entry);
          return this.#change(id, { status: 'queued', errorMessage });
        }
        if (!isPassing(error)) return this.#change(id, { status: 'failed', errorMessage });
        const failures = bytesDownloaded > most ? 1 : (this.#failures.get(playlistId) ?? 0) + 1;
        this.#failures.set(playlistId, failures);
        most = Math.max(most, bytesDownloaded);
        if (failures <= pauses.length) {
          await this.#change(id, { errorMessage });
          await pause(pauses[failures - 1], undefined, { signal }).catch(() => {});
          continue;
        }
        this.#gaveWay.set(id, Date.now());
        this.#rest(playlistId, failures - pauses.length);
        return this.#change(id, { status: 'queued', errorMessage });
      }
    }
  }

  /** Links of portals expire, so each transfer begins with a new one. Resolves with the headers that it wants. */
  async #renewLink(id: number, signal: AbortSignal): Promise<Link['headers']> {
    const { promise, resolve } = Promise.withResolvers<Link>();
    const timer = setTimeout(resolve, LINK_MS, { url: null });
    signal.addEventListener('abort', () => resolve({ url: null }));
    this.#links.set(id, resolve);
    this.#options.onLinkWanted(id);
    const { url, headers } = await promise;
    clearTimeout(timer);
    this.#links.delete(id);
    if (!url) throw new RequestFailure('unreadable', hostText('The provider gave no address for the file'));
    await this.#change(id, { url });
    // Somebody may watch a stream from there.
    if (!this.#hasRoom(id)) void this.#makeRoom();
    return headers;
  }

  async #receive(id: number, signal: AbortSignal): Promise<void> {
    const ofLink = this.#entries.get(id)?.portalLink && (await this.#renewLink(id, signal));
    const entry = this.#entries.get(id) as StoredDownload;
    const { playlistId, title, contentType, url, headers, filePath = '', totalBytes: announced } = entry;
    const { rules, trustedTlsHosts } = this.#options;
    const request = {
      rules,
      headers: { ...headers, ...ofLink },
      signal,
      trustedTlsHosts: trustedTlsHosts(),
      announced,
    };
    const size = await receiveFile(url, partOf(filePath), request, (bytesDownloaded, totalBytes) => {
      // After a crash the file itself tells how much has come, but not how much there is.
      if (totalBytes !== undefined && totalBytes !== entry.totalBytes) void this.#change(id, { totalBytes });
      entry.bytesDownloaded = bytesDownloaded;
      // What kept it waiting is over.
      if (entry.errorMessage) void this.#change(id, { errorMessage: undefined });
    });
    this.#failures.delete(playlistId);
    // Only the link of a portal tells what kind of file it is.
    const path = await finishFile(filePath, downloadFileName(title, url, contentType).ending);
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

const folderOf = ({ filePath = '' }: StoredDownload): string => dirname(filePath);

const refusal = (error: string): DownloadActionResult => ({ success: false, error });

/** The system's usual place for them. */
export const usualDownloadFolder = (): string => join(homedir(), 'Downloads');

/** Rejects when nothing can be stored there. A folder that the user has chosen may be on a disk that is gone. */
export async function requireFolder(folder: string): Promise<void> {
  if (folder === usualDownloadFolder()) await mkdir(folder, { recursive: true });
  if (!(await stat(folder)).isDirectory()) throw new Error(`${folder} is no folder`);
  await access(folder, constants.W_OK | constants.X_OK);
}

/** That of a paused download may be on a disk that is not connected: then its folder is gone too. */
async function hasPart(entry: StoredDownload): Promise<boolean> {
  if (!entry.filePath) return false;
  if (await exists(partOf(entry.filePath))) return true;
  return entry.status === 'paused' && !(await exists(folderOf(entry)));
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
  return { status: 'queued', bytesDownloaded: part?.size ?? 0 };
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

/** Whether it can be better after a while: nearly every refusal also means that the account is in use elsewhere. */
function isPassing(error: unknown): boolean {
  if (!(error instanceof RequestFailure)) return false;
  const { kind, status = 0, code } = error;
  if (kind === 'unreadable') return code !== PLAYLIST;
  if (kind !== 'http') return kind === 'connection' || kind === 'timeout';
  return status !== 404 && status !== 410;
}

function messageOf(error: unknown, folder: string): string {
  if (error instanceof RequestFailure && error.kind === 'http') {
    const isGone = error.status === 404 || error.status === 410;
    return hostText(
      isGone ? 'The provider no longer has the file' : 'The provider refused the download ({{status}})',
      { status: error.status ?? '' },
    );
  }
  return fileFailureText(error, folder) ?? redactForLog((error as Error).message);
}
