/*
 * Holds one list for each playlist and section, along with the account it was read for, and gives
 * it to that account only. A load runs in a worker, gathers the parts and is kept if it is still
 * the one registered in `loads` when it ends. A newer load for another request and forget() both
 * change that entry, which is how they make a late answer void. Outdated lists stay available
 * until a load replaces or confirms them.
 */
import { Injectable } from '@angular/core';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import type { XtreamCategoryRow, XtreamContentRow } from '~common/portals/xtream-records';
import { getBackendUrl } from '~/core/environment';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';
import { hasSameContent } from '~/core/same-content';
import { type FailureRecord, toError } from '~/playlists/storage/worker-answer';
import { webContentId } from '~/playlists/xtream/content-id';
import { XTREAM_SECTIONS, type XtreamSection } from '~/playlists/xtream/sections';
import type { XtreamImportOptions } from '~/playlists/xtream/xtream-data-source';
import { readCategories, type SectionPart, type SectionRequest } from './catalogue-reading';

export interface KeptSection {
  categories: XtreamCategoryRow[];
  titles: XtreamContentRow[];
  /** Shown until a new one has come. */
  isOutdated?: boolean;
}

/** Whose lists they are: a source may be given another account. */
export type CatalogueOwner = Pick<XtreamCredentials, 'serverUrl' | 'username'>;

/**
 * The request serves twice: its content tells whether a caller can join, and its identity tells
 * whether this load is still the current one.
 */
interface Load {
  request: SectionRequest;
  end: Promise<void>;
}

type Answer = SectionPart | { failure: FailureRecord } | 'end';

const LOADING_PHASES = { live: 'loading-live', vod: 'loading-movies', series: 'loading-series' } as const;

/** The catalogues of the web version: fetched by a worker, and kept until the page goes. */
@Injectable({ providedIn: 'root' })
export class MemoryCatalogue {
  private readonly sections = new Map<string, KeptSection & { owner: CatalogueOwner }>();
  private readonly loads = new Map<string, Load>();

  get(playlistId: string, section: XtreamSection, owner: CatalogueOwner): KeptSection | undefined {
    const kept = this.sections.get(keyOf(playlistId, section));
    // The password plays no part, so a changed one keeps the list. Both values are compared as
    // given, without the trimming of requestOf, so get() and load() have to be passed the same
    // spelling.
    const isHis = kept?.owner.serverUrl === owner.serverUrl && kept.owner.username === owner.username;
    return isHis ? kept : undefined;
  }

  /** Who asks for a section that is on its way waits for the same one. */
  load(
    playlistId: string,
    section: XtreamSection,
    credentials: XtreamCredentials,
    options: XtreamImportOptions = {},
  ): Promise<void> {
    const key = keyOf(playlistId, section);
    const request = requestOf(playlistId, section, credentials);
    const running = this.loads.get(key);
    // A caller who joins gets the promise only: the signal and callbacks that count are those of
    // the first caller.
    if (running && hasSameContent(running.request, request)) return running.end;
    // What comes for an account that the source no longer has is dropped.
    const isWanted = (): boolean => this.loads.get(key)?.request === request;
    // A load that is replaced runs on to its end, and only its result is dropped.
    const end = this.fetch(request, options)
      .then((came) => {
        if (isWanted()) this.keep(playlistId, section, credentials, came);
      })
      .finally(() => {
        // A failed load is removed too, so the next call starts afresh. Without the check, an
        // overtaken load would remove the entry of its successor.
        if (isWanted()) this.loads.delete(key);
      });
    // The callbacks above run after this line even if the load fails at once, so they find the
    // entry.
    this.loads.set(key, { request, end });
    return end;
  }

  /** Without the titles, which may take a minute. */
  loadCategories(
    playlistId: string,
    section: XtreamSection,
    credentials: XtreamCredentials,
  ): Promise<XtreamCategoryRow[]> {
    // Runs in the page and keeps nothing, so `sections` and `loads` stay as they are.
    return readCategories(requestOf(playlistId, section, credentials));
  }

