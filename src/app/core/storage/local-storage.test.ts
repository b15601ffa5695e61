/*
 * Checks the round trip through local storage, and that failures come back as null or false
 * instead of exceptions.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { readLocalJson, readLocalText, removeLocal, writeLocalJson, writeLocalText } from './local-storage';

afterEach(() => vi.unstubAllGlobals());

it('reads what was written, and nothing from a damaged value', () => {
  expect(writeLocalJson('panel', { width: 240 })).toBe(true);
  expect(readLocalJson('panel')).toEqual({ width: 240 });
  // JSON that breaks off: parsing throws, which reads as null.
  writeLocalText('panel', '{"width":');
  expect(readLocalJson('panel')).toBeNull();
  removeLocal('panel');
  expect(readLocalText('panel')).toBeNull();
});

it('never throws when the browser blocks it', () => {
  // With the global undefined, each access to a method throws, much as blocked storage does.
  vi.stubGlobal('localStorage', undefined);
  expect(writeLocalText('panel', '240')).toBe(false);
  expect([readLocalText('panel'), readLocalJson('panel')]).toEqual([null, null]);
  expect(() => removeLocal('panel')).not.toThrow();
});
