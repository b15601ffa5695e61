/**
 * The pages of this version, named as in their addresses; those of a source by its kind and their section, such as
 * `playlists/all`. What would lead to any other page leads to the sources.
 */
export const AVAILABLE_PAGES: ReadonlySet<string> = new Set([
  'dashboard',
  'sources',
  'playlists/all',
  'playlists/groups',
  'xtreams/vod',
  'xtreams/series',
  'xtreams/recently-added',
  'xtreams/search',
  'search',
  'settings',
  'xtreams/live',
  'stalker/itv',
  'stalker/radio',
  'stalker/vod',
  'stalker/series',
]);
