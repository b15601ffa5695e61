import { InjectionToken } from '@angular/core';
import { uniqueTrimmed } from '~common/playlists/epg-urls';

/** Gives the guide sources in use by all M3U playlists. */
export const PLAYLIST_EPG_URLS = new InjectionToken<() => Promise<string[]>>('PLAYLIST_EPG_URLS');

export class EpgSourcesReconcileError extends Error {
  override readonly name = 'EpgSourcesReconcileError';

  constructor(cause: unknown) {
    super('Failed to reconcile EPG sources', { cause });
  }
}

/** Without blanks around them, empty ones and repetitions; in the given order. */
export function normalizeUrlList(urls: string | readonly string[] | null | undefined): string[] {
  return uniqueTrimmed(typeof urls === 'string' ? [urls] : urls);
}

/** The guides that may know the channels of an M3U list: first its own, then those for all sources. */
export function guideSourcesOf(
  playlist: { epgUrls?: readonly string[] } | null | undefined,
  globalUrls: readonly string[],
): string[] {
  return uniqueTrimmed([...(playlist?.epgUrls ?? []), ...globalUrls]);
}

/** Whether other sources are named than before; their order does not count. No next list is no change. */
export function hasUrlListChanged(
  previous: string | readonly string[] | null | undefined,
  next: string | readonly string[] | null | undefined,
): boolean {
  if (next == null) return false;
  const before = new Set(normalizeUrlList(previous));
  const after = normalizeUrlList(next);
  return before.size !== after.length || after.some((url) => !before.has(url));
}
