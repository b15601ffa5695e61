import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { type SourceType, sourceTypeOf } from '~common/playlists/playlist-kind';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { storageFailureKey } from '~/core/storage/storage-failure-key';
import { PlaylistsService } from '../records/playlists.service';
import type { NewM3uSource } from '../storage/playlist-storage';
import { PlaylistActions } from '../store/playlist.actions';
import { selectAllPlaylists } from '../store/playlist.selectors';

const PAGES: Record<SourceType, string> = { m3u: 'playlists', xtream: 'xtreams', stalker: 'stalker' };

/** Stores a new source and opens it. */
@Injectable({ providedIn: 'root' })
export class PlaylistImportService {
  private readonly logger = createLogger('PlaylistImportService');
  private readonly playlists = inject(PlaylistsService);
  private readonly settings = inject(SettingsStore);
  private readonly store = inject(Store);
  private readonly notices = inject(NoticesService);
  private readonly router = inject(Router);

  /** Takes an Xtream account or a Stalker portal. Shows a failure itself and answers false. */
  async add(portal: PlaylistMeta): Promise<boolean> {
    try {
      await this.playlists.addPlaylist(portal);
    } catch (error) {
      this.logger.error('Failed to store a new source:', error);
      const text = storageFailureKey(error) ?? 'HOME.SOURCE_FORM.ADD_FAILED';
      this.notices.show(text, { action: 'CLOSE', duration: 5000, error: true });
      return false;
    }
    return this.open(portal);
  }

  /**
   * Takes an M3U list. Rejects when it cannot be read or stored: the caller says why. A list that is no longer wanted
   * when it is there goes again.
   */
  async addM3u(source: NewM3uSource, isWanted: () => boolean = () => true): Promise<boolean> {
    const playlist = await this.playlists.importPlaylist(source, this.settings.getTrustOptions());
    if (isWanted()) return this.open(playlist);
    await this.playlists.deletePlaylist(playlist._id);
    return false;
  }

  private async open(added: PlaylistMeta): Promise<true> {
    const playlist = await this.withOwnTitle(added);
    this.store.dispatch(PlaylistActions.playlistAdded({ playlist }));
    this.notices.show('HOME.SOURCE_FORM.ADDED', { duration: 2000 });
    void this.router.navigate(['/workspace', PAGES[sourceTypeOf(playlist)], playlist._id]);
    return true;
  }

  /** Two accounts of one provider are both called after its host. Nobody could tell which of them to remove. */
  private async withOwnTitle(playlist: PlaylistMeta): Promise<PlaylistMeta> {
    const { _id, title } = playlist;
    const taken = this.store
      .selectSignal(selectAllPlaylists)()
      .map((other) => other.title);
    if (!title || !taken.includes(title)) return playlist;
    let number = 2;
    while (taken.includes(`${title} (${number})`)) number++;
    const renamed = this.playlists.updatePlaylistMeta({ _id, title: `${title} (${number})` });
    return (await renamed.catch(() => null)) ?? playlist;
  }
}
