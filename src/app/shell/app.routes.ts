/*
 * Maps each address to a page or a set of child routes that is fetched on first use. Almost
 * everything lies under 'workspace', so the shell component surrounds those pages. For one
 * navigation the router follows redirects first, then asks the guards, then runs the resolver, and
 * loads page components last. The order of entries matters, because the first one that fits is
 * taken.
 */
import type { Route, Routes } from '@angular/router';
import {
  dashboardEnabledGuard,
  desktopOnlyGuard,
  recordingsSupportedGuard,
  redirectToInitialWorkspacePath,
  settingsReadyResolver,
} from './route-guards';

// Compared in this file, or the production build would hold the development pages.
declare const TIVOX_BUILD: string;

/**
 * An empty path fits the beginning of every address, so its redirects need pathMatch 'full'. '/'
 * goes to 'workspace', and the empty child there picks the start page. '**' fits everything and
 * has to stay last.
 */
export const APP_ROUTES: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'workspace' },
  {
    path: 'workspace',
    // The shell appears only after settingsReady has resolved, but redirects and guards of the
    // children run before that and can't count on it. Moving between child pages doesn't run the
    // resolver again, as the parameters of this route stay the same.
    loadComponent: () =>
      import('~/workspace/shell/workspace-shell.component').then((m) => m.WorkspaceShellComponent),
    data: { layout: 'workspace' },
    resolve: { settingsReady: settingsReadyResolver },
    children: [
      { path: '', pathMatch: 'full', redirectTo: redirectToInitialWorkspacePath },
      {
        path: 'dashboard',
        canActivate: [dashboardEnabledGuard],
        loadComponent: () =>
          import('~/dashboard/workspace-dashboard-rails.component').then(
            (m) => m.WorkspaceDashboardRailsComponent,
          ),
      },
      {
        path: 'sources',
        loadComponent: () =>
          import('~/sources/page/workspace-sources.component').then((m) => m.WorkspaceSourcesComponent),
      },
      {
        path: 'playlists/:id',
        loadChildren: () => import('~/m3u/m3u.routes').then((m) => m.createM3uWorkspaceRoutes()),
      },
      {
        path: 'xtreams/:id',
        loadChildren: () => import('~/xtream/xtream.routes').then((m) => m.createXtreamRoutes()),
      },
      {
        path: 'stalker/:id',
        loadChildren: () => import('~/stalker/routes/stalker-routes').then((m) => m.createStalkerRoutes()),
      },
      globalCollectionRoute('favorites'),
      globalCollectionRoute('recent'),
      {
        path: 'browse',
        loadComponent: () => import('~/collections/browse/browse.component').then((m) => m.BrowseComponent),
      },
      {
        path: 'downloads/recording/:recordingId',
        canActivate: [recordingsSupportedGuard],
        // Stands before 'downloads', which also fits the beginning of this address and would be
        // tried first.
        loadComponent: () =>
          import('~/downloads/recordings/recording-detail.component').then((m) => m.RecordingDetailComponent),
      },
      {
        path: 'downloads',
        canActivate: [desktopOnlyGuard],
        // Child routes are fetched while the address is matched, thus before desktopOnlyGuard
        // answers.
        loadChildren: () => import('~/downloads/downloads.routes').then((m) => m.DOWNLOADS_ROUTES),
      },
      {
        path: 'search',
        data: { isGlobalSearch: true },
        canActivate: [desktopOnlyGuard],
        loadComponent: () =>
          import('~/xtream/search/search-results.component').then((m) => m.SearchResultsComponent),
      },
      {
        path: 'settings',
        loadChildren: () => import('~/settings/settings.routes').then((m) => m.SETTINGS_ROUTES),
      },
    ],
  },
  { path: 'settings', pathMatch: 'full', redirectTo: '/workspace/settings' },
  ...(TIVOX_BUILD !== 'production'
    ? [
        {
          path: 'dev',
          // In a production build the array spread here is empty, so 'dev' falls through to '**'.
          loadChildren: () => import('~/development/development.routes').then((m) => m.DEVELOPMENT_ROUTES),
        },
      ]
    : []),
  { path: '**', redirectTo: '/' },
];

/**
 * 'recent' gives the path 'global-recent' with the data { mode: 'recent' }. It must remain a
 * function declaration: APP_ROUTES calls it further up while the module loads, and a const would
 * not be set yet.
 */
function globalCollectionRoute(mode: 'favorites' | 'recent'): Route {
  return {
    path: `global-${mode}`,
    data: { mode },
    loadComponent: () =>
      import('~/collections/routes/global-collection-route.component').then(
        (m) => m.GlobalCollectionRouteComponent,
      ),
  };
}
