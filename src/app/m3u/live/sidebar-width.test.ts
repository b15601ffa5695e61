/*
 * Follows one width object through changes of view, on emptied local storage, so that the first
 * value is the default.
 */
import { signal } from '@angular/core';
import { beforeEach, expect, it } from 'vitest';
import type { ChannelListView } from '../channels/channel-list-view';
import { M3uSidebarWidth } from './sidebar-width';

beforeEach(() => localStorage.clear());

it('keeps a width of its own for the groups, which begins with that of the other lists', () => {
  const view = signal<ChannelListView>('all');
  const width = new M3uSidebarWidth(view);
  expect(width.value()).toBe(460);
  width.save(420);
  view.set('groups');
  expect(width.value()).toBe(420);
  // 9000 is cut to the upper bound of 600, and goes to the groups alone: 'recent' still has 420.
  width.save(9000);
  expect(width.value()).toBe(600);
  view.set('recent');
  expect(width.value()).toBe(420);
});
