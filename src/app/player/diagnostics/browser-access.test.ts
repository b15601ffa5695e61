/*
 * Pairs stream and page addresses: browsers refuse http to an https page, save from the own
 * machine, and allow it to an http page.
 */
import { expect, it } from 'vitest';
import { isMixedContent } from './browser-access';

it.each([
  ['http://tv.example/1.ts', 'https://tivox.example/', true],
  ['https://tv.example/1.ts', 'https://tivox.example/', false],
  ['http://tv.example/1.ts', 'http://nas.local:8484/', false],
  ['http://127.0.0.1:8485/1.ts', 'https://tivox.example/', false],
])('knows whether browsers refuse %s to %s', (stream, page, expected) => {
  expect(isMixedContent(stream, page)).toBe(expected);
});
