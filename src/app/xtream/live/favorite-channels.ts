/*
 * Holds the ids of the open source's favourite live channels in one signal, so that lists asking
 * about a row all get the same answer. An effect empties and reads the set again when another
 * source is opened or the version of the completed titles changes. A toggle goes through the store
 * first, and the set follows what the store answers. Both paths wait for storage, so both check
 * afterwards that the same source is still open.
 */
import { effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { storageFailureKey } from '~/core/storage/storage-failure-key';
import { CompletedTitles } from '~/playlists/xtream/completed-titles';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { XtreamStore } from '../store/xtream.store';

/** The stars of the open source's channels, the same in all lists of the page. */
@Injectable()
export class XtreamFavoriteChannels {
  private readonly store = inject(XtreamStore);
  private readonly dataSource = inject(XtreamDataSource);
  private readonly notices = inject(NoticesService);
  private readonly logger = createLogger('XtreamFavoriteChannels');
  private readonly ids = signal<ReadonlySet<number>>(new Set());

  constructor() {
    const titles = inject(CompletedTitles);
    effect(() => {
      const playlistId = this.store.playlistId();
      // Read just to make the effect run again when the version changes.
      titles.version();
      untracked(() => {
        // Emptied before the read, so that stars of the earlier source do not stand on channels
        // that happen to have the same ids.
        this.ids.set(new Set());
        if (playlistId) void this.load(playlistId);
      });
    });
  }

  has({ xtream_id }: XtreamContentRow): boolean {
    return this.ids().has(xtream_id);
  }

  async toggle({ xtream_id: xtreamId }: XtreamContentRow): Promise<void> {
    const playlistId = this.store.playlistId();
    if (!playlistId) return;
    try {
      const isFavorite = await this.store.toggleFavorite({ playlistId, type: 'live', xtreamId });
      // Ids are unique within a source only, so a late answer must not mark a channel of the
      // source opened meanwhile.
      if (playlistId !== this.store.playlistId()) return;
      this.ids.update((before) => {
        // A signal compares by reference: changing the old set in place would not redraw the
        // stars.
        const ids = new Set(before);
        if (isFavorite) ids.add(xtreamId);
        else ids.delete(xtreamId);
        return ids;
      });
    } catch (error) {
      this.logger.error('Failed to change a favourite:', error);
      this.notices.show(storageFailureKey(error) ?? 'STORAGE.REFUSED', { error: true });
    }
  }

  private async load(playlistId: string): Promise<void> {
    try {
      const favorites = await this.dataSource.getFavorites(playlistId);
      // A slow read of a source that has been left would otherwise replace the stars of the new
      // one.
      if (playlistId !== this.store.playlistId()) return;
      const channels = favorites.filter(({ type }) => type === 'live');
      this.ids.set(new Set(channels.map(({ xtream_id }) => xtream_id)));
    } catch (error) {
      // The set stays empty then, and the user gets no notice, unlike after a failed toggle.
      this.logger.warn('Failed to read the favourite channels:', error);
    }
  }
}
