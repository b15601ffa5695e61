/**
 * The pages of this version, named as in their addresses; those of a source by its kind and their section, such as
 * `playlists/all`. What would lead to any other page leads to the sources.
 */
export const AVAILABLE_PAGES: ReadonlySet<string> = new Set([
  'dashboard',
  'sources',
  'playlists/all',
  'playlists/groups',
  'playlists/favorites',
  'playlists/recent',
  'xtreams/vod',
  'xtreams/series',
  'xtreams/recently-added',
  'xtreams/discover',
  'xtreams/search',
  'xtreams/favorites',
  'xtreams/recent',
  'search',
  'browse',
  'downloads',
  'global-favorites',
  'global-recent',
  'settings',
  'xtreams/live',
  'stalker/itv',
  'stalker/radio',
  'stalker/vod',
  'stalker/series',
  'stalker/search',
  'stalker/discover',
  'stalker/favorites',
  'stalker/recent',
]);
