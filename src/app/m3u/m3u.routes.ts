/*
 * Builds the routes below one M3U list, with a shared session around them. An empty path leads to
 * "all", the two collections load their page on demand, and other single segments go to the live
 * page as its view.
 */
import type { Route, Routes } from '@angular/router';
import { provideRouteSession } from '~/navigation/route-session';
import { VideoPlayerComponent } from './live/video-player.component';
import { M3uWorkspaceRouteSession } from './m3u-route-session';

/** The pages below an M3U list. */
export function createM3uWorkspaceRoutes(): Routes {
  // The router takes the first match, so favorites and recent have to stand before ":view", which
  // would otherwise catch them.
  return [
    {
      path: '',
      // One session for all pages: going from one to another reads nothing again.
      providers: [provideRouteSession(M3uWorkspaceRouteSession)],
      children: [
        { path: '', pathMatch: 'full', redirectTo: 'all' },
        collectionRoute('favorites'),
        collectionRoute('recent'),
        { path: ':view', component: VideoPlayerComponent },
      ],
    },
  ];
}

function collectionRoute(mode: 'favorites' | 'recent'): Route {
  return {
    path: mode,
    data: { mode, portalType: 'm3u' },
    // Imported on the first visit, so the collection page is not loaded with the live page.
    loadComponent: () =>
      import('~/collections/page/unified-collection-page.component').then(
        (m) => m.UnifiedCollectionPageComponent,
      ),
  };
}
