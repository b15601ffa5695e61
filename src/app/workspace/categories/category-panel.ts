import type { Signal, Type } from '@angular/core';
import { normalizeSearchText } from '~common/text/plain-text';
import { type CategorySortMode, sortByWorkspaceCategoryMode } from '~/navigation/category-sort.service';
import type { WorkspaceRouteContext, WorkspaceSection } from '~/navigation/workspace-route';
import type { CategoryRecord } from '~/widgets/categories/category-view.component';

export type CategoryId = number | string;

/** The section of a source whose categories are shown. */
export interface CategoryPlace {
  context: WorkspaceRouteContext;
  section: WorkspaceSection;
}

/** The categories of one kind of source, and what can be done with them. */
export interface CategoryPanelSource {
  readonly categories: Signal<readonly CategoryRecord[]>;
  readonly selectedId: Signal<CategoryId | null | undefined>;
  readonly isLoading: Signal<boolean>;
  /** Why the categories could not be loaded, for the user. */
  readonly failure: Signal<string | null>;
  /** Tries again after `failure`. */
  retry?(): void;
  /** Tells what is still going on. */
  readonly statusText: Signal<string>;
  /** Whether a category can be chosen now. */
  readonly canChoose: Signal<boolean>;

  readonly itemCounts: Signal<ReadonlyMap<number, number>>;
  readonly showCounts: Signal<boolean>;
  readonly areCountsReady: Signal<boolean>;
  /** Whether a category without a count shows none, in place of 0. */
  readonly omitMissingCounts: boolean;

  /** By which the category is chosen; null for what can't be. */
  idOf(category: CategoryRecord): CategoryId | null;
  /** Opens the category. */
  choose(id: CategoryId): void;

  /** How many the parental lock withholds while it is active. */
  readonly lockedCount: Signal<number>;
  /** The button that opens the dialog for all categories: not there, or there but not to be pressed yet. */
  readonly management: Signal<'none' | 'disabled' | 'enabled'>;
  /** Gives nothing when the dialog can't be used now. */
  loadManagementDialog(): Promise<CategoryDialog | null>;
}

export interface CategoryDialog {
  component: Type<unknown>;
  data: unknown;
  /** Runs when the dialog has saved something. */
  onSaved?: () => void;
}

const TITLES: Partial<Record<WorkspaceSection, string>> = {
  vod: 'MOVIE_CATEGORIES',
  series: 'SERIES_CATEGORIES',
  live: 'LIVE_CATEGORIES',
  itv: 'LIVE_CATEGORIES',
  radio: 'RADIO_CATEGORIES',
};

export function categoryPanelTitleKey(section: WorkspaceSection): string {
  return `WORKSPACE.CONTEXT.${TITLES[section] ?? 'CATEGORIES'}`;
}

/** Whether the section shows channels beside its categories, and may hide these. */
export function isLiveSection(section: WorkspaceSection | null): boolean {
  return section === 'live' || section === 'itv' || section === 'radio';
}

export function hasSelection(id: CategoryId | null | undefined): boolean {
  return id !== null && id !== undefined && id !== '';
}

export function filterAndSortCategories(
  categories: readonly CategoryRecord[],
  { term, mode }: { term: string; mode: CategorySortMode },
): readonly CategoryRecord[] {
  const wanted = normalizeSearchText(term.trim());
  const found = categories.filter((category) => normalizeSearchText(labelOf(category)).includes(wanted));
  return sortByWorkspaceCategoryMode(found, mode, labelOf, isAllCategory);
}

/** Portals list all channels as a category of its own. */
export function isAllCategory({ category_id, id }: CategoryRecord): boolean {
  return `${category_id ?? id}` === '*';
}

function labelOf({ category_name, name }: CategoryRecord): string {
  return (category_name || name) ?? '';
}
