/*
 * Runs the id makers once on a stubbed `crypto` without `randomUUID` and once in bulk.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { createOperationId, randomUuid, randomUuids } from './identifiers.ts';

afterEach(() => vi.unstubAllGlobals());

it('makes valid ids also where the page is served over plain http', () => {
  // Each 255 gives the digit f (255 & 15 = 15), except the version 4 and the variant 8 | 3 = 11, a
  // b.
  vi.stubGlobal('crypto', { getRandomValues: (bytes: Uint8Array) => bytes.fill(255) });
  expect(randomUuid()).toBe('ffffffff-ffff-4fff-bfff-ffffffffffff');
  expect(createOperationId('db-save-content')).toMatch(/^db-save-content-\d+-f{16}$/);
});

it('makes many ids at once, all valid and different', () => {
  // Takes three rounds: 1024, 1024 and 952.
  const ids = randomUuids(3000);
  expect(new Set(ids).size).toBe(3000);
  const uuid = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/;
  expect(ids.filter((id) => !uuid.test(id))).toEqual([]);
});
