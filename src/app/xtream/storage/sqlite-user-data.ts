/*
 * Puts hidden categories, favourites, recent items, playback positions and pinned sources back
 * into the desktop database after a catalogue was loaded anew. The steps run one after another,
 * and an error in one ends the restore before the later ones. The new catalogue has to be stored
 * first, because hidden categories are found again by the provider's numbers among its rows.
 */
import { inject, Injectable } from '@angular/core';
import type { PlaybackPosition } from '~common/players/player-records';
import type { CategoryType } from '~common/portals/xtream-records';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import type { DatabaseOperationOptions } from '~/core/database/database-operation';
import { DatabaseService } from '~/core/database/database.service';
import { PlaybackPositionBridge } from '~/library/positions/playback-position-bridge';
import type { XtreamRestoreState } from '~/playlists/xtream/xtream-data-source';

const CATEGORY_TYPES: readonly CategoryType[] = ['live', 'movies', 'series'];

/** Brings back what the user made of a catalogue that was deleted and loaded anew. Nothing newer is lost by it. */
@Injectable({ providedIn: 'root' })
export class SqliteUserData {
  private readonly database = inject(DatabaseService);
  private readonly positions = inject(PlaybackPositionBridge);

  async restore(
    playlistId: string,
    { hiddenCategories, favorites, recentlyViewed, playbackPositions, sourcePins = [] }: XtreamRestoreState,
    options?: DatabaseOperationOptions,
  ): Promise<void> {
    for (const type of CATEGORY_TYPES) {
      // Split by type because the rows are read for one type at a time.
      const ids = hiddenCategories.filter(({ categoryType }) => categoryType === type).map((c) => c.xtreamId);
      if (ids.length > 0) await this.hide(playlistId, type, new Set(ids));
    }
    await this.database.restoreXtreamUserData(playlistId, favorites, recentlyViewed, options);
    await this.restorePositions(playlistId, playbackPositions);
    // Without parked pins the host is not asked to replace any, so those it has stay.
    if (sourcePins.length === 0) return;
    const pins = sourcePins.map((pin) => ({ ...pin, playlistId, portalType: 'xtream' as const }));
    const { success } = await askDesktopHost('dbReplaceVodSourcePins', playlistId, pins);
    if (!success) throw new Error(`Restoring the pinned sources for "${playlistId}" failed.`);
  }

  private async hide(playlistId: string, type: CategoryType, xtreamIds: Set<number>): Promise<void> {
    const categories = await this.database.getAllXtreamCategories(playlistId, type);
    // Translates the provider's numbers to the new rows. Numbers that the provider no longer has
    // drop out silently, and rows already hidden are not written again.
    const rows = categories.filter(({ xtream_id, hidden }) => !hidden && xtreamIds.has(xtream_id));
    if (rows.length === 0) return;
    const isDone = await this.database.updateCategoryVisibility(
      rows.map(({ id }) => id),
      true,
    );
    if (!isDone) throw new Error(`Restoring category visibility for "${playlistId}" failed.`);
  }

  private async restorePositions(playlistId: string, parked: PlaybackPosition[]): Promise<void> {
    if (parked.length === 0) return;
    const stored = new Map(
      (await this.positions.getAllPlaybackPositions(playlistId)).map((position) => [
        keyOf(position),
        position,
      ]),
    );
    // The newer position wins, and on equal times the stored one stays. The times are compared as
    // text, which needs one common format such as that of toISOString.
    const missing = parked.filter((position) => {
      const { updatedAt = '' } = stored.get(keyOf(position)) ?? {};
      // The second test is for a parked position without a time: "" is not less than "", so it
      // would be lost even where nothing is stored.
      return updatedAt < (position.updatedAt ?? '') || !stored.has(keyOf(position));
    });
    if (missing.length > 0) await this.positions.savePlaybackPositionsBatch(playlistId, missing);
  }
}

function keyOf({ contentType, contentXtreamId }: PlaybackPosition): string {
  // The type belongs to the key, since a film and an episode can share a number: "vod:7" and
  // "episode:7".
  return `${contentType}:${contentXtreamId}`;
}
