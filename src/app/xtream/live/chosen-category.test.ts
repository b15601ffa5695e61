/*
 * Drops the category of a playing channel from the provider's answers and checks that the page
 * moves to the channel's new category, or to all channels once the channel is gone too.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { keepChosenCategory } from './chosen-category';
import { openLivePage } from './live-page-fixture';

it('follows the channel that plays when its category goes, and shows all channels when both do', async () => {
  const { live, store, switcher, channels, categories } = await openLivePage();
  TestBed.runInInjectionContext(keepChosenCategory);
  TestBed.tick();
  switcher.play(channels[0]);
  await vi.waitFor(() => expect(live.channel()).toBe(channels[0]));
  const shownAfterRefresh = async (): Promise<unknown[]> => {
    await store.reloadContent();
    TestBed.tick();
    // The effect that finds the category gone changes state itself, so a second tick lets what
    // depends on it settle.
    TestBed.tick();
    return [store.selectedCategoryId(), live.channel()?.title];
  };
  // The fixture's data source copies these same arrays on each request, so changing them in place
  // changes what the next reload brings.
  channels[0] = { ...channels[0], category_id: 2 };
  categories.shift();
  expect(await shownAfterRefresh()).toEqual([2, 'Channel 10']);
  channels.shift();
  categories.shift();
  expect(await shownAfterRefresh()).toEqual([null, undefined]);
});
