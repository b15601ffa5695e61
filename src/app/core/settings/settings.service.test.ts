/*
 * Checks the theme switch against a simulated colour scheme of the system, and the service's
 * comparison of versions. The choice of the newest stable release and the channel of a version are
 * tested as plain functions, without the service.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { newestStableRelease, releaseChannelOfVersion } from './release-channels';
import { SettingsService } from './settings.service';

describe('SettingsService', () => {
  afterEach(() => vi.unstubAllGlobals());

  it('follows the system until another theme is chosen', () => {
    // The service reads only matches and listens for change, so an event target with that one
    // member is enough.
    const system = Object.assign(new EventTarget(), { matches: true });
    const changeSystem = (matches: boolean): boolean => {
      system.matches = matches;
      system.dispatchEvent(new Event('change'));
      return document.body.classList.contains('dark-theme');
    };
    vi.stubGlobal('matchMedia', () => system);
    const service = TestBed.inject(SettingsService);
    service.changeTheme('SYSTEM_THEME');
    expect(document.body.classList.contains('dark-theme')).toBe(true);
    expect(changeSystem(false)).toBe(false);
    service.changeTheme('DARK_THEME');
    // The system reports light here; a listener left over from the system theme would take the
    // dark class away.
    expect(changeSystem(false)).toBe(true);
    service.changeTheme('LIGHT_THEME');
    expect(changeSystem(true)).toBe(false);
    expect(localStorage.getItem('tivox:theme')).toBe('LIGHT_THEME');
  });

  // "latest" has no digits to read, so the comparison gives null, which the service logs as a
  // warning and answers with false.
  it.each([
    ['0.25.0', 'v0.26.0', true],
    ['0.26.0', '0.26.0', false],
    ['0.25.0', 'latest', false],
  ])('finds %s beside %s outdated: %s', (current, latest, expected) => {
    vi.spyOn(console, 'warn').mockReturnValue();
    expect(TestBed.inject(SettingsService).isVersionOutdated(current, latest)).toBe(expected);
  });
});

describe('newestStableRelease', () => {
  const release = (name: unknown, created_at: unknown): object => ({ name, created_at });

  it('takes the stable release that was created last', () => {
    // The later entries drop out although they carry newer dates: the beta and the nightly by
    // their markers, 0.27.0-3 by its suffix, and the one without a name because it is no usable
    // release.
    const releases = [
      release('v0.24.1', '2026-03-01T00:00:00Z'),
      release('v0.25.0', '2026-05-01T00:00:00Z'),
      release('v0.26.0-beta.1', '2026-06-01T00:00:00Z'),
      release('v0.27.0-3', '2026-06-02T00:00:00Z'),
      release('Nightly 0.27.0', '2026-06-03T00:00:00Z'),
      release(null, '2026-06-04T00:00:00Z'),
      null,
    ];
    expect(newestStableRelease(releases)).toBe('v0.25.0');
  });

  // Each row is a list of arguments, so the first one hands over an empty list.
  it.each([[[]], [{ message: 'rate limit' }], ['<html>']])('finds none in %j', (releases) => {
    expect(newestStableRelease(releases)).toBeUndefined();
  });
});

// The first identifier after the hyphen decides and must be "nightly" in full. What follows a plus
// does not count, and text that is no semantic version falls to stable.
it.each([
  ['v1.2.0-nightly.20260501', 'nightly'],
  ['1.2.0-beta.nightly', 'stable'],
  ['1.2.0-nightlyish', 'stable'],
  ['1.2.0+nightly', 'stable'],
  ['nightly', 'stable'],
])('%s belongs to the channel %s', (version, channel) => {
  expect(releaseChannelOfVersion(version)).toBe(channel);
});
