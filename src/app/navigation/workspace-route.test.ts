/*
 * Checks what the parser reads from workspace addresses, and what the pattern for Xtream sections
 * captures. The large table pairs each address with its kind, search mode and side panel,
 * including unknown and incomplete ones, which must give an answer instead of throwing. Smaller
 * tests cover the source, the section and the scope of the favourites.
 */
import { describe, expect, it } from 'vitest';
import { parseWorkspaceRoute, XTREAM_SECTION_ROUTE_PATTERN } from './workspace-route';

describe('an address of the workspace', () => {
  // An area must be known by name: `constructor` is unknown, though a lookup in a plain object
  // would find an inherited member. A provider without an id is unknown as well. For downloads,
  // `recording` alone is still the list, while `42` or `recording/9` is a single item without
  // search or panel.
  it.each([
    ['', 'unknown', 'none', 'none'],
    ['/settings', 'unknown', 'none', 'none'],
    ['/workspace', 'dashboard', 'advanced-only', 'none'],
    ['/workspace?q=x', 'dashboard', 'advanced-only', 'none'],
    ['/workspace/sources#top', 'sources', 'local-filter', 'sources'],
    ['/workspace/settings/general', 'settings', 'local-filter', 'settings'],
    ['/workspace/search?q=news', 'global-search', 'remote-search', 'none'],
    ['/workspace/browse', 'browse', 'none', 'none'],
    ['/workspace/constructor', 'unknown', 'none', 'none'],
    ['/workspace/xtreams', 'unknown', 'none', 'none'],
    ['/workspace/downloads', 'downloads', 'local-filter', 'none'],
    ['/workspace/downloads/42', 'downloads', 'none', 'none'],
    ['/workspace/downloads/recording', 'downloads', 'local-filter', 'none'],
    ['/workspace/downloads/recording/9', 'downloads', 'none', 'none'],
    ['/workspace/xtreams/7', 'portal', 'none', 'none'],
    ['/workspace/xtreams/7/vod/12?q=abc', 'portal', 'local-filter', 'category'],
    ['/workspace/xtreams/7/search', 'portal', 'remote-search', 'none'],
    ['/workspace/xtreams/7/library', 'portal', 'none', 'none'],
    ['/workspace/xtreams/7/downloads', 'portal', 'local-filter', 'collection'],
    ['/workspace/xtreams/7/downloads/abc', 'portal', 'none', 'none'],
    ['/workspace/stalker/3/itv', 'portal', 'remote-search', 'category'],
    ['/workspace/playlists/5/groups', 'portal', 'local-filter', 'none'],
    ['/workspace/playlists/5/live', 'portal', 'none', 'none'],
  ])('%s is a page of kind %s with the search %s and the panel %s', (url, kind, searchMode, contextPanel) => {
    // Worked out from the expected mode: only filtering and asking the source keep the text in the
    // address, so `advanced-only` counts as false like `none`.
    const usesQuerySearch = searchMode === 'local-filter' || searchMode === 'remote-search';
    expect(parseWorkspaceRoute(url)).toMatchObject({ kind, searchMode, contextPanel, usesQuerySearch });
  });

  it('names the source and its section', () => {
    expect(parseWorkspaceRoute('/workspace/xtreams/7/vod/12?q=abc')).toMatchObject({
      context: { provider: 'xtreams', playlistId: '7' },
      section: 'vod',
    });
    // `actor` is no known section, so the section is null although the address still belongs to
    // source 7.
    expect(parseWorkspaceRoute('/workspace/xtreams/7/actor/3')).toMatchObject({ section: null });
    expect(parseWorkspaceRoute('/workspace/sources')).toMatchObject({ context: null, section: null });
  });

  // The scope counts only in the favourites of the `xtreams` and `stalker` providers, so
  // `scope=all` has no effect under `recent` or `playlists`.
  it.each([
    ['/workspace/stalker/3/favorites?scope=all', true],
    ['/workspace/stalker/3/favorites?scope=playlist', false],
    ['/workspace/stalker/3/recent?scope=all', false],
    ['/workspace/playlists/3/favorites?scope=all', false],
  ])('%s shows the favourites of all sources: %s', (url, isAll) => {
    expect(parseWorkspaceRoute(url).isPortalFavoritesAllScope).toBe(isAll);
  });
});

// The category must be digits. `all` therefore leaves the third group undefined while the address
// still matches, and `downloads` is not among the pattern's sections, so nothing matches.
it.each([
  [XTREAM_SECTION_ROUTE_PATTERN, '/workspace/xtreams/a-1/vod/12?q=x', ['a-1', 'vod', '12']],
  [XTREAM_SECTION_ROUTE_PATTERN, '/workspace/xtreams/a-1/vod/all', ['a-1', 'vod', undefined]],
  [XTREAM_SECTION_ROUTE_PATTERN, '/workspace/xtreams/a-1/downloads', undefined],
])('%s finds in %s %j', (pattern, url, expected) => {
  // Dropping the first entry, the whole match, leaves the groups; without a match the result is
  // undefined.
  expect(pattern.exec(url)?.slice(1)).toEqual(expected);
});
