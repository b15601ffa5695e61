/*
 * Holds one writable scope for each mode in memory, filled from local storage when the service is
 * created, and hands out read-only views of it. A change goes to the signal and to storage
 * together, so that a later start begins with it.
 */
import { Injectable, type Signal, signal, type WritableSignal } from '@angular/core';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';
import type { CollectionLoadRequest } from '~/library/collections/collection-item';

type Mode = CollectionLoadRequest['mode'];
type Scope = CollectionLoadRequest['scope'];

const KEY = 'collection-scope-';

/** Remembers whether the favourites, and the history, show one source or all. */
@Injectable({ providedIn: 'root' })
export class CollectionScopeService {
  private readonly scopes: Record<Mode, WritableSignal<Scope>> = {
    favorites: readScope('favorites'),
    recent: readScope('recent'),
  };

  getScope(mode: Mode): Signal<Scope> {
    return this.scopes[mode].asReadonly();
  }

  setScope(mode: Mode, scope: Scope): void {
    this.scopes[mode].set(scope);
    writeLocalText(KEY + mode, scope);
  }
}

/**
 * Anything but a stored 'all', also a missing entry, counts as 'playlist'.
 */
function readScope(mode: Mode): WritableSignal<Scope> {
  return signal(readLocalText(KEY + mode) === 'all' ? 'all' : 'playlist');
}
