/*
 * Checks which texts count as a web or local guide source, that the form validator agrees in each
 * case, and how hosts are normalized.
 */
import { expect, it } from 'vitest';
import {
  epgSourceReferenceKind,
  epgSourceReferenceValidator,
  normalizeHost,
} from './epg-source-reference.ts';

// Outer spaces are trimmed; an inner one rules out a web address but not a plain path. A share
// needs a folder or file after the server.
it.each([
  [' HTTPS://host/guide.xml.gz ', 'remote'],
  ['http://host/my guide.xml', undefined],
  ['http://host/"guide"', undefined],
  ['https://', undefined],
  ['file:///home/you/guide.xml', 'local'],
  ['/home/you/my guide.xml', 'local'],
  ['/', undefined],
  ['C:\\epg\\guide.xml', 'local'],
  ['c:/epg/guide.xml', 'local'],
  ['\\\\server\\share\\guide.xml', 'local'],
  ['\\\\server', undefined],
  ['guide.xml', undefined],
  ['ftp://host/guide.xml', undefined],
])('takes %j for %j', (value, kind) => {
  expect(epgSourceReferenceKind(value)).toBe(kind);
  expect(epgSourceReferenceValidator({ value })).toEqual(kind ? null : { epgSourceReference: true });
});

it('lets a source field be empty', () => {
  expect(epgSourceReferenceValidator({ value: '  ' })).toBeNull();
});

it('keeps IPv6 hosts without brackets', () => {
  expect([' [FE80::1] ', 'Host.TV'].map(normalizeHost)).toEqual(['fe80::1', 'host.tv']);
});
