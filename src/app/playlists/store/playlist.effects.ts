/*
 * Carries the changes of the list into the storage, and reads them back from it. The reducer has
 * already applied an action when the effects receive it, so the page shows a change before it is
 * written. When the write fails, the user is told, and the stored record is read again and put
 * back into the list with playlistAdded. Errors are caught inside each operation, because one that
 * reached the action stream would end that subscription. A record that turns out to be gone leaves
 * the list by an action of its own.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Actions, createEffect, ofType } from '@ngrx/effects';
import { Store } from '@ngrx/store';
import { filter, map, mergeMap, switchMap } from 'rxjs';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { NoticesService } from '~/core/dialogs/notices.service';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { storageFailureKey } from '~/core/storage/storage-failure-key';
import { withFavoriteChannel } from '../records/playlist-lists';
import { PlaylistsService } from '../records/playlists.service';
import { ChannelActions, FavoritesActions, PlaylistActions } from './playlist.actions';
import { selectActivePlaylist, selectActivePlaylistId, selectChannels } from './playlist.selectors';

/** Loads, stores and removes sources when the list changes. */
@Injectable()
export class PlaylistEffects {
  private readonly logger = createLogger('PlaylistEffects');
  private readonly actions = inject(Actions);
  private readonly store = inject(Store);
  private readonly playlists = inject(PlaylistsService);
  private readonly settings = inject(SettingsStore);
  private readonly epgSources = inject(EpgSourcesService);
  private readonly notices = inject(NoticesService);
  private readonly router = inject(Router);

  /**
   * These signals are read while an effect runs, so they give the state after the reducer has
   * handled the action.
   */
  private readonly activePlaylist = this.store.selectSignal(selectActivePlaylist);
  private readonly activePlaylistId = this.store.selectSignal(selectActivePlaylistId);
  private readonly channels = this.store.selectSignal(selectChannels);

  readonly loadPlaylists = createEffect(() =>
    this.actions.pipe(
      ofType(PlaylistActions.loadPlaylists),
      switchMap(async () => {
        // Both outcomes become an action, so the effect can answer a later attempt. A new load
        // also makes the result of one still running irrelevant.
        try {
          const playlists = await this.playlists.getAllPlaylists();
          return PlaylistActions.loadPlaylistsSuccess({ playlists });
        } catch (error) {
          this.logger.error('Failed to load the sources:', error);
          // Storage errors with a text of their own name it; the others get the general one.
          const reason = storageFailureKey(error) ?? 'STARTUP.FAILED_DETAIL';
          return PlaylistActions.loadPlaylistsFailure({ reason });
        }
      }),
    ),
  );

  readonly reconcileGuide = createEffect(
    () =>
      this.actions.pipe(
        ofType(PlaylistActions.loadPlaylistsSuccess),
        mergeMap(async () => {
          // The settings are loaded before the guide sources are reconciled. A failed
          // reconciliation is only logged, as the list is usable without it.
          await this.settings.loadSettings();
          await this.epgSources
            .retryFailedReconciliation()
            .catch((error: unknown) => this.logger.warn('Could not reconcile the guide sources:', error));
        }),
      ),
    { dispatch: false },
  );

  /**
   * Leaving `persist` out means storing; only an explicit false keeps a change in the store alone,
   * as showRefreshedChannels needs for data it has just read.
   */
  readonly storePlaylistMeta = createEffect(
    () =>
      this.actions.pipe(
        ofType(PlaylistActions.updatePlaylistMeta),
        filter(({ persist }) => persist !== false),
        mergeMap(({ playlist }) => this.change(playlist._id, this.playlists.updatePlaylistMeta(playlist))),
      ),
    { dispatch: false },
  );

  /** Stores the one change, not the list of this window: another one may have changed it too. */
  readonly storeFavorite = createEffect(
    () =>
      this.actions.pipe(
        ofType(FavoritesActions.updateFavorites),
        mergeMap(async ({ channel }) => {
          const playlist = this.activePlaylist();
          if (!playlist) return;
          const { _id: playlistId, favorites } = playlist;
          // The reducer has toggled the star already, so this is the wanted state, not the one to
          // reverse. After a click on a channel without a star it is true, and the storage adds
          // the channel.
          const isFavorite = favorites?.includes(channel.url) ?? false;
          // Works on the stored favourites: with A on the page, and A and B in the storage,
          // starring C stores A, B and C.
          const change = (stored: PlaylistMeta): PlaylistMeta => ({
            ...stored,
            favorites: withFavoriteChannel(stored.favorites ?? [], channel, isFavorite),
          });
          const write = this.playlists.transformPlaylistMeta(playlistId, change);
          // There are three answers: the record when it was stored, null when the source no longer
          // exists, and undefined after a failure that `change` has reported already.
          const stored = await this.change(playlistId, write);
          if (stored) this.notices.show('CHANNELS.FAVORITES_UPDATED', { duration: 2000 });
          else if (stored === null) this.store.dispatch(PlaylistActions.playlistFoundMissing({ playlistId }));
        }),
      ),
    { dispatch: false },
  );

