import type { Routes } from '@angular/router';

/** Below a source its own downloads, else those of all. */
export const DOWNLOADS_ROUTES: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./downloads.component').then((m) => m.DownloadsComponent),
  },
  {
    path: ':downloadId',
    loadComponent: () =>
      import('./offline/download-offline-detail.component').then((m) => m.DownloadOfflineDetailComponent),
  },
];
