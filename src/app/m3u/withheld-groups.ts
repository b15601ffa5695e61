import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import { WITHHOLD_ALL, type WithheldIds } from '~/library/parental-lock/lock-map';
import type { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { GLOBAL_FAVORITES_ID } from '~/playlists/channels/global-favorites';

type Lock = Pick<ParentalLockService, 'active' | 'withholdsEverything' | 'lockedGroupTitles'>;

/** Without those of the groups that the user has hidden. */
export function withoutHiddenGroups(
  channels: readonly M3uChannel[],
  playlist: Pick<PlaylistMeta, 'hiddenGroupTitles'> | null,
): readonly M3uChannel[] {
  const hidden = new Set(playlist?.hiddenGroupTitles);
  return hidden.size === 0 ? channels : channels.filter(({ group }) => !hidden.has(group.title));
}

const NO_GROUPS: WithheldIds = new Set<string | number>();

/**
 * The titles of the groups of an M3U list that the parental lock withholds now. Their channels are to be left out of
 * everything that shows or chooses channels. Reads signals.
 */
export function withheldGroupTitles(lock: Lock, playlistId: string | null): WithheldIds {
  if (!lock.active() || playlistId === null) return NO_GROUPS;
  // The favourites of all lists don't tell which list a group belongs to.
  if (lock.withholdsEverything() || playlistId === GLOBAL_FAVORITES_ID) return WITHHOLD_ALL;
  return new Set<string | number>(lock.lockedGroupTitles(playlistId));
}
