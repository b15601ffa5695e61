import { inject, type Provider } from '@angular/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { type DeleteCleanup, PLAYLIST_DELETE_CLEANUP } from '~/playlists/records/delete-cleanup';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { PwaXtreamDataSource } from './pwa-xtream-data-source';
import { XtreamSqliteDataSource } from './xtream-sqlite-data-source';

/** Chooses once where Xtream accounts are kept. */
export function provideXtreamDataSources(): Provider[] {
  return [
    {
      provide: XtreamDataSource,
      useFactory: (): XtreamDataSource =>
        inject(RuntimeService).supportsXtreamSqliteDataSource
          ? inject(XtreamSqliteDataSource)
          : inject(PwaXtreamDataSource),
    },
    {
      provide: PLAYLIST_DELETE_CLEANUP,
      multi: true,
      useFactory: (): DeleteCleanup => {
        // The desktop database has deleted everything with the source.
        if (inject(RuntimeService).supportsXtreamSqliteDataSource) return async () => undefined;
        const dataSource = inject(XtreamDataSource);
        return (playlistId) => dataSource.deletePlaylist(playlistId);
      },
    },
  ];
}
