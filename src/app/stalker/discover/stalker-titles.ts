import { computed, inject, type Provider, signal } from '@angular/core';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { PORTAL_TITLES, type PortalTitles } from '~/portal/discover/title-matches';

/** Portals list their titles page by page, so nobody can tell which they have: all lead to the search. */
export function provideStalkerTitles(): Provider {
  return {
    provide: PORTAL_TITLES,
    useFactory: (): PortalTitles => {
      const context = inject(PlaylistContextService);
      return {
        root: computed(() => ['/workspace', 'stalker', context.routePlaylistId() ?? '']),
        isLoading: signal(false),
      };
    },
  };
}
