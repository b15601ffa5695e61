import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import type { Translator } from '~/core/locale/translator';
import type { WorkspaceRoute, WorkspaceRouteContext } from '~/navigation/workspace-route';
import { PAGE_LABEL_KEYS, railSectionLabelKey } from '../rail/rail-links';

/** What the header's search field is on a page. */
export interface SearchCapability {
  /**
   * Filters the page, asks the source, leads to the full search at Enter, finds only what is loaded so far, or
   * does nothing.
   */
  behavior: 'local-filter' | 'remote-search' | 'advanced-only' | 'degraded-loaded-only' | 'disabled';
  placeholderKey: string;
  /** What is searched; translated, like `statusLabel`. Either may be empty. */
  scopeLabel: string;
  statusLabel: string;
  /** Where Enter leads. */
  advancedRouteTarget?: string[];
}

interface SearchSituation {
  route: WorkspaceRoute;
  /** The Xtream source that the dashboard searches. */
  dashboardXtreamContext: WorkspaceRouteContext | null;
  dashboardSourceName: string;
  canSearchGlobally: boolean;
  /** Of the selected category. */
  categoryName: string;
  /** Whether the source can't search, so that only loaded channels are filtered. */
  isLoadedOnly: boolean;
}

const SEARCHED_SECTIONS: WorkspaceRoute['section'][] = ['vod', 'series', 'live', 'itv', 'radio'];

export function buildSearchCapability(situation: SearchSituation, translate: Translator): SearchCapability {
  const { route, dashboardXtreamContext: source, canSearchGlobally, isLoadedOnly } = situation;
  const disabled: SearchCapability = {
    behavior: 'disabled',
    placeholderKey: 'WORKSPACE.SHELL.SEARCH_PLAYLIST_PLACEHOLDER',
    scopeLabel: '',
    statusLabel: '',
  };
  if (route.kind === 'settings') {
    const placeholderKey = 'WORKSPACE.SHELL.SEARCH_SETTINGS_PLACEHOLDER';
    return { ...disabled, behavior: 'local-filter', placeholderKey };
  }
  const scopeLabel = buildSearchScopeLabel(situation, translate);
  if (route.kind === 'dashboard') {
    if (canSearchGlobally) {
      const placeholderKey = 'WORKSPACE.SHELL.SEARCH_GLOBAL_PLACEHOLDER';
      return {
        ...disabled,
        behavior: 'advanced-only',
        placeholderKey,
        advancedRouteTarget: ['/workspace/search'],
      };
    }
    if (!source) return disabled;
    const advancedRouteTarget = ['/workspace', source.provider, source.playlistId, 'search'];
    // No source is open there, so the field names the one that it searches.
    return {
      ...disabled,
      behavior: 'advanced-only',
      scopeLabel: situation.dashboardSourceName,
      advancedRouteTarget,
    };
  }
  if (route.kind === 'global-search') {
    const behavior = canSearchGlobally ? 'remote-search' : 'disabled';
    return { ...disabled, behavior, placeholderKey: 'WORKSPACE.SHELL.SEARCH_GLOBAL_PLACEHOLDER', scopeLabel };
  }
  if (route.searchMode === 'none') return disabled;
  return {
    behavior: isLoadedOnly ? 'degraded-loaded-only' : route.searchMode,
    placeholderKey: searchPlaceholderKey(route),
    scopeLabel,
    statusLabel: isLoadedOnly ? translate('WORKSPACE.SHELL.SEARCH_STATUS_LOADED_ONLY') : '',
  };
}

export function isGloballySearchable(playlist: PlaylistMeta): boolean {
  switch (sourceTypeOf(playlist)) {
    case 'xtream':
      return true;
    case 'stalker':
      return false;
    case 'm3u':
      return Boolean(playlist.filePath || playlist.url || playlist.count);
  }
}

function searchPlaceholderKey({ kind, context, section }: WorkspaceRoute): string {
  if (kind === 'sources') return 'WORKSPACE.SHELL.SEARCH_SOURCES_PLACEHOLDER';
  if (section === 'search') return 'WORKSPACE.SHELL.SEARCH_PLAYLIST_PLACEHOLDER';
  return context && SEARCHED_SECTIONS.includes(section)
    ? 'WORKSPACE.SHELL.SEARCH_SECTION_PLACEHOLDER'
    : 'WORKSPACE.SHELL.FILTER_SECTION_PLACEHOLDER';
}

function buildSearchScopeLabel(
  { route: { kind, section, titleSection }, categoryName }: SearchSituation,
  translate: Translator,
): string {
  const placeKey = PAGE_LABEL_KEYS[kind];
  if (placeKey) return translate(placeKey);
  if (!section) return '';
  const label = translate(railSectionLabelKey('playlists', section));
  return SEARCHED_SECTIONS.includes(section) && categoryName && !titleSection
    ? `${label} / ${categoryName}`
    : label;
}
