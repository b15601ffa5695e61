/*
 * Checks which leading codes are cut from a channel name, and that the name stays whole when
 * stripping is off.
 */
import { expect, it } from 'vitest';
import { channelDisplayName } from './channel-name';

// Only the first code goes, except after a leading bar: '|UK| BBC One' becomes 'UK| BBC One' and
// is stripped again.
it.each([
  ['UK - BBC One', 'BBC One'],
  ['UK: BBC One', 'BBC One'],
  ['UK| BBC One', 'BBC One'],
  ['|UK| BBC One', 'BBC One'],
  ['US-EAST - CNN', 'CNN'],
  ['UK | US | CNN', 'US | CNN'],
  ['Sports | ESPN', 'ESPN'],
  ['BBC One - HD', 'BBC One - HD'],
  ['USAA: CNN', 'USAA: CNN'],
  ['12 - Twelve', '12 - Twelve'],
  ['uk - bbc', 'uk - bbc'],
  ['AB12C - x', 'AB12C - x'],
  ['UK -', 'UK -'],
  [undefined, ''],
])('shows %s as %s', (name, expected) => {
  expect(channelDisplayName(name, true)).toBe(expected);
  expect(channelDisplayName(name, false)).toBe(name ?? '');
});
