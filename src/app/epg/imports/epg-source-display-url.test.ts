/*
 * Runs the display formatter over a table of web addresses and local paths and compares the short
 * text.
 */
import { expect, it } from 'vitest';
import { formatEpgSourceDisplayUrl } from './epg-source-display-url';

// A lone percent sign is no valid escape and must come out unchanged. The Windows path parses as a
// URL with the scheme c:, yet is shortened like a path.
it.each([
  ['https://tv.example:8080/epg/guide.xml?key=1', 'tv.example/…/guide.xml'],
  ['https://tv.example/guide.xml', 'tv.example/guide.xml'],
  ['https://tv.example', 'tv.example'],
  ['https://tv.example/a/my%20guide.xml', 'tv.example/…/my guide.xml'],
  ['https://tv.example/100%.xml', 'tv.example/100%.xml'],
  ['/home/ada/guides/guide.xml', '…/guide.xml'],
  ['C:\\Guides\\guide.xml', '…/guide.xml'],
  ['file:///home/ada/my%20guide.xml', '…/my guide.xml'],
  ['guide.xml', 'guide.xml'],
])('shows %s as %s', (source, text) => expect(formatEpgSourceDisplayUrl(source)).toBe(text));
