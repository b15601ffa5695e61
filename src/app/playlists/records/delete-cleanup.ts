import { InjectionToken } from '@angular/core';
import { createLogger } from '~/core/logging/logger';

export type DeleteCleanup = (playlistId: string) => Promise<unknown>;

/** Removes what others keep for a source, after the source itself was deleted. There are several of these. */
export const PLAYLIST_DELETE_CLEANUP = new InjectionToken<DeleteCleanup[]>('PLAYLIST_DELETE_CLEANUP');

const logger = createLogger('PlaylistsService');

/** Runs all of them at once and gives the number of those that failed; the source is gone all the same. */
export async function runDeleteCleanup(
  cleanups: readonly DeleteCleanup[],
  playlistId: string,
): Promise<number> {
  const outcomes = await Promise.allSettled(cleanups.map(async (cleanup) => cleanup(playlistId)));
  const failures = outcomes.filter((outcome) => outcome.status === 'rejected');
  for (const { reason } of failures) {
    logger.error('Playlist cleanup failed after playlist deletion:', reason);
  }
  return failures.length;
}