  /**
   * The lists stay in place and get() still returns them, now with the mark.
   */
  markOutdated(playlistId: string): void {
    for (const section of XTREAM_SECTIONS) {
      const kept = this.sections.get(keyOf(playlistId, section));
      if (kept) kept.isOutdated = true;
    }
  }

  forget(playlistId: string): void {
    for (const section of XTREAM_SECTIONS) {
      this.sections.delete(keyOf(playlistId, section));
      // Without its entry a running load is no longer wanted, so it cannot bring back the lists of
      // a forgotten playlist.
      this.loads.delete(keyOf(playlistId, section));
    }
  }

  private keep(playlistId: string, section: XtreamSection, owner: CatalogueOwner, came: KeptSection): void {
    // An empty answer to an account with 900 kept titles leaves those 900 and their categories,
    // and clears the mark. On a first load, or for another account, the empty list is stored.
    const kept = this.get(playlistId, section, owner);
    // Servers in trouble send empty lists too.
    if (came.titles.length === 0 && kept) kept.isOutdated = false;
    else this.sections.set(keyOf(playlistId, section), { ...came, owner });
  }

  private async fetch(
    request: SectionRequest,
    { signal, onPhaseChange, onProgress }: XtreamImportOptions,
  ): Promise<KeptSection> {
    const came: KeptSection = { categories: [], titles: [] };
    onPhaseChange?.('loading-categories');
    await readInWorker(request, signal, (part) => {
      // readSection yields the categories before the titles, so their arrival starts the next
      // phase.
      if ('categories' in part) {
        came.categories = part.categories;
        onPhaseChange?.(LOADING_PHASES[request.section]);
        return;
      }
      for (const title of part.titles) {
        // The server's numbers repeat between types, so the id is made from type and number.
        title.id = webContentId(title.type, title.xtream_id);
        came.titles.push(title);
      }
      // With 3001 titles this reports 2500 and then 3001, both of 3001.
      onProgress?.(came.titles.length, part.total);
    });
    return came;
  }
}

function requestOf(
  playlistId: string,
  section: XtreamSection,
  { serverUrl, username, password, userAgent }: XtreamCredentials,
): SectionRequest {
  return {
    // A worker resolves relative addresses against its own.
    backendUrl: new URL(getBackendUrl(), document.baseURI).href,
    playlistId,
    section,
    serverUrl: normalizeXtreamServerUrl(serverUrl),
    username: username.trim(),
    password: password.trim(),
    userAgent,
  };
}

/** Each section has a worker of its own, which gives its memory back at the end. */
async function readInWorker(
  request: SectionRequest,
  signal: AbortSignal | undefined,
  take: (part: SectionPart) => void,
): Promise<void> {
  const worker = new Worker(new URL('./catalogue.worker', import.meta.url), { type: 'module' });
  const end = Promise.withResolvers<void>();
  const cancel = (): void => end.reject(new DOMException('The import was cancelled', 'AbortError'));
  try {
    // A signal that was aborted earlier fires no event any more, so its state is looked at first.
    if (signal?.aborted) cancel();
    signal?.addEventListener('abort', cancel);
    worker.onmessage = ({ data }: MessageEvent<Answer>) => {
      if (data === 'end') end.resolve();
      else if ('failure' in data) end.reject(toError(data.failure));
      else take(data);
    };
    worker.onerror = ({ message }) => end.reject(new Error(message || 'The catalogue worker could not run'));
    worker.postMessage(request);
    // The first outcome counts, since a promise settles once: an abort after the end changes
    // nothing.
    await end.promise;
  } finally {
    // The signal may outlive this load and would go on holding the listener.
    signal?.removeEventListener('abort', cancel);
    // Also stops a worker that is still reading when the load was cancelled.
    worker.terminate();
  }
}

function keyOf(playlistId: string, section: XtreamSection): string {
  return `${playlistId}:${section}`;
}
