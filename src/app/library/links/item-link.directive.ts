import { LocationStrategy } from '@angular/common';
import { computed, Directive, inject, input } from '@angular/core';
import { type Params, Router } from '@angular/router';
import { hasModifier } from '~/core/dom/page-state';
import type { ItemLink } from './source-links';

/** Leads to an item with what is handed over, and in another tab or window, where nothing can be, to its own address. */
@Directive({
  selector: 'a[appItemLink]',
  host: { '[attr.href]': 'href()', '(click)': 'open($event)' },
})
export class ItemLinkDirective {
  readonly item = input.required<ItemLink & { queryParams?: Params }>({ alias: 'appItemLink' });

  private readonly router = inject(Router);
  private readonly locations = inject(LocationStrategy);
  protected readonly href = computed(() => {
    const { link, address = link, queryParams } = this.item();
    const tree = this.router.createUrlTree(address, { queryParams });
    return this.locations.prepareExternalUrl(this.router.serializeUrl(tree));
  });

  protected open(event: MouseEvent): void {
    if (event.button !== 0 || event.shiftKey || hasModifier(event)) return;
    event.preventDefault();
    const { link, queryParams, state } = this.item();
    void this.router.navigate(link, { queryParams, state });
  }
}
