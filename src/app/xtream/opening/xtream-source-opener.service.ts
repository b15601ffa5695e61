import { inject, Injectable } from '@angular/core';
import type { ResolveFn } from '@angular/router';
import { Store } from '@ngrx/store';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { XtreamStore } from '../store/xtream.store';
import { buildXtreamPlaylistRecord } from './xtream-playlist-record';

/** Puts the source that the address names into the store. */
@Injectable({ providedIn: 'root' })
export class XtreamSourceOpener {
  private readonly xtream = inject(XtreamStore);
  private readonly playlists = inject(PlaylistsService);
  private readonly store = inject(Store);
  private readonly logger = createLogger('XtreamSourceOpener');
  private readonly openings = createLatestRequestTracker();

  /** Never rejects: without a source in the store, the page says so. */
  async open(playlistId: string): Promise<void> {
    const opening = this.openings.start();
    if (this.xtream.playlistId() === playlistId) return;
    try {
      const playlist = await this.playlists.getPlaylist(playlistId, { raw: false });
      if (!this.openings.isLatest(opening)) return;
      if (!playlist) this.store.dispatch(PlaylistActions.playlistFoundMissing({ playlistId }));
      this.xtream.openPlaylist(playlist ? buildXtreamPlaylistRecord(playlist) : null);
    } catch (error) {
      this.logger.error('Failed to read an Xtream source:', error);
      if (this.openings.isLatest(opening)) this.xtream.openPlaylist(null);
    }
  }
}

/** Opens the source before its pages exist: what they choose in the store then stays. */
export const openXtreamSource: ResolveFn<void> = (route) =>
  inject(XtreamSourceOpener).open(route.paramMap.get('id') ?? '');
