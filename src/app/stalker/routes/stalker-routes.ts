import type { Route, Routes } from '@angular/router';
import { provideRouteSession } from '~/navigation/route-session';
import { CategoryContentViewComponent } from '~/portal/category/category-content-view.component';
import { provideStalkerTitles } from '../discover/stalker-titles';
import { provideStalkerCatalogFacade } from './stalker-catalog-facade.service';
import { stalkerCategoryLockGuard } from './stalker-category-lock-guard';
import { openStalkerSource } from './stalker-source-opener.service';
import { StalkerWorkspaceRouteSession } from './stalker-workspace-route-session';

/** The pages below a Stalker portal. */
export function createStalkerRoutes(): Routes {
  const livePage = () =>
    import('../live/stalker-live-stream-layout.component').then((m) => m.StalkerLiveStreamLayoutComponent);
  return [
    {
      path: '',
      resolve: { source: openStalkerSource },
      providers: [provideRouteSession(StalkerWorkspaceRouteSession)],
      children: [
        { path: '', pathMatch: 'full', redirectTo: 'vod' },
        // Each page is loaded when it is first opened.
        { path: 'itv', loadComponent: livePage },
        { path: 'radio', loadComponent: livePage },
        collectionRoute('favorites'),
        collectionRoute('recent'),
        gridRoute('vod'),
        gridRoute('series'),
        {
          path: 'downloads',
          loadChildren: () => import('~/downloads/downloads.routes').then((m) => m.DOWNLOADS_ROUTES),
        },
        {
          path: 'search',
          loadComponent: () =>
            import('../search/stalker-search.component').then((m) => m.StalkerSearchComponent),
        },
        {
          path: 'discover',
          providers: [provideStalkerTitles()],
          loadComponent: () =>
            import('~/portal/discover/discover-view.component').then((m) => m.DiscoverViewComponent),
        },
        {
          path: 'actor/:personId',
          providers: [provideStalkerTitles()],
          loadComponent: () =>
            import('~/portal/discover/actor-view.component').then((m) => m.ActorViewComponent),
        },
      ],
    },
  ];
}

/** All titles of a section, and those of a category. Titles open in place of the grid. */
function gridRoute(section: 'vod' | 'series'): Route {
  return {
    path: section,
    providers: [provideStalkerCatalogFacade(section)],
    children: [
      { path: '', pathMatch: 'full', component: CategoryContentViewComponent },
      {
        path: ':categoryId',
        canActivate: [stalkerCategoryLockGuard(section)],
        component: CategoryContentViewComponent,
      },
    ],
  };
}

function collectionRoute(mode: 'favorites' | 'recent'): Route {
  return {
    path: mode,
    data: { mode, portalType: 'stalker' },
    loadComponent: () =>
      import('~/collections/page/unified-collection-page.component').then(
        (m) => m.UnifiedCollectionPageComponent,
      ),
  };
}
