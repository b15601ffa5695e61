import { randomUuid } from '~common/identifiers';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';

/** What a new portal is given; an M3U list is recognised by its address or path, so a portal has neither. */
export type PortalFields = Omit<PlaylistMeta, '_id' | 'url' | 'filePath'>;

/** The record of a new Xtream account or Stalker portal. Blank texts are left out. */
export function newPortalRecord(fields: PortalFields): PlaylistMeta {
  const given = Object.entries(fields)
    .map(([field, value]) => [field, typeof value === 'string' ? value.trim() : value])
    .filter(([, value]) => value !== '' && value != null);
  const now = new Date();
  return {
    title: defaultSourceTitle(fields.serverUrl ?? fields.portalUrl),
    ...Object.fromEntries(given),
    _id: randomUuid(),
    importDate: now.toISOString(),
    lastUsage: now.toISOString(),
    favorites: [],
    recentlyViewed: [],
    autoRefresh: false,
  };
}

/** The name of a source that the user gives none: that of its file or its host. */
export function defaultSourceTitle(origin?: File | string): string {
  if (origin instanceof File) return origin.name;
  return (origin && URL.canParse(origin) && new URL(origin).host) || 'Playlist';
}

/** An account from the address of a list that its provider sent; null when the text is no such address. */
export function readXtreamLink(
  text: string,
): { serverUrl: string; username: string; password: string } | null {
  const link = text.trim();
  if (!URL.canParse(link)) return null;
  const query = new URL(link).searchParams;
  const username = query.get('username')?.trim();
  const password = query.get('password')?.trim();
  if (!username || !password) return null;
  try {
    return { serverUrl: normalizeXtreamServerUrl(link), username, password };
  } catch {
    return null;
  }
}

/** The address in the form `AA:BB:CC:DD:EE:FF`; null when it is none. */
export function normalizeMacAddress(text: string): string | null {
  const pairs = /^[\da-f]{2}(?:[:-]?[\da-f]{2}){5}$/i.test(text.trim()) && text.match(/[\da-f]{2}/gi);
  return pairs ? pairs.join(':').toUpperCase() : null;
}
