/*
 * Checks that preferences survive a round trip through local storage, and that unusable text falls
 * back to a default or to the nearest bound.
 */
import { afterEach, expect, it } from 'vitest';
import { readGuideDockCollapsed, readGuidePreferences, writeGuidePreferences } from './guide-preferences';

afterEach(() => localStorage.clear());

it.each([
  [null, 240],
  ['', 240],
  ['abc', 240],
  ['250', 250],
  ['9999', 480],
  ['-5', 120],
])('reads the stored zoom %j as %i', (text, zoom) => {
  if (text !== null) localStorage.setItem('epg-guide:zoom', text);
  expect(readGuidePreferences().zoom).toBe(zoom);
});

it('keeps what was chosen, and takes nothing else for a choice', () => {
  const chosen = { density: 'compact', zoom: 300, onlyWithEpg: true } as const;
  writeGuidePreferences(chosen);
  expect(readGuidePreferences()).toEqual(chosen);
  // None of these three is a text that the writers produce: flags are stored as 1 or 0, so even
  // 'true' reads as false. The valid zoom beside them is kept.
  localStorage.setItem('epg-guide:density', 'huge');
  localStorage.setItem('epg-guide:only-with-epg', 'true');
  localStorage.setItem('epg-guide:dock-collapsed', 'yes');
  expect(readGuidePreferences()).toEqual({ density: 'comfortable', zoom: 300, onlyWithEpg: false });
  expect(readGuideDockCollapsed()).toBe(false);
});
