/*
 * Offers the facet values as a row of toggle buttons that change the shared filter state. One chip
 * at a time can be reached with Tab: the one focused last, whose place is kept in `focused`. The
 * arrow keys move the focus, which in turn updates that place.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { stepToRight } from '~/core/dom/keyboard';
import { injectTranslator } from '~/core/locale/translator';
import { moveFocusTo } from '~/tv/focus/focus.service';
import type { FacetValueCount } from './browse-items';
import { FacetFilterStateService } from './facet-filter-state.service';
import { facetName } from './facet-name';

/** Facets as chips. They are one tab stop, and the arrow keys lead from chip to chip. */
@Component({
  selector: 'app-facet-filter-strip',
  template: `
    @for (facet of values(); track facet.kind + ':' + facet.value; let place = $index) {
      <button
        type="button"
        [attr.aria-pressed]="filter.valueFor(facet.kind) === facet.value"
        [attr.tabindex]="place === tabStop() ? null : -1"
        (focus)="focused.set(place)"
        (click)="filter.toggle(facet.kind, facet.value)"
      >
        {{ nameOf(facet) }}
      </button>
    }
  `,
  styleUrl: './facet-filter-strip.component.scss',
  host: { role: 'group', '(keydown)': 'onKey($event)' },
})
export class FacetFilterStripComponent {
  readonly values = input.required<readonly FacetValueCount[]>();

  private readonly translate = injectTranslator();
  protected readonly filter = inject(FacetFilterStateService);
  protected readonly focused = signal(0);
  /**
   * The list can shrink below the remembered place: with 7 remembered and 3 chips left, the last
   * one, 2, becomes the tab stop. Otherwise Tab could reach no chip.
   */
  protected readonly tabStop = computed(() => Math.min(this.focused(), this.values().length - 1));

  protected onKey(event: KeyboardEvent): void {
    const { key, target } = event;
    if (event.defaultPrevented || !(target instanceof Element)) return;
    if (!(key === 'ArrowRight' || key === 'ArrowLeft')) return;
    // True for the key that points along the reading direction. Where `stepToRight` is negative,
    // the left arrow gives false === false and so leads forward.
    const isForward = (key === 'ArrowRight') === stepToRight(target) > 0;
    const chip = isForward ? target.nextElementSibling : target.previousElementSibling;
    // The key is used up only if the focus moved. At either end there is no sibling, and the event
    // keeps its default.
    if (moveFocusTo(chip as HTMLElement | undefined)) event.preventDefault();
  }

  protected nameOf({ kind, value }: FacetValueCount): string {
    return facetName(kind, value, this.translate);
  }
}
