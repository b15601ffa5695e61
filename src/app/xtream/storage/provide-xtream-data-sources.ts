/*
 * Provides the Xtream data source as a lazy service over one of two implementations, and registers
 * a cleanup that passes deleted playlists on to it. Both providers meet in the XtreamDataSource
 * token, so the cleanup reaches whichever one was chosen.
 */
import { inject, Injector, type Provider } from '@angular/core';
import { createLazyService } from '~/core/async/lazy-service';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { type DeleteCleanup, PLAYLIST_DELETE_CLEANUP } from '~/playlists/records/delete-cleanup';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';

/** Chooses once where Xtream accounts are kept. What keeps them is loaded when somebody asks for it. */
export function provideXtreamDataSources(): Provider[] {
  return [
    {
      provide: XtreamDataSource,
      useFactory: (): XtreamDataSource => {
        // inject() works only while the factory runs. The loaders run later, so they need the
        // injector in hand.
        const injector = inject(Injector);
        return createLazyService<XtreamDataSource>(
          inject(RuntimeService).supportsXtreamSqliteDataSource
            ? async () => injector.get((await import('./xtream-sqlite-data-source')).XtreamSqliteDataSource)
            : async () => injector.get((await import('./pwa-xtream-data-source')).PwaXtreamDataSource),
        );
      },
    },
    {
      provide: PLAYLIST_DELETE_CLEANUP,
      multi: true,
      // Added to the other cleanups under this token, because of `multi`.
      useFactory: (): DeleteCleanup => {
        const dataSource = inject(XtreamDataSource);
        return (playlistId) => dataSource.deletePlaylist(playlistId);
      },
    },
  ];
}
