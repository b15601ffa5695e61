/*
 * Maps short paths to standalone pages, each imported only when its route is opened. A page and
 * what it alone uses can thus stay out of the bundle that loads first.
 */
import type { Routes } from '@angular/router';

/** Pages for developers and tests; the production build leaves them out. */
export const DEVELOPMENT_ROUTES: Routes = [
  {
    path: 'widgets',
    // The import has to stay inside the function; a static import at the top would load the page
    // together with the routes. The then picks the named export, as there is no default one.
    loadComponent: () => import('./widgets/widgets-page.component').then((m) => m.WidgetsPageComponent),
  },
  {
    path: 'detail',
    loadComponent: () => import('./detail-page.component').then((m) => m.DetailPageComponent),
  },
  {
    path: 'films',
    loadComponent: () =>
      import('./titles/film-category-page.component').then((m) => m.FilmCategoryPageComponent),
  },
  {
    path: 'film',
    // Paths are compared by whole segments, so 'film' does not catch 'films' and their order is
    // free.
    loadComponent: () => import('./titles/film-page.component').then((m) => m.FilmPageComponent),
  },
  {
    path: 'series',
    loadComponent: () => import('./titles/series-page.component').then((m) => m.SeriesPageComponent),
  },
  {
    path: 'side-panel',
    loadComponent: () =>
      import('./side-panel/side-panel-page.component').then((m) => m.SidePanelPageComponent),
  },
  {
    path: 'controls',
    loadComponent: () => import('./controls/controls-page.component').then((m) => m.ControlsPageComponent),
  },
  {
    path: 'guide',
    loadComponent: () => import('./guide/guide-page.component').then((m) => m.GuidePageComponent),
  },
  {
    path: 'player',
    loadComponent: () => import('./player/player-page.component').then((m) => m.PlayerPageComponent),
  },
  {
    path: 'full-guide',
    loadComponent: () =>
      import('./full-guide/full-guide-page.component').then((m) => m.FullGuidePageComponent),
  },
];
