import type { Routes } from '@angular/router';
import { openXtreamSource } from './opening/xtream-source-opener.service';
import { provideXtreamWorkspaceRouteSession } from './opening/xtream-workspace-route-session';

/** The pages below an Xtream source. */
export function createXtreamRoutes(): Routes {
  return [
    {
      path: '',
      resolve: { source: openXtreamSource },
      providers: [provideXtreamWorkspaceRouteSession()],
      children: [
        {
          path: '',
          loadComponent: () =>
            import('./opening/xtream-content-gate.component').then((m) => m.XtreamContentGateComponent),
          children: [],
        },
      ],
    },
  ];
}
