import { Component, inject, input } from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';
import type { FacetValueCount } from './browse-items';
import { FacetFilterStateService } from './facet-filter-state.service';

/** Facets as check boxes with their numbers, for narrow windows. */
@Component({
  selector: 'app-facet-filter-panel',
  template: `
    @for (facet of values(); track facet.kind + ':' + facet.value) {
      <mat-checkbox
        [checked]="filter.valueFor(facet.kind) === facet.value"
        (change)="filter.toggle(facet.kind, facet.value)"
      >
        {{ facet.value }} <small>{{ facet.count }}</small>
      </mat-checkbox>
    }
  `,
  styleUrl: './facet-filter-panel.component.scss',
  host: { role: 'group' },
  hostDirectives: [FocusableGroupDirective],
  imports: [MatCheckbox],
})
export class FacetFilterPanelComponent {
  readonly values = input.required<readonly FacetValueCount[]>();

  protected readonly filter = inject(FacetFilterStateService);
}
