/*
 * Lists the facet values it is given as check boxes and passes each click to the shared filter
 * state. That state holds one value per kind, so ticking a second genre unticks the first, though
 * check boxes usually allow several.
 */
import { Component, inject, input } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { injectTranslator } from '~/core/locale/translator';
import type { FacetValueCount } from './browse-items';
import { FacetFilterStateService } from './facet-filter-state.service';
import { facetName } from './facet-name';

/** Facets as check boxes with their numbers, for narrow windows. */
@Component({
  selector: 'app-facet-filter-panel',
  template: `
    @for (facet of values(); track facet.kind + ':' + facet.value) {
      <mat-checkbox
        [checked]="filter.valueFor(facet.kind) === facet.value"
        (change)="filter.toggle(facet.kind, facet.value)"
      >
        {{ nameOf(facet) }} <small>{{ facet.count | amount }}</small>
      </mat-checkbox>
    }
  `,
  styleUrl: './facet-filter-panel.component.scss',
  host: { role: 'group' },
  imports: [AmountPipe, MatCheckbox],
})
export class FacetFilterPanelComponent {
  readonly values = input.required<readonly FacetValueCount[]>();

  private readonly translate = injectTranslator();
  /**
   * Provided in root, so it is the same object that the data service filters by: a click here
   * needs no output to the page.
   */
  protected readonly filter = inject(FacetFilterStateService);

  protected nameOf({ kind, value }: FacetValueCount): string {
    return facetName(kind, value, this.translate);
  }
}
