import { effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { ResolveFn } from '@angular/router';
import { Store } from '@ngrx/store';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { StalkerStore } from '../catalog/stalker.store';

/** Puts the portal that the address names into the store, and logs out of it when nobody uses it any more. */
@Injectable({ providedIn: 'root' })
export class StalkerSourceOpener {
  private readonly portal = inject(StalkerStore);
  private readonly playlists = inject(PlaylistsService);
  private readonly windows = inject(ExternalPlaybackService);
  private readonly store = inject(Store);
  private readonly logger = createLogger('StalkerSourceOpener');
  private readonly openings = createLatestRequestTracker();
  /** Whether any of its pages may be shown. */
  private readonly isVisited = signal(true);

  constructor() {
    effect(() => {
      const playlistId = this.portal.playlistId();
      const playsOutside = this.windows
        .runningSessions()
        .some(({ place }) => place?.source === 'stalker' && place.playlistId === playlistId);
      // Staying logged in would throw out the user's own box.
      if (playlistId && !this.isVisited() && !playsOutside) untracked(() => this.show(undefined));
    });
  }

  /** Never rejects: without a portal in the store, the page says so. */
  async open(playlistId: string): Promise<void> {
    const opening = this.openings.start();
    this.isVisited.set(true);
    if (this.portal.playlistId() === playlistId) return;
    try {
      const playlist = await this.playlists.getPlaylist(playlistId, { raw: false });
      if (!this.openings.isLatest(opening)) return;
      if (!playlist) this.store.dispatch(PlaylistActions.playlistFoundMissing({ playlistId }));
      this.show(playlist);
    } catch (error) {
      this.logger.error('Failed to read a Stalker source:', error);
      if (this.openings.isLatest(opening)) this.show(undefined);
    }
  }

  /** To be called when the pages of portals are left. */
  leave(): void {
    this.openings.start();
    this.isVisited.set(false);
  }

  private show(playlist: PlaylistMeta | undefined): void {
    this.portal.resetSelection();
    // Its place in the desktop database can follow later.
    this.portal.setCurrentPlaylist(playlist);
    void this.portal.loadAllPositions();
  }
}

/** Opens the portal before its pages exist: what they choose in the store then stays. */
export const openStalkerSource: ResolveFn<void> = (route) =>
  inject(StalkerSourceOpener).open(route.paramMap.get('id') ?? '');