  /**
   * Replaces the stored favourites with the given list. Hydrate Favorites is left out here, as it
   * brings what the storage holds already.
   */
  readonly storeFavorites = createEffect(
    () =>
      this.actions.pipe(
        ofType(FavoritesActions.setFavorites),
        mergeMap(async ({ channelIds }) => {
          const id = this.activePlaylist()?._id;
          if (id) await this.change(id, this.playlists.setFavorites(id, channelIds));
        }),
      ),
    { dispatch: false },
  );

  /** The open list gets its new channels after a refresh. */
  readonly showRefreshedChannels = createEffect(() =>
    this.actions.pipe(
      ofType(PlaylistActions.updateManyPlaylists),
      map(({ playlists }) => playlists.find(({ _id }) => _id === this.activePlaylistId())?._id),
      filter((id) => id !== undefined && this.channels().length > 0),
      switchMap((id = '') =>
        this.playlists.getPlaylist(id, { raw: false }).catch((error: unknown) => {
          // Caught on the read itself, so that the effect goes on with the next refresh. The
          // undefined is filtered out below and the old channels stay. A result is also dropped
          // when another source has become active during the read.
          this.logger.error('Failed to read the refreshed channels:', error);
          return undefined;
        }),
      ),
      filter((playlist) => playlist !== undefined),
      filter(({ _id }) => _id === this.activePlaylistId()),
      mergeMap(({ _id, favorites, recentlyViewed, playlist }) => [
        ChannelActions.setChannels({ channels: playlist?.items ?? [] }),
        // With what the user changed while the list was read.
        PlaylistActions.updatePlaylistMeta({ playlist: { _id, favorites, recentlyViewed }, persist: false }),
      ]),
    ),
  );

  /**
   * The channels come with the action, so nothing is read or stored. A list without items empties
   * the channels shown.
   */
  readonly showTemporaryChannels = createEffect(() =>
    this.actions.pipe(
      ofType(PlaylistActions.handleAddingPlaylistByUrl),
      map(({ playlist }) => ChannelActions.setChannels({ channels: playlist.playlist?.items ?? [] })),
    ),
  );

  readonly removePlaylist = createEffect(
    () =>
      this.actions.pipe(
        ofType(PlaylistActions.removePlaylist),
        mergeMap(async ({ playlistId }) => {
          // The source has left the list by now, so success needs only a notice, while a failure
          // has to put it back. It returns at the end of the list and is not selected again.
          try {
            await this.playlists.deletePlaylist(playlistId);
            this.notices.show('HOME.PLAYLISTS.REMOVE_DIALOG.SUCCESS', { duration: 2000 });
          } catch (error) {
            this.logger.error('Failed to delete a source:', error);
            this.showError('HOME.PLAYLISTS.REMOVE_DIALOG.FAILED');
            await this.bringBack(playlistId);
          }
        }),
      ),
    { dispatch: false },
  );

  readonly takeMissingOffTheList = createEffect(() =>
    this.actions.pipe(
      ofType(PlaylistActions.playlistFoundMissing),
      map(({ playlistId }) => {
        this.showError('HOME.PLAYLISTS.REMOVED');
        // Its pages may only be about to open.
        const address = this.router.currentNavigation()?.finalUrl?.toString() ?? this.router.url;
        // Compares whole segments: /x/abc?tab=1 splits into x, abc and tab=1, so the id abc
        // matches but ab does not. A page of another source stays open.
        if (address.split(/[/?#]/).includes(playlistId)) void this.router.navigate(['/workspace/sources']);
        // Takes the source off the list without a deletion, which Remove Playlist would start.
        return PlaylistActions.playlistRemovalCommitted({ playlistId });
      }),
    ),
  );

  /** The list shows a source as it is stored, also when it could not be deleted. */
  private async bringBack(playlistId: string): Promise<void> {
    try {
      // If the source is not in the storage either, nothing is dispatched and the list stays as it
      // is.
      const playlist = (await this.playlists.getAllPlaylists()).find(({ _id }) => _id === playlistId);
      if (playlist) this.store.dispatch(PlaylistActions.playlistAdded({ playlist }));
    } catch (error) {
      // Not thrown on: the callers are already dealing with a first failure and have told the
      // user.
      this.logger.error('Failed to read the source again:', error);
    }
  }

  /**
   * Stores a change that the page shows already. After a failure, which the user is told, the page shows it no more, and
   * the answer is undefined.
   */
  private async change(
    playlistId: string,
    write: Promise<PlaylistMeta | null>,
  ): Promise<PlaylistMeta | null | undefined> {
    try {
      // The await is needed: returning the bare promise would let its rejection pass by the catch
      // below.
      return await write;
    } catch (error) {
      this.logger.error('Failed to store a change of a source:', error);
      this.showError(storageFailureKey(error) ?? 'HOME.PLAYLISTS.UPDATE_FAILED');
      // Awaited, so the stored record is back in the list before the caller gets its answer.
      await this.bringBack(playlistId);
      return undefined;
    }
  }

  private showError(key: string): void {
    this.notices.show(key, { action: 'CLOSE', duration: 5000, error: true });
  }
}
