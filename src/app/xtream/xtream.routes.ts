/*
 * Builds the route tree of an Xtream source. The outermost route resolves the source and provides
 * the session for everything below it, and an address without a page leads to `vod`. Favourites
 * and recent titles lie beside the content gate, the other pages inside it. `gridRoute` gives
 * films and series the same three levels, with a lock guard wherever the address names a category.
 */
import type { Route, Routes } from '@angular/router';
import { provideRouteSession } from '~/navigation/route-session';
import { CategoryContentViewComponent } from '~/portal/category/category-content-view.component';
import { provideXtreamTitles } from './discover/xtream-titles';
import { xtreamCategoryLockGuard } from './opening/category-lock.guard';
import { XtreamContentGateComponent } from './opening/xtream-content-gate.component';
import { openXtreamSource } from './opening/xtream-source-opener.service';
import { XtreamWorkspaceRouteSession } from './opening/xtream-workspace-route-session';
import { provideXtreamCatalogFacade } from './xtream-catalog-facade.service';

/** The pages below an Xtream source. */
export function createXtreamRoutes(): Routes {
  return [
    {
      path: '',
      resolve: { source: openXtreamSource },
      providers: [provideRouteSession(XtreamWorkspaceRouteSession)],
      children: [
        { path: '', pathMatch: 'full', redirectTo: 'vod' },
        collectionRoute('favorites'),
        collectionRoute('recent'),
        {
          path: '',
          component: XtreamContentGateComponent,
          // Each page is loaded when it is first opened.
          children: [
            {
              path: 'live',
              // The component belongs to `live` itself. Its child routes carry only the category
              // parameter and the lock guard, so moving between them checks the lock without
              // building the page anew.
              loadComponent: () =>
                import('./live/xtream-live-page.component').then((m) => m.XtreamLivePageComponent),
              // The page stays, and plays on, while its address names another category.
              children: [
                { path: '', pathMatch: 'full', children: [] },
                { path: ':categoryId', canActivate: [xtreamCategoryLockGuard('live')], children: [] },
              ],
            },
            gridRoute('vod', {
              // Only the loader is given here; `gridRoute` adds the path and the guard.
              loadComponent: () =>
                import('./movie/vod-details-route.component').then((m) => m.VodDetailsRouteComponent),
            }),
            gridRoute('series', {
              loadComponent: () =>
                import('./series/serial-details.component').then((m) => m.SerialDetailsComponent),
            }),
            {
              path: 'downloads',
              // Downloads bring a route list of their own, hence `loadChildren` and not
              // `loadComponent`.
              loadChildren: () => import('~/downloads/downloads.routes').then((m) => m.DOWNLOADS_ROUTES),
            },
            {
              path: 'search',
              loadComponent: () =>
                import('./search/search-results.component').then((m) => m.SearchResultsComponent),
            },
            {
              path: 'recently-added',
              loadComponent: () =>
                import('./recently-added/recently-added.component').then((m) => m.RecentlyAddedComponent),
            },
            {
              path: 'discover',
              providers: [provideXtreamTitles()],
              // The view is shared between portals and gets its Xtream titles from the providers
              // of this route. The actor page below is a sibling, so it has to provide them again.
              loadComponent: () =>
                import('~/portal/discover/discover-view.component').then((m) => m.DiscoverViewComponent),
            },
            {
              path: 'actor/:personId',
              providers: [provideXtreamTitles()],
              loadComponent: () =>
                import('~/portal/discover/actor-view.component').then((m) => m.ActorViewComponent),
            },
          ],
        },
      ],
    },
  ];
}

/** It needs no catalogue, which may lack or be on its way. */
function collectionRoute(mode: 'favorites' | 'recent'): Route {
  // `mode` serves both as path and as route data, by which the one component can tell the two
  // collections apart.
  return {
    path: mode,
    data: { mode },
    loadComponent: () =>
      import('~/collections/routes/xtream-collection-route.component').then(
        (m) => m.XtreamCollectionRouteComponent,
      ),
  };
}

/** All titles of a section, those of a category, and the page of one. */
function gridRoute(section: 'vod' | 'series', ...titlePages: Route[]): Route {
  // The title pages share the guard with the category page, so an address that leads straight to a
  // title is checked as well. The list of all titles names no category and has no guard.
  const canActivate = [xtreamCategoryLockGuard(section)];
  // The facade is provided on the section, so the list, the category and the title pages use one
  // instance, while `vod` and `series` each have their own. An address such as `vod/3/7` passes
  // over `:categoryId`, which has no children to take the `7`, and reaches the title page. In
  // `titlePages`, `path` and `canActivate` stand after the spread so that they win over what the
  // page brings.
  return {
    path: section,
    providers: [provideXtreamCatalogFacade()],
    children: [
      { path: '', pathMatch: 'full', component: CategoryContentViewComponent },
      { path: ':categoryId', canActivate, component: CategoryContentViewComponent },
      ...titlePages.map((page) => ({ ...page, path: ':categoryId/:titleId', canActivate })),
    ],
  };
}
