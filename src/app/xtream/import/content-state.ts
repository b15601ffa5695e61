import type { DbOperationPhase } from '~common/bridge/bridge-records';
import type { XtreamCategoryRow, XtreamContentRow } from '~common/portals/xtream-records';
import { XTREAM_SECTIONS, type XtreamSection } from '~/playlists/xtream/sections';
import type { XtreamLoadPhase } from '~/playlists/xtream/xtream-data-source';

/** Which lists a page needs: one, or all three. */
export type XtreamContentScope = XtreamSection | 'search' | 'recently-added';

/** `idle`: nobody has asked for the list yet. */
export type XtreamContentLoadState = 'idle' | 'loading' | 'ready' | 'error';

/** Why a list can't be shown. */
export type XtreamContentInitBlockReason = 'cancelled' | 'expired' | 'inactive' | 'unavailable' | 'error';

export type XtreamImportPhase = XtreamLoadPhase | DbOperationPhase | 'preparing-content';

export interface SectionContent {
  /** Without hidden and withheld ones. */
  readonly categories: readonly XtreamCategoryRow[];
  readonly titles: readonly XtreamContentRow[];
  readonly loadState: XtreamContentLoadState;
  /** Of `error`. */
  readonly blockReason: XtreamContentInitBlockReason | null;
}

/** The section that is fetched at the moment, also while its old list is shown. */
export interface ImportProgress {
  readonly id: string;
  readonly section: XtreamSection;
  readonly phase: XtreamImportPhase | null;
  readonly done: number;
  readonly total: number;
  readonly isCancelling: boolean;
  /** The user has asked for it, and wants to see it. */
  readonly isWanted: boolean;
}

export interface XtreamContentState {
  readonly sections: Readonly<Record<XtreamSection, SectionContent>>;
  readonly contentScope: XtreamContentScope | null;
  readonly importProgress: ImportProgress | null;
}

const NO_CONTENT: SectionContent = { categories: [], titles: [], loadState: 'idle', blockReason: null };

export const INITIAL_CONTENT_STATE: XtreamContentState = {
  sections: { live: NO_CONTENT, vod: NO_CONTENT, series: NO_CONTENT },
  contentScope: null,
  importProgress: null,
};

export function sectionsOf(scope: XtreamContentScope | null): readonly XtreamSection[] {
  return scope === 'live' || scope === 'vod' || scope === 'series' ? [scope] : XTREAM_SECTIONS;
}

/** The page has nothing to show: none of its lists is there. */
export function blockReasonOf({
  sections,
  contentScope,
}: Pick<XtreamContentState, 'sections' | 'contentScope'>): XtreamContentInitBlockReason | null {
  const shown = sectionsOf(contentScope).map((section) => sections[section]);
  return shown.every(({ loadState }) => loadState === 'error') ? shown[0].blockReason : null;
}

/** The page shows an import in place of its list: there is none, or the user wants a new one. */
export function isWaitingForImport({ sections, contentScope, importProgress }: XtreamContentState): boolean {
  if (!importProgress) return false;
  const shown = sectionsOf(contentScope).map((section) => sections[section]);
  return importProgress.isWanted || shown.every(({ loadState }) => loadState === 'loading');
}
