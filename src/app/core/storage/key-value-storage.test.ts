/*
 * Checks that calls made without waiting take effect in order, and that a failed write reaches the
 * caller.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { KeyValueStorage } from './key-value-storage';

it('stores in the order of the calls, and says what can not be stored', async () => {
  const storage = TestBed.inject(KeyValueStorage);
  void storage.set('settings', { theme: 'old' });
  void storage.set('settings', { theme: 'new' });
  expect(await storage.get('settings')).toEqual({ theme: 'new' });
  // IndexedDB stores structured clones, and a function can't be cloned, so the write rejects.
  const notCloneable = { close: () => undefined };
  await expect(storage.set('settings', notCloneable)).rejects.toThrow();
});
