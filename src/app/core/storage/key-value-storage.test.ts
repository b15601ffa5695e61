import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { expect, it } from 'vitest';
import { KeyValueStorage } from './key-value-storage';

it('stores at the call, in call order, without a subscriber', async () => {
  const storage = TestBed.inject(KeyValueStorage);
  storage.set('settings', { theme: 'old' });
  storage.set('settings', { theme: 'new' });
  expect(await firstValueFrom(storage.get('settings'))).toEqual({ theme: 'new' });
  storage.delete('settings');
  expect(await firstValueFrom(storage.get('settings'))).toBeUndefined();
});

it('fails for its subscriber, and silently without one', async () => {
  const storage = TestBed.inject(KeyValueStorage);
  const notCloneable = { close: () => undefined };
  storage.set('settings', notCloneable);
  await expect(firstValueFrom(storage.set('settings', notCloneable))).rejects.toThrow();
});
