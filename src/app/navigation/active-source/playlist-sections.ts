/*
 * Reads from an address which source and section are open, and picks the section to open when the
 * user switches to another source. The section of each address is remembered in local storage, per
 * source and per kind of source, and `targetSection` falls back on that memory when the current
 * section has no match. Storage is read anew and checked on each use, so values of a wrong shape
 * are dropped rather than passed on.
 */
import { readLocalJson, writeLocalJson } from '~/core/storage/local-storage';
import { WORKSPACE_PROVIDERS, type WorkspaceProvider } from '../workspace-route';

/** What an address says about the open source. Pages of none have no more than a section: favourites or history. */
export interface PlaylistRouteContext {
  inWorkspace: boolean;
  /**
   * Set together with `playlistId`: both are null when the address names no source.
   */
  provider: WorkspaceProvider | null;
  playlistId: string | null;
  /**
   * Taken from the address as it stands, so it may be one that the provider doesn't have.
   */
  section: string | null;
}

/** The sections last opened: for each kind of source, and for each source. */
interface SectionMemory {
  providers: Partial<Record<WorkspaceProvider, string>>;
  playlists: Record<string, { provider: WorkspaceProvider; section: string; updatedAt: number }>;
}

const KEY = 'playlist-switcher:last-sections:v2';

/**
 * A section that is not listed for its provider, and has no counterpart there, is neither
 * remembered nor offered as a target.
 */
const SECTIONS: Record<WorkspaceProvider, string[]> = {
  xtreams: ['live', 'vod', 'series', 'favorites', 'recent', 'search', 'recently-added', 'downloads'],
  stalker: ['itv', 'vod', 'series', 'favorites', 'recent', 'search', 'downloads'],
  playlists: ['all', 'groups', 'favorites', 'recent'],
};

/** What comes closest to a section that only other kinds of sources have. */
const COUNTERPARTS = new Map([
  ['xtreams/itv', 'live'],
  ['stalker/live', 'itv'],
  ['stalker/recently-added', 'recent'],
]);

export function readPlaylistRouteContext(url: string): PlaylistRouteContext {
  // The prefix is optional. `/workspace/stalker/s1/itv` gives `stalker`, `s1` and `itv`, while
  // `/workspace/sources` matches with `workspace` as the provider, which the next line turns down.
  const [, provider, playlistId = null, section = null] =
    /^(?:\/workspace)?\/(\w+)\/([^/?#]+)(?:\/([^/?#]+))?/.exec(url) ?? [];
  const known = WORKSPACE_PROVIDERS.find((name) => name === provider);
  const [, ofAllSources = null] = /^\/workspace\/global-(favorites|recent)\b/.exec(url) ?? [];
  return {
    inWorkspace: /^\/workspace(?:[/?#]|$)/.test(url),
    ...(known
      ? { provider: known, playlistId, section }
      : { provider: null, playlistId: null, section: ofAllSources }),
  };
}

/** The section by which this kind of source has it, or null. */
function normalizePlaylistSection(provider: WorkspaceProvider, section: string | null): string | null {
  // A null section builds a key such as `stalker/null`, which matches nothing, and so comes out as
  // null.
  const counterpart = COUNTERPARTS.get(`${provider}/${section}`) ?? section;
  return SECTIONS[provider].find((known) => known === counterpart) ?? null;
}

/** The section to open when the user goes from a section of one source to another source. */
export function targetSection(
  provider: WorkspaceProvider,
  playlistId: string,
  currentSection: string | null,
): string {
  // The open section wins over the remembered ones, if need be by its counterpart: `itv` becomes
  // `live` for `xtreams`.
  const sameSection = normalizePlaylistSection(provider, currentSection);
  if (sameSection) return sameSection;
  // With `vod` open, for example, a playlist shows `all` without asking the memory, which counts
  // for playlists only when no section is open.
  if (provider === 'playlists' && currentSection) return 'all';

  const { playlists, providers } = readSectionMemory();
  const last = playlists[playlistId];
  // An entry noted under another provider is ignored. Then the last section of the kind is tried,
  // and a fixed one is the last resort. Remembered names are checked against the list again, since
  // storage may hold others.
  return (
    (last?.provider === provider && normalizePlaylistSection(provider, last.section)) ||
    normalizePlaylistSection(provider, providers[provider] ?? null) ||
    (provider === 'playlists' ? 'all' : 'vod')
  );
}

/**
 * Notes the section in its listed form. An unknown one returns early, so the earlier memory stays
 * as it is.
 */
export function rememberSection({ provider, playlistId, section }: PlaylistRouteContext): void {
  const known = provider && normalizePlaylistSection(provider, section);
  if (!known) return;
  const memory = readSectionMemory();
  memory.providers[provider] = known;
  if (playlistId) memory.playlists[playlistId] = { provider, section: known, updatedAt: Date.now() };
  writeLocalJson(KEY, memory);
}

/** Forgets the sections of sources that are gone. */
export function pruneSectionMemory(playlistIds: string[]): void {
  const { providers, playlists } = readSectionMemory();
  const remembered = Object.entries(playlists);
  const kept = remembered.flatMap(([id, entry]) => {
    const section = normalizePlaylistSection(entry.provider, entry.section);
    // An entry goes also when its section is not a listed one, even if its source is still there.
    return section && playlistIds.includes(id) ? [[id, { ...entry, section }] as const] : [];
  });
  // Written only when an entry has dropped out, so repeated calls with the same sources don't
  // touch storage.
  if (kept.length < remembered.length)
    writeLocalJson(KEY, { providers, playlists: Object.fromEntries(kept) });
}

/**
 * Rebuilds the memory entry by entry, keeping those with a known provider and a text as section; a
 * stored value of another shape gives two empty maps.
 */
function readSectionMemory(): SectionMemory {
  const stored = recordOf(readLocalJson(KEY));
  const storedProviders = recordOf(stored['providers']);
  const providers = WORKSPACE_PROVIDERS.flatMap((provider) => {
    const section = storedProviders[provider];
    return typeof section === 'string' ? [[provider, section]] : [];
  });
  const playlists = Object.entries(recordOf(stored['playlists'])).flatMap(([id, value]) => {
    const { provider, section, updatedAt } = recordOf(value);
    const known = WORKSPACE_PROVIDERS.find((name) => name === provider);
    if (!id || !known || typeof section !== 'string') return [];
    const time = typeof updatedAt === 'number' ? updatedAt : Date.now();
    return [[id, { provider: known, section, updatedAt: time }]];
  });
  return { providers: Object.fromEntries(providers), playlists: Object.fromEntries(playlists) };
}

/**
 * An array passes as well, but `[]` has none of the names looked up and so reads as an empty
 * memory.
 */
function recordOf(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
}
