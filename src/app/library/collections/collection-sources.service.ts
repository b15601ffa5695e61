import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { type SourceType, sourceTypeOf } from '~common/playlists/playlist-kind';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { createLogger } from '~/core/logging/logger';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { resolveXtreamContentId } from '~/playlists/xtream/content-id';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { isLockedLibraryItem, stalkerItemPlace } from '../parental-lock/item-lock';
import { ParentalLockService } from '../parental-lock/parental-lock.service';
import type { CollectionLoadRequest, UnifiedCollectionItem } from './collection-item';

export type CollectionScope = Omit<CollectionLoadRequest, 'mode'>;
type Read = (playlist: PlaylistMeta, type: SourceType) => Promise<UnifiedCollectionItem[]>;

/** Where favourites and recent items are collected from, and the lists of those that source records keep. */
@Injectable({ providedIn: 'root' })
export class CollectionSourcesService {
  private readonly playlists = inject(PlaylistsService);
  private readonly xtream = inject(XtreamDataSource);
  private readonly parentalLock = inject(ParentalLockService);
  private readonly runtime = inject(RuntimeService);
  private readonly store = inject(Store);
  private readonly logger = createLogger('CollectionSourcesService');

  /** What is read of one source, or of all; then a source that fails is left out. Locked items always are. */
  async collect(scope: CollectionScope, read: Read): Promise<UnifiedCollectionItem[]> {
    return this.withoutLocked(await this.collectWithLocked(scope, read));
  }

  withoutLocked(items: readonly UnifiedCollectionItem[]): UnifiedCollectionItem[] {
    return items.filter((item) => !this.isLocked(item));
  }

  /** Not to be shown. */
  async collectWithLocked(
    { scope, playlistId, portalType }: CollectionScope,
    read: Read,
  ): Promise<UnifiedCollectionItem[]> {
    const [playlists] = await Promise.all([this.playlists.getAllPlaylists(), this.parentalLock.initialize()]);
    const lists =
      scope === 'playlist' && playlistId
        ? playlists
            .filter(({ _id }) => _id === playlistId)
            .map((playlist) => read(playlist, portalType ?? sourceTypeOf(playlist)))
        : playlists.map((playlist) => this.readOrLeaveOut(playlist, read));
    return (await Promise.all(lists)).flat();
  }

  /** Changes one of the lists as it is stored at that moment. */
  async change<Field extends 'favorites' | 'recentlyViewed'>(
    playlistId: string,
    field: Field,
    change: (stored: NonNullable<PlaylistMeta[Field]>) => NonNullable<PlaylistMeta[Field]>,
  ): Promise<void> {
    const stored = await this.playlists.transformPlaylistMeta(playlistId, (playlist) => ({
      ...playlist,
      [field]: change((playlist[field] ?? []) as NonNullable<PlaylistMeta[Field]>),
    }));
    if (stored) this.publish(stored, field);
    else this.store.dispatch(PlaylistActions.playlistFoundMissing({ playlistId }));
  }

  /** Tells the rest of the program of a list that is stored already. */
  publish(stored: PlaylistMeta | null, field: 'favorites' | 'recentlyViewed'): void {
    if (!stored) return;
    const playlist = { _id: stored._id, [field]: stored[field] };
    this.store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist, persist: false }));
  }

  /** The id by which favourites and history name an Xtream title. */
  async contentIdOf({
    contentId,
    playlistId,
    contentType: type,
    xtreamId,
  }: UnifiedCollectionItem): Promise<number> {
    if (contentId !== undefined) return contentId;
    if (xtreamId === undefined) throw new Error('This title has no id');
    return resolveXtreamContentId(this.xtream, { playlistId, type, xtreamId });
  }

  private async readOrLeaveOut(playlist: PlaylistMeta, read: Read): Promise<UnifiedCollectionItem[]> {
    try {
      return await read(playlist, sourceTypeOf(playlist));
    } catch (error) {
      this.logger.error('A source could not be read:', playlist._id, error);
      return [];
    }
  }

  private isLocked(item: UnifiedCollectionItem): boolean {
    const { sourceType: source, playlistId, groupTitle, stalkerItem, contentType, categoryId } = item;
    switch (source) {
      case 'm3u':
        return isLockedLibraryItem(this.parentalLock, { source, playlistId, groupTitle });
      case 'stalker':
        return isLockedLibraryItem(this.parentalLock, stalkerItemPlace(playlistId, stalkerItem ?? {}));
      case 'xtream':
        // The desktop database leaves out locked items itself, and has category ids of its own.
        return (
          !this.runtime.supportsPortalActivityStorage &&
          isLockedLibraryItem(this.parentalLock, {
            source,
            playlistId,
            type: contentType,
            providerCategoryId: categoryId,
          })
        );
    }
  }
}
