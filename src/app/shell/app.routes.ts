import type { Routes } from '@angular/router';
import { HAS_DEVELOPMENT_PAGES } from '~/core/environment';
import { redirectToInitialWorkspacePath, settingsReadyResolver } from './route-guards';

/** Pages that are not built yet have no route here; `AVAILABLE_PAGES` names those that are. */
export const APP_ROUTES: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'workspace' },
  {
    path: 'workspace',
    loadComponent: () =>
      import('~/workspace/shell/workspace-shell.component').then((m) => m.WorkspaceShellComponent),
    data: { layout: 'workspace' },
    resolve: { settingsReady: settingsReadyResolver },
    children: [
      { path: '', pathMatch: 'full', redirectTo: redirectToInitialWorkspacePath },
      {
        path: 'sources',
        loadComponent: () =>
          import('~/sources/page/workspace-sources.component').then((m) => m.WorkspaceSourcesComponent),
      },
    ],
  },
  { path: 'settings', pathMatch: 'full', redirectTo: '/workspace/settings' },
  ...(HAS_DEVELOPMENT_PAGES
    ? [
        {
          path: 'dev',
          loadChildren: () => import('~/development/development.routes').then((m) => m.DEVELOPMENT_ROUTES),
        },
      ]
    : []),
  { path: '**', redirectTo: '/' },
];
