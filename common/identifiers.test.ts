import { afterEach, expect, it, vi } from 'vitest';
import { createOperationId, randomUuid } from './identifiers.ts';

afterEach(() => vi.unstubAllGlobals());

it('makes valid ids also where the page is served over plain http', () => {
  vi.stubGlobal('crypto', { getRandomValues: (bytes: Uint8Array) => bytes.fill(255) });
  expect(randomUuid()).toBe('ffffffff-ffff-4fff-bfff-ffffffffffff');
  expect(createOperationId('db-save-content')).toMatch(/^db-save-content-\d+-f{16}$/);
});
