import type { WorkspaceProvider, WorkspaceRouteContext, WorkspaceSection } from './workspace-route';

/** The way to one section of a source. */
export interface PlaylistSectionLink {
  icon: string;
  section: WorkspaceSection;
  path: string[];
  /** Whether the link is the current one only on exactly its own address. */
  exact?: boolean;
}

type Entry = Pick<PlaylistSectionLink, 'icon' | 'section' | 'exact'>;

const ENTRIES: Record<WorkspaceProvider, { primary: Entry[]; secondary: Entry[] }> = {
  xtreams: {
    primary: [
      { icon: 'movie', section: 'vod' },
      { icon: 'live_tv', section: 'live' },
      { icon: 'tv', section: 'series' },
    ],
    secondary: [
      { icon: 'new_releases', section: 'recently-added' },
      { icon: 'search', section: 'search' },
    ],
  },
  stalker: {
    primary: [
      { icon: 'movie', section: 'vod' },
      { icon: 'live_tv', section: 'itv' },
      { icon: 'radio', section: 'radio' },
      { icon: 'tv', section: 'series' },
    ],
    secondary: [{ icon: 'search', section: 'search' }],
  },
  playlists: {
    primary: [
      { icon: 'tv', section: 'all', exact: true },
      { icon: 'folder', section: 'groups', exact: true },
    ],
    secondary: [],
  },
};

/** The sections of a source for the rail, which shows them in two groups. */
export function buildPlaylistSectionRail({ provider, playlistId }: WorkspaceRouteContext): {
  primary: PlaylistSectionLink[];
  secondary: PlaylistSectionLink[];
} {
  const linksOf = (entries: Entry[]): PlaylistSectionLink[] =>
    entries.map((entry) => ({ ...entry, path: ['/workspace', provider, playlistId, entry.section] }));
  const { primary, secondary } = ENTRIES[provider];
  return { primary: linksOf(primary), secondary: linksOf(secondary) };
}
