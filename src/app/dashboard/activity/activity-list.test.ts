import { signal } from '@angular/core';
import { beforeEach, expect, it, vi } from 'vitest';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import type { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { ActivityList } from './activity-list';

const lock = { active: signal(false), version: signal(1), hostFollows: async () => undefined };
const read = vi.fn<() => Promise<UnifiedCollectionItem[]>>();
let list: ActivityList;
const item = (name: string) => ({ name }) as UnifiedCollectionItem;
const names = (): string[] => list.items().map(({ name }) => name);

beforeEach(() => {
  lock.active.set(false);
  lock.version.set(1);
  list = new ActivityList(lock as unknown as ParentalLockService, read);
});

it('shows nothing that was read before the parental lock closed', async () => {
  read.mockResolvedValue([item('Open'), item('Locked')]);
  await list.reload();
  expect(names()).toEqual(['Open', 'Locked']);

  // The items were read under version 1, so moving to 2 with the lock active hides them at once,
  // before any reload.
  lock.active.set(true);
  lock.version.set(2);
  expect(names()).toEqual([]);
  read.mockResolvedValue([item('Open')]);
  await list.reload();
  expect(names()).toEqual(['Open']);
});

it('keeps what it has when it cannot be read, and counts as loaded all the same', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  read.mockRejectedValue(new Error('busy'));
  expect(list.isLoaded()).toBe(false);
  await list.reload();
  expect(list.isLoaded()).toBe(true);
  // Answers a single call. The reload after that falls back to the rejection set above, and 'One'
  // has to survive it.
  read.mockResolvedValueOnce([item('One')]);
  await list.reload();
  await list.reload();
  expect(names()).toEqual(['One']);
});

it('drops an answer that a later one has overtaken', async () => {
  let answerFirst: (items: UnifiedCollectionItem[]) => void = () => undefined;
  read.mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)));
  read.mockResolvedValueOnce([item('New')]);
  const first = list.reload();
  await list.reload();
  // The newer request has already stored its answer, so this late one is no longer the latest and
  // is ignored.
  answerFirst([item('Old')]);
  await first;
  expect(names()).toEqual(['New']);
});
