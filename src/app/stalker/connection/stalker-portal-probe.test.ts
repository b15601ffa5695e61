import { expect, it } from 'vitest';
import { classifyStalkerProbe, firstGenreId } from './stalker-portal-probe';

it.each([
  [{ js: [{ id: 1 }] }, 'data'],
  [{ js: { data: [{ id: 1 }] } }, 'data'],
  [{ js: [] }, 'nothing'],
  [{ js: { data: [], error: 'no' } }, 'not-a-portal'],
  ['<!doctype html>', 'not-a-portal'],
  [{ js: false }, 'auth-required'],
  [{ js: {} }, 'auth-required'],
  ['', 'auth-required'],
  ['Unauthorized', 'auth-required'],
  ['Authorization failed.', 'auth-required'],
])('takes %j for %s', (answer, verdict) => expect(classifyStalkerProbe(answer)).toBe(verdict));

it('asks for a real group of channels where there is one', () => {
  expect(firstGenreId({ js: [{ id: '*' }, { id: 7 }] })).toBe('7');
  expect(firstGenreId({ js: [{ id: '*' }] })).toBe('*');
});
