import { inject, Injectable, Injector } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { createSerialQueue } from '~/core/async/request-order';
import { DataService, PLAYLIST_UPDATE } from '~/core/data/data.service';
import { PlaylistRequests } from '../requests/playlist-requests';
import { PlaylistBusyService } from './playlist-busy.service';

/** Refreshes sources, those of a kind one after the other, and shows progress and outcome itself. */
@Injectable({ providedIn: 'root' })
export class PlaylistRefreshActionService {
  private readonly runtime = inject(RuntimeService);
  private readonly busy = inject(PlaylistBusyService);
  private readonly data = inject(DataService);
  private readonly requests = inject(PlaylistRequests);
  private readonly injector = inject(Injector);
  private readonly queues = { m3u: createSerialQueue(), xtream: createSerialQueue() };

  /** Reads signals. */
  canRefresh(playlist: PlaylistMeta | null | undefined): playlist is PlaylistMeta {
    if (!playlist || this.busy.isBusy(playlist._id)) return false;
    switch (sourceTypeOf(playlist)) {
      case 'xtream':
        return this.runtime.supportsXtreamSqliteDataSource;
      // Its catalogue is asked for page by page and never stored.
      case 'stalker':
        return false;
      case 'm3u':
        return Boolean(playlist.url || (playlist.filePath && this.runtime.isDesktopShell));
    }
  }

  async refresh(playlist: PlaylistMeta | null | undefined): Promise<void> {
    if (!this.canRefresh(playlist)) return;
    const release = this.busy.mark([playlist._id]);
    try {
      if (playlist.serverUrl) await this.queues.xtream(() => this.refreshXtream(playlist));
      else await this.queues.m3u(() => this.refreshM3u(playlist));
    } finally {
      release();
    }
  }

  private async refreshXtream(playlist: PlaylistMeta): Promise<void> {
    const { XtreamRefreshFlowService } = await import('~/xtream/refresh/xtream-refresh-flow.service');
    const flow = this.injector.get(XtreamRefreshFlowService);
    await flow.refresh(playlist);
  }

  private async refreshM3u(playlist: PlaylistMeta): Promise<void> {
    if (this.runtime.isDesktopShell) return this.requests.refresh(playlist);
    const { _id: id, title = '', url = '', userAgent } = playlist;
    return this.data.sendIpcEvent(PLAYLIST_UPDATE, { id, title, url, userAgent });
  }
}
