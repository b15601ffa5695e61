import { inject, linkedSignal, type Signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CollectionLoadRequest } from '~/library/collections/collection-item';
import { routeQueryParamSignal } from '~/navigation/route-signals';
import type { CollectionHistoryEntry } from './collection-history-entry';
import { CollectionScopeService } from './collection-scope.service';

type Scope = CollectionLoadRequest['scope'];

/** Whether the page shows one source or all: as its link says, as it was left, or as chosen last. */
export function createCollectionScopeState({
  mode,
  playlistId,
  defaultScope,
  entry,
}: {
  mode: Signal<CollectionLoadRequest['mode']>;
  /** Without a source there are only all of them. */
  playlistId: Signal<string | null>;
  defaultScope: Signal<Scope | null | undefined>;
  entry: CollectionHistoryEntry;
}): { scope: Signal<Scope>; select: (scope: Scope) => void } {
  const scopes = inject(CollectionScopeService);
  const inAddress = routeQueryParamSignal(inject(ActivatedRoute), 'scope', (scope) =>
    scope === 'all' || scope === 'playlist' ? scope : null,
  );
  // A later choice stays until what decided before it changes.
  const scope = linkedSignal<Scope>(() => {
    if (!playlistId()) return 'all';
    return inAddress() ?? entry.view()?.scope ?? defaultScope() ?? scopes.getScope(mode())();
  });
  return {
    scope: scope.asReadonly(),
    select(chosen) {
      scope.set(chosen);
      scopes.setScope(mode(), chosen);
      entry.changeView({ scope: chosen });
    },
  };
}
