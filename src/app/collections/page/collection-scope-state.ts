import { computed, inject, linkedSignal, type Signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';
import type { CollectionLoadRequest } from '~/library/collections/collection-item';
import { routeQueryParamSignal } from '~/navigation/route-signals';
import type { CollectionHistoryEntry } from './collection-history-entry';

type Scope = CollectionLoadRequest['scope'];

/** Whether the page shows one source or all: as its link says, as it was left, or as the user chose last. */
export function createCollectionScopeState({
  mode,
  playlistId,
  isGlobal,
  entry,
}: {
  mode: Signal<CollectionLoadRequest['mode']>;
  /** Without a source there are only all of them. */
  playlistId: Signal<string | null>;
  /** The page belongs to no source. It begins with all of them, and keeps a choice of its own. */
  isGlobal: Signal<boolean>;
  entry: CollectionHistoryEntry;
}): { scope: Signal<Scope>; select: (scope: Scope) => void } {
  const key = computed(() => `collection-scope-${isGlobal() ? 'global-' : ''}${mode()}`);
  const inAddress = routeQueryParamSignal(inject(ActivatedRoute), 'scope', readScope);
  // A later choice stays until what decided before it changes.
  const scope = linkedSignal<Scope>(() => {
    if (!playlistId()) return 'all';
    const wanted = inAddress() ?? entry.view()?.scope ?? readScope(readLocalText(key()));
    return wanted ?? (isGlobal() ? 'all' : 'playlist');
  });
  return {
    scope: scope.asReadonly(),
    select(chosen) {
      scope.set(chosen);
      writeLocalText(key(), chosen);
      entry.changeView({ scope: chosen });
    },
  };
}

function readScope(text: string | null): Scope | null {
  return text === 'all' || text === 'playlist' ? text : null;
}
