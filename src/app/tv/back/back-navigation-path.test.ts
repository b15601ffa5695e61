/*
 * Pins down which address lies one level above another as pairs of input and result, with null
 * where no level is left. The function works on strings alone, so no Angular setup is needed.
 */
import { describe, expect, it } from 'vitest';
import { resolveBackNavigationPath } from './back-navigation-path';

const DASHBOARD = '/workspace/dashboard';

describe('resolveBackNavigationPath', () => {
  // In '/workspace/xtreams/7/live/12' the parent has four segments and is a page. Without the 12
  // it has three, which under a source kind is no page, so the top page takes its place.
  it.each([
    ['/', null],
    ['/workspace', null],
    ['/workspace/dashboard?x=1', null],
    ['/workspace/sources', DASHBOARD],
    ['/workspace/global-favorites?scope=all#top', DASHBOARD],
    ['/workspace/settings/general?q=a/b#c/d', DASHBOARD],
    ['/workspace/playlists/7', DASHBOARD],
    ['/workspace/playlists/7/all', DASHBOARD],
    ['/workspace/xtreams/7/live', DASHBOARD],
    ['/workspace/xtreams/7/live/12', '/workspace/xtreams/7/live'],
    ['/workspace/xtreams/7/vod/12/99', '/workspace/xtreams/7/vod/12'],
    ['/workspace/stalker/7/downloads/3', '/workspace/stalker/7/downloads'],
    ['/workspace/stalker/7/actor/31', DASHBOARD],
    ['/workspace/downloads/5', '/workspace/downloads'],
    ['/workspace/downloads/recording/5', '/workspace/downloads'],
  ])('%s leads to %s', (url, expected) => expect(resolveBackNavigationPath(url, DASHBOARD)).toBe(expected));

  it('ends on the sources page while the dashboard is off', () => {
    // The same address led to the dashboard above; as the top page it gives null.
    expect(resolveBackNavigationPath('/workspace/sources', '/workspace/sources')).toBeNull();
    expect(resolveBackNavigationPath('/workspace/xtreams/7/live', '/workspace/sources')).toBe(
      '/workspace/sources',
    );
  });
});
