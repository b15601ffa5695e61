/*
 * Follows one page through its life: its categories appear in the shared context, follow the
 * counts, and are cleared when its injector is destroyed.
 */
import { createEnvironmentInjector, EnvironmentInjector, runInInjectionContext, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { buildCollectionCategories, CollectionCategoryContextService } from './collection-categories.service';
import { bindCollectionCategoryContext } from './collection-category-binding';

const labels = { all: 'All', movie: 'Movies', live: 'Live', series: 'Series' };

it('the side panel shows the categories of a page until it goes', () => {
  const ctx = TestBed.inject(CollectionCategoryContextService);
  const counts = signal({ all: 3, series: 3 });
  // A child injector plays the page: destroying it runs the binding's cleanup, while the context
  // in the parent lives on.
  const page = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  const binding = runInInjectionContext(page, () =>
    bindCollectionCategoryContext({
      ctx,
      categories: () => buildCollectionCategories({ labels, counts: counts() }),
    }),
  );
  const shown = (): unknown => ctx.categories().map(({ id, category_id, count }) => [id, category_id, count]);

  // The effect runs on this tick, so nothing is published before it.
  TestBed.tick();
  // Neither `movie` nor `live` has a count, yet only `movie` is listed, with 0.
  expect(shown()).toEqual([
    [1, 'all', 3],
    [2, 'movie', 0],
    [3, 'series', 3],
  ]);
  counts.set({ all: 4, series: 4 });
  TestBed.tick();
  expect(shown()).toContainEqual([3, 'series', 4]);

  binding.setCategoryId('series');
  expect(ctx.selectedCategoryId()).toBe('series');
  page.destroy();
  expect([ctx.categories(), ctx.selectedCategoryId()]).toEqual([[], 'all']);
});
