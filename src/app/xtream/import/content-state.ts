import type { DbOperationPhase } from '~common/bridge/bridge-records';
import type { XtreamCategoryRow, XtreamContentRow } from '~common/portals/xtream-records';
import { XTREAM_SECTIONS, type XtreamSection } from '~/playlists/xtream/sections';
import type { XtreamLoadPhase } from '~/playlists/xtream/xtream-data-source';

/** Which lists a page needs, by its place in the address. The page of a title can do without. */
const SECTIONS = {
  live: ['live'],
  vod: ['vod'],
  series: ['series'],
  'vod/title': ['vod'],
  'series/title': ['series'],
  search: XTREAM_SECTIONS,
  'recently-added': XTREAM_SECTIONS,
  discover: ['vod', 'series'],
  actor: ['vod', 'series'],
} as const satisfies Record<string, readonly XtreamSection[]>;
const CAN_DO_WITHOUT: readonly (XtreamContentScope | null)[] = ['vod/title', 'series/title', 'actor'];

export type XtreamContentScope = keyof typeof SECTIONS;

export function isXtreamContentScope(text: string): text is XtreamContentScope {
  return Object.hasOwn(SECTIONS, text);
}

/** `idle`: nobody has asked for the list yet. */
export type XtreamContentLoadState = 'idle' | 'loading' | 'ready' | 'error';

/** Why a list can't be shown; `says` is the provider's own reason. */
export type XtreamContentInitBlockReason =
  | 'cancelled'
  | 'expired'
  | 'inactive'
  | 'moved'
  | 'protected'
  | 'unavailable'
  | 'error'
  | { readonly says: string };

export type XtreamImportPhase = XtreamLoadPhase | DbOperationPhase | 'preparing-content';

export interface SectionContent {
  /** Without hidden and withheld ones. */
  readonly categories: readonly XtreamCategoryRow[];
  /** While the list is `loading`, those that the page begins with, or none. */
  readonly titles: readonly XtreamContentRow[];
  readonly loadState: XtreamContentLoadState;
  /** Of `error`. */
  readonly blockReason: XtreamContentInitBlockReason | null;
}

/** How far a section is that is still to come. */
export interface SectionProgress {
  readonly phase: XtreamImportPhase;
  readonly done: number;
  readonly total: number;
}

/** An import, also while older lists are shown. */
export interface ImportProgress {
  readonly id: string;
  readonly sections: ReadonlyMap<XtreamSection, SectionProgress>;
  readonly isCancelling: boolean;
  /** The user has opened the source for it, and wants to see it. */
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
  return scope ? SECTIONS[scope] : XTREAM_SECTIONS;
}

/** The page has nothing to show: none of its lists is there. */
export function blockReasonOf({
  sections,
  contentScope,
}: Pick<XtreamContentState, 'sections' | 'contentScope'>): XtreamContentInitBlockReason | null {
  const shown = sectionsOf(contentScope).map((section) => sections[section]);
  if (CAN_DO_WITHOUT.includes(contentScope)) return null;
  return shown.every(({ loadState }) => loadState === 'error') ? shown[0].blockReason : null;
}

/** What an import has to tell the page: of its own sections, else of what they wait for. */
export function shownProgress({
  contentScope,
  importProgress,
}: Pick<XtreamContentState, 'contentScope' | 'importProgress'>):
  (SectionProgress & { section: XtreamSection }) | undefined {
  const coming = [...sectionsOf(contentScope), ...XTREAM_SECTIONS].flatMap((section) => {
    const progress = importProgress?.sections.get(section);
    return progress ? [{ section, ...progress }] : [];
  });
  return coming.find(({ phase }) => phase !== 'preparing-content') ?? coming[0];
}

/** The page shows an import in place of its lists: there are none, or the user wants new ones. */
export function isWaitingForImport({ sections, contentScope, importProgress }: XtreamContentState): boolean {
  if (!importProgress || CAN_DO_WITHOUT.includes(contentScope)) return false;
  return sectionsOf(contentScope).every((section) => {
    const { loadState, titles } = sections[section];
    const isEmpty = loadState === 'loading' && titles.length === 0;
    return importProgress.sections.has(section) && (importProgress.isWanted || isEmpty);
  });
}
