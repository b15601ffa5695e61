/*
 * Builds the links of the navigation rail for the workspace pages, the settings and the sections
 * of one source. Tables map pages and sections to translation keys, and the link builders
 * translate them during the call, so links have to be built anew to appear in another language.
 * The label functions for sections and drawers return only keys and leave translating to the
 * caller. Nothing here keeps state.
 */
import type { Translator } from '~/core/locale/translator';
import { buildPlaylistSectionRail, type PlaylistSectionLink } from '~/navigation/playlist-section-rail';
import type {
  WorkspaceContextPanel,
  WorkspaceProvider,
  WorkspaceRoute,
  WorkspaceRouteContext,
  WorkspaceSection,
} from '~/navigation/workspace-route';
import type { RailLink } from '~/widgets/rails/portal-rail-links.component';

/**
 * The type demands a key for each section, so a new section doesn't compile until it is named
 * here. The sections live and itv share one name.
 */
const SECTION_LABEL_KEYS: Record<WorkspaceSection, string> = {
  vod: 'WORKSPACE.SHELL.RAIL_MOVIES',
  live: 'WORKSPACE.SHELL.RAIL_LIVE',
  itv: 'WORKSPACE.SHELL.RAIL_LIVE',
  radio: 'WORKSPACE.SHELL.RAIL_RADIO',
  series: 'WORKSPACE.SHELL.RAIL_SERIES',
  'recently-added': 'WORKSPACE.SHELL.RAIL_RECENTLY_ADDED',
  search: 'WORKSPACE.SHELL.RAIL_SEARCH',
  recent: 'WORKSPACE.SHELL.RAIL_RECENT',
  favorites: 'WORKSPACE.SHELL.RAIL_FAVORITES',
  downloads: 'WORKSPACE.SHELL.RAIL_DOWNLOADS',
  // "All channels" are those of all sources.
  all: 'WORKSPACE.SHELL.RAIL_LIVE',
  groups: 'WORKSPACE.SHELL.RAIL_GROUPS',
  library: 'WORKSPACE.SHELL.RAIL_CONTEXT_ACTIONS',
};

/** The names of the pages that belong to no source. */
export const PAGE_LABEL_KEYS: Record<WorkspaceRoute['kind'], string> = {
  unknown: '',
  portal: '',
  dashboard: 'WORKSPACE.SHELL.RAIL_DASHBOARD',
  sources: 'WORKSPACE.SHELL.RAIL_SOURCES',
  'global-search': 'WORKSPACE.SHELL.RAIL_GLOBAL_SEARCH',
  browse: 'WORKSPACE.SHELL.RAIL_ALL_CHANNELS',
  'global-favorites': 'HOME.PLAYLISTS.GLOBAL_FAVORITES',
  'global-recent': 'WORKSPACE.SHELL.RAIL_GLOBAL_RECENT',
  downloads: 'WORKSPACE.SHELL.RAIL_DOWNLOADS',
  settings: 'WORKSPACE.SHELL.RAIL_SETTINGS',
};

/**
 * Both are translation keys, not finished texts.
 */
interface DrawerLabelKeys {
  /** Name of the button that opens the drawer. */
  aria: string;
  /** What the drawer holds. */
  tooltip: string;
}

/** The pages that belong to no source. */
export function buildWorkspaceLinks(
  has: { dashboard: boolean; globalSearch: boolean; allChannels: boolean },
  translate: Translator,
): RailLink[] {
  // The fourth item is the path segment where it differs from the kind: global-search is found at
  // /workspace/search. The order here is the order in the rail.
  const pages: [kind: WorkspaceRoute['kind'], icon: string, isShown: boolean, page?: string][] = [
    ['dashboard', 'dashboard', has.dashboard],
    ['sources', 'library_books', true],
    ['global-search', 'search', has.globalSearch, 'search'],
    ['browse', 'grid_view', has.allChannels],
    ['global-favorites', 'favorite', true],
    ['global-recent', 'history', true],
  ];
  // Without a fourth item the kind is the segment, so browse leads to /workspace/browse. The label
  // is still looked up by kind, as the table doesn't know the segments.
  return pages
    .filter(([, , isShown]) => isShown)
    .map(([kind, icon, , page = kind]) => ({
      icon,
      tooltip: translate(PAGE_LABEL_KEYS[kind]),
      path: [`/workspace/${page}`],
      exact: page !== 'sources',
    }));
}

export function buildSettingsLinks(translate: Translator): RailLink[] {
  const tooltip = translate('WORKSPACE.SHELL.RAIL_SETTINGS');
  const label = translate('WORKSPACE.SHELL.OPEN_SETTINGS');
  // A list of one, in the form that the rail takes for its other links.
  return [{ icon: 'settings', tooltip, label, path: ['/workspace/settings'] }];
}

/** The sections of one source, in the two groups of the rail. */
export function buildSourceLinks(
  context: WorkspaceRouteContext,
  translate: Translator,
): { primary: RailLink[]; secondary: RailLink[] } {
  // The split into two groups and their order are decided there; here the links only get their
  // names.
  const { primary, secondary } = buildPlaylistSectionRail(context);
  // The tooltip comes after the spread, so it would replace one that the link brought along.
  const name = (link: PlaylistSectionLink): RailLink => ({
    ...link,
    tooltip: translate(railSectionLabelKey(context.provider, link.section)),
  });
  return { primary: primary.map(name), secondary: secondary.map(name) };
}

export function railSectionLabelKey(
  provider: WorkspaceProvider,
  section: WorkspaceSection | null | undefined,
): string {
  // Has to come before the table, which knows one name per section and can't tell providers apart.
  // The library is RAIL_LIBRARY for xtreams and RAIL_CONTEXT_ACTIONS for the others.
  if (provider === 'xtreams' && section === 'library') return 'WORKSPACE.SHELL.RAIL_LIBRARY';
  // A section of null or undefined takes the table's entry for library.
  return SECTION_LABEL_KEYS[section ?? 'library'];
}

/**
 * Panels without a case of their own get the texts for categories.
 */
export function contextDrawerLabelKeys(panel: WorkspaceContextPanel): DrawerLabelKeys {
  switch (panel) {
    case 'sources':
    case 'collection':
      return labelKeysOf('FILTERS');
    case 'settings':
      return labelKeysOf('SETTINGS');
    default:
      return labelKeysOf('CATEGORIES');
  }
}

/**
 * FILTERS gives keys that end in CONTEXT_DRAWER_FILTERS_TOGGLE and CONTEXT_DRAWER_FILTERS_TOOLTIP,
 * so both have to exist in the translations for each content.
 */
function labelKeysOf(content: string): DrawerLabelKeys {
  return {
    aria: `WORKSPACE.SHELL.CONTEXT_DRAWER_${content}_TOGGLE`,
    tooltip: `WORKSPACE.SHELL.CONTEXT_DRAWER_${content}_TOOLTIP`,
  };
}
