import type { PlaylistMeta } from '~common/playlists/playlist';
import { type SourceType, sourceTypeOf } from '~common/playlists/playlist-kind';

/** The kinds of sources, as addresses name them. */
export const WORKSPACE_PROVIDERS = ['xtreams', 'stalker', 'playlists'] as const;
export type WorkspaceProvider = (typeof WORKSPACE_PROVIDERS)[number];

const WORKSPACE_SECTIONS = [
  'all',
  'downloads',
  'favorites',
  'groups',
  'itv',
  'library',
  'live',
  'recent',
  'recently-added',
  'radio',
  'search',
  'series',
  'vod',
] as const;
export type WorkspaceSection = (typeof WORKSPACE_SECTIONS)[number];

export interface WorkspaceRouteContext {
  provider: WorkspaceProvider;
  /** As it stands in the address. */
  playlistId: string;
}

/** What the header's search field does: nothing, filter the page, ask the source, or only lead to the full search. */
export type WorkspaceSearchMode = 'none' | 'local-filter' | 'remote-search' | 'advanced-only';
export type WorkspaceContextPanel = 'none' | 'sources' | 'settings' | 'category' | 'collection';

/** What an address of the workspace says. */
export interface WorkspaceRoute {
  /** A page of a source is a `portal` page, whatever the kind of the source. */
  kind:
    | 'unknown'
    | 'portal'
    | 'dashboard'
    | 'sources'
    | 'settings'
    | 'global-favorites'
    | 'global-recent'
    | 'global-search'
    | 'browse'
    | 'downloads';
  /** The open source; null on pages that belong to none. */
  context: WorkspaceRouteContext | null;
  section: WorkspaceSection | null;
  /** Whether the favourites of a portal are shown together with those of all other sources. */
  isPortalFavoritesAllScope: boolean;
  searchMode: WorkspaceSearchMode;
  /** Whether the search text is kept in the address. */
  usesQuerySearch: boolean;
  /** Of a title with a page of its own: the section that is searched from there. */
  titleSection: string | null;
  /** What the side panel shows. */
  contextPanel: WorkspaceContextPanel;
}

/** Start of the address of a section with films, series or channels. Groups: source, section and maybe category. */
export const XTREAM_SECTION_ROUTE_PATTERN = /^\/workspace\/xtreams\/([^/?#]+)\/(live|vod|series)(?:\/(\d+))?/;
type PageTools = [WorkspaceSearchMode, WorkspaceContextPanel];

const NO_TOOLS: PageTools = ['none', 'none'];

const PAGES = new Map<string | undefined, [WorkspaceRoute['kind'], ...PageTools]>([
  [undefined, ['dashboard', 'advanced-only', 'none']],
  ['dashboard', ['dashboard', 'advanced-only', 'none']],
  ['sources', ['sources', 'local-filter', 'sources']],
  ['settings', ['settings', 'local-filter', 'settings']],
  ['global-favorites', ['global-favorites', 'local-filter', 'none']],
  ['global-recent', ['global-recent', 'local-filter', 'none']],
  ['browse', ['browse', ...NO_TOOLS]],
  ['search', ['global-search', 'remote-search', 'none']],
  ['downloads', ['downloads', 'local-filter', 'none']],
]);

const SECTION_TOOLS: Record<WorkspaceProvider, Partial<Record<WorkspaceSection, PageTools>>> = {
  playlists: {
    all: ['local-filter', 'none'],
    groups: ['local-filter', 'none'],
    favorites: ['local-filter', 'none'],
    recent: ['local-filter', 'none'],
  },
  xtreams: {
    live: ['local-filter', 'category'],
    vod: ['local-filter', 'category'],
    series: ['local-filter', 'category'],
    favorites: ['local-filter', 'none'],
    recent: ['local-filter', 'none'],
    'recently-added': ['local-filter', 'none'],
    downloads: ['local-filter', 'collection'],
    search: ['remote-search', 'none'],
  },
  stalker: {
    itv: ['remote-search', 'category'],
    radio: ['remote-search', 'category'],
    vod: ['remote-search', 'category'],
    series: ['remote-search', 'category'],
    search: ['remote-search', 'none'],
    favorites: ['local-filter', 'none'],
    recent: ['local-filter', 'none'],
    downloads: ['local-filter', 'collection'],
  },
};

const PROVIDER_OF_TYPE: Record<SourceType, WorkspaceProvider> = {
  xtream: 'xtreams',
  stalker: 'stalker',
  m3u: 'playlists',
};

export function workspaceProviderOf(
  playlist: Pick<PlaylistMeta, 'serverUrl' | 'macAddress'>,
): WorkspaceProvider {
  return PROVIDER_OF_TYPE[sourceTypeOf(playlist)];
}

/** Reads an address of the program, with its query; any text gives an answer. */
export function parseWorkspaceRoute(url: string): WorkspaceRoute {
  const [path, query] = url.split('#', 1)[0].split('?');
  const [root, ...segments] = path.split('/').filter((segment) => segment !== '');
  if (root !== 'workspace') return routeOf('unknown', NO_TOOLS);

  const [area, id] = segments;
  const provider = WORKSPACE_PROVIDERS.find((known) => known === area);
  if (provider && id !== undefined) {
    const section = WORKSPACE_SECTIONS.find((known) => known === segments[2]) ?? null;
    const isAllFavorites =
      provider !== 'playlists' &&
      section === 'favorites' &&
      new URLSearchParams(query).get('scope') === 'all';
    const isTitle =
      provider === 'xtreams' && (section === 'vod' || section === 'series') && segments.length > 4;
    const isDownload = provider !== 'playlists' && section === 'downloads' && segments.length === 4;
    return {
      ...routeOf('portal', isDownload ? NO_TOOLS : sectionTools(provider, section)),
      context: { provider, playlistId: id },
      section,
      titleSection: isTitle ? `/workspace/${provider}/${id}/${section}` : null,
      isPortalFavoritesAllScope: isAllFavorites,
    };
  }

  const [kind, ...tools] = PAGES.get(area) ?? ['unknown', ...NO_TOOLS];
  return routeOf(kind, kind === 'downloads' && isDownloadDetail(segments) ? NO_TOOLS : tools);
}

function sectionTools(provider: WorkspaceProvider, section: WorkspaceSection | null | undefined): PageTools {
  return (section && SECTION_TOOLS[provider][section]) ?? NO_TOOLS;
}

/** `downloads/<id>` or `downloads/recording/<id>`. */
function isDownloadDetail([, id, ...rest]: string[]): boolean {
  return id === 'recording' ? rest.length === 1 : id !== undefined && rest.length === 0;
}

function routeOf(kind: WorkspaceRoute['kind'], [searchMode, contextPanel]: PageTools): WorkspaceRoute {
  return {
    kind,
    context: null,
    section: null,
    isPortalFavoritesAllScope: false,
    searchMode,
    usesQuerySearch: searchMode === 'local-filter' || searchMode === 'remote-search',
    titleSection: null,
    contextPanel,
  };
}
