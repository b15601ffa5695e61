/*
 * Connects a page to the shared context of categories: an effect publishes them while the page
 * lives, and its end clears them again.
 */
import { DestroyRef, effect, inject, type Signal } from '@angular/core';
import type { CollectionCategory, CollectionCategoryContextService } from './collection-categories.service';

interface CollectionCategoryBinding {
  readonly selectedCategoryId: Signal<string>;
  setCategoryId(id: string): void;
}

/** Shows a page's categories in the side panel for as long as the page is there. */
export function bindCollectionCategoryContext({
  ctx,
  categories,
  enabled = () => true,
}: {
  ctx: CollectionCategoryContextService;
  categories: () => CollectionCategory[];
  enabled?: () => boolean;
}): CollectionCategoryBinding {
  // Keeps a page that has published nothing from clearing, at its end, what another one shows.
  let hasPublished = false;
  effect(() => {
    // A disabled binding neither publishes, clears nor changes the choice.
    if (!enabled()) return;
    ctx.setCategories(categories());
    hasPublished = true;
  });
  inject(DestroyRef).onDestroy(() => {
    if (hasPublished && enabled()) ctx.reset();
  });
  return {
    selectedCategoryId: ctx.selectedCategoryId,
    setCategoryId: (id) => {
      if (enabled()) ctx.setCategoryId(id);
    },
  };
}
