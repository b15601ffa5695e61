/*
 * Pins how a version is read out of free text, how two versions are ordered, and which names count
 * as pre-releases.
 */
import { describe, expect, it } from 'vitest';
import { compareVersions, isPrereleaseName, parseVersion } from './release-versions';

describe('parseVersion', () => {
  it.each([
    ['v1.2', [1, 2, 0, false]],
    ['1.2.3', [1, 2, 3, false]],
    ['1.2.3-rc.1', [1, 2, 3, true]],
    ['1.2.3.4', [1, 2, 3, true]],
    ['Release 2.0 final', [2, 0, 0, false]],
  ])('%s', (text, [major, minor, patch, prerelease]) => {
    expect(parseVersion(text)).toEqual({ major, minor, patch, prerelease });
  });

  it('finds none without digits', () => expect(parseVersion('final')).toBeNull());
});

// Only the sign is checked, as the function returns a difference, such as 10 - 9 for the first
// row.
it.each([
  ['1.10.0', '1.9.5', 1],
  ['1.2.3', '1.2.3-beta', 0],
  ['0.25.0', '1.0', -1],
])('compares %s with %s: %s', (a, b, expected) => {
  expect(Math.sign(compareVersions(parseVersion(a)!, parseVersion(b)!))).toBe(expected);
});

it.each([
  ['1.4.0-beta.2', true],
  ['Nightly 7', true],
  ['1.4.0', false],
])('takes %s for a pre-release: %s', (name, expected) => expect(isPrereleaseName(name)).toBe(expected));
