/*
 * Checks which platform a user agent text stands for, and that the removal of all sources is
 * offered only in an ordinary browser. The second part binds its own text to `TV_USER_AGENT` and,
 * for the desktop, puts a host in place before the token is resolved.
 */
import { TestBed } from '@angular/core/testing';
import { describe, expect, it } from 'vitest';
import {
  detectTvPlatform,
  SETTINGS_PLAYLIST_MANAGEMENT,
  TV_USER_AGENT,
  type TvPlatform,
} from './tv-runtime.service';
import { standInHost } from '../../testing/desktop-host';

/**
 * Leaves its bracket open; each row goes on with a model and closes it.
 */
const ANDROID = 'Mozilla/5.0 (Linux; Android 12; ';

describe('detectTvPlatform', () => {
  // A bare `TV` counts only between delimiters, so `TVision` is no TV. `SmartTV` without Android
  // isn't one either.
  it.each<[string | undefined, TvPlatform]>([
    [undefined, 'browser'],
    ['', 'browser'],
    ['Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/148.0 Safari/537.36', 'browser'],
    ['Mozilla/5.0 (SMART-TV; LINUX; Tizen 9.0) AppleWebKit/537.36 Version/9.0 TV Safari/537.36', 'tizen'],
    ['Mozilla/5.0 (Web0S; Linux/SmartTV) AppleWebKit/537.36 Chrome/120.0 Safari/537.36', 'webos'],
    [`${ANDROID}AFTSS Build/NS6265) AppleWebKit/537.36`, 'fire-tv'],
    ['Mozilla/5.0 (Linux) Fire - TV', 'fire-tv'],
    [`${ANDROID}BRAVIA 4K VH2) AppleWebKit/537.36`, 'android-tv'],
    [`${ANDROID}Google-TV Streamer) AppleWebKit/537.36`, 'android-tv'],
    [`${ANDROID}TV) AppleWebKit/537.36`, 'android-tv'],
    [`${ANDROID}TVision 7) AppleWebKit/537.36`, 'browser'],
    [`${ANDROID}Pixel 9) AppleWebKit/537.36 Mobile Safari/537.36`, 'browser'],
    ['Mozilla/5.0 (SmartTV; Linux) AppleWebKit/537.36', 'browser'],
  ])('%s is %s', (text, platform) => expect(detectTvPlatform(text)).toBe(platform));
});

describe('SETTINGS_PLAYLIST_MANAGEMENT', () => {
  it.each([
    ['an ordinary browser', 'Mozilla/5.0 (X11; Linux x86_64)', undefined, true],
    ['the desktop window', 'Mozilla/5.0 (X11; Linux x86_64)', {}, false],
    ['a TV', 'Mozilla/5.0 (Web0S; Linux/SmartTV)', undefined, false],
  ])('in %s', (_place, userAgent, host, expected) => {
    // An empty object is truthy, so the desktop row gets a host and the others none.
    if (host) standInHost(host);
    // Has to come before the first `inject`, as the platform is worked out once, when its service
    // is created.
    TestBed.configureTestingModule({ providers: [{ provide: TV_USER_AGENT, useValue: userAgent }] });
    expect(TestBed.inject(SETTINGS_PLAYLIST_MANAGEMENT)).toBe(expected);
  });
});
