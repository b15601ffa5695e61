import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { NoticesService } from '~/core/dialogs/notices.service';
import { hasUrlListChanged } from '~/core/epg-sources/epg-source-urls';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { applyPlaylistPatch } from '~/playlists/records/playlist-patch';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistRefreshActionService } from '~/playlists/refresh/playlist-refresh-action.service';
import { STALKER_PLAYLIST_CONNECTION_EDITOR } from '~/playlists/stalker-connection-editor';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import type { SubmissionOutcome } from '../forms/source-submission';
import { isConnectionChange, isContentOutdated, type SourceChanges } from './source-edit';

/** Stores what was edited of a source. */
@Injectable({ providedIn: 'root' })
export class SourceEditSaver {
  private readonly playlists = inject(PlaylistsService);
  private readonly connections = inject(STALKER_PLAYLIST_CONNECTION_EDITOR);
  private readonly refreshAction = inject(PlaylistRefreshActionService);
  private readonly notices = inject(NoticesService);
  private readonly store = inject(Store);
  private readonly guides = inject(EpgSourcesService);
  private readonly settings = inject(SettingsStore);
  private readonly logger = createLogger('SourceEditSaver');

  /** The record as it is stored: the list of sources may lag behind, for example after a portal has moved. */
  async readStored(source: PlaylistMeta): Promise<PlaylistMeta | undefined> {
    if (sourceTypeOf(source) !== 'm3u') return this.playlists.getPlaylistById(source._id);
    const stored = await this.playlists.getAllPlaylists();
    return stored.find(({ _id }) => _id === source._id);
  }

  /** Rejects when nothing could be stored. `isDialogOpen` tells whether the user still sees the dialog. */
  async save(
    source: PlaylistMeta,
    changes: SourceChanges,
    isDialogOpen: () => boolean,
  ): Promise<SubmissionOutcome> {
    if (isConnectionChange(source, changes)) return this.saveConnection(source, changes, isDialogOpen);
    const patch = { ...changes, _id: source._id };
    const stored = await this.playlists.updatePlaylistMeta(patch);
    if (!stored) return { isDone: false, message: 'HOME.PLAYLISTS.REMOVED' };
    this.store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist: patch, persist: false }));
    // A guide that was switched off is to go at once.
    if (hasUrlListChanged(source.epgUrls, changes.epgUrls))
      this.guides
        .synchronize(this.settings.epgUrl())
        .catch((error: unknown) => this.logger.warn('Could not reconcile the guide sources:', error));
    this.confirm(stored, changes);
    return { isDone: true };
  }

  /** Only a connection that the portal accepts is stored. */
  private async saveConnection(
    source: PlaylistMeta,
    changes: SourceChanges,
    isDialogOpen: () => boolean,
  ): Promise<SubmissionOutcome> {
    // The date also tells that what is known of the account is out of date.
    const edited = applyPlaylistPatch(source, { ...changes, _id: source._id, updateDate: Date.now() });
    const resolution = await this.connections.resolveConnection(edited, source);
    if (resolution.status !== 'resolved') {
      const { message } = resolution;
      if (!isDialogOpen()) this.notices.show(message, { action: 'CLOSE', duration: 8000, error: true });
      return { isDone: false, message };
    }
    const stored = await this.connections.applyResolvedConnection(resolution.playlist, {
      preserveCurrentMetadata: !isDialogOpen(),
    });
    // With the emptied fields, which the stored record no longer has.
    const playlist = { ...changes, ...stored };
    this.store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist, persist: false }));
    this.confirm(stored, {});
    return { isDone: true };
  }

  private confirm(stored: PlaylistMeta, changes: SourceChanges): void {
    const offersRefresh = isContentOutdated(changes) && this.refreshAction.canRefresh(stored);
    this.notices.show(
      'HOME.PLAYLISTS.UPDATE_SUCCESS',
      offersRefresh
        ? { action: 'HOME.PLAYLISTS.REFRESH', onAction: () => void this.refreshAction.refresh(stored) }
        : { duration: 2000 },
    );
  }
}
