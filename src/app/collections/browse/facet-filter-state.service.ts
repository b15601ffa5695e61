import { computed, Injectable, signal } from '@angular/core';
import type { FacetKind, FacetSelection } from '~common/channel-facets';

/** The facets chosen on the browse page. They stay until the program ends. */
@Injectable({ providedIn: 'root' })
export class FacetFilterStateService {
  private readonly selection = signal<FacetSelection>({});
  readonly active = this.selection.asReadonly();
  readonly isEmpty = computed(() => Object.keys(this.selection()).length === 0);

  valueFor(kind: FacetKind): string | undefined {
    return this.selection()[kind];
  }

  /** Without a value the kind doesn't matter any more. */
  set(kind: FacetKind, value: string | undefined): void {
    this.selection.update(({ [kind]: _, ...others }) => (value ? { ...others, [kind]: value } : others));
  }

  toggle(kind: FacetKind, value: string): void {
    this.set(kind, this.valueFor(kind) === value ? undefined : value);
  }

  clear(): void {
    this.selection.set({});
  }
}
