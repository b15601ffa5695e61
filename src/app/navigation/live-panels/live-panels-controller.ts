import { computed, effect, type ElementRef, inject, InjectionToken, type Signal } from '@angular/core';
import { restoreFocusIfLost } from './column-focus';
import {
  type LiveSidebarLevel,
  LiveSidebarStateService,
  type LiveSurface,
} from './live-sidebar-state.service';

/** Lets the user choose a category while the column of categories is hidden. */
export interface LiveCategoriesPopover {
  /** Opens at the element, or closes when it is open there. */
  open(origin: HTMLElement): void;
  /** Brings the column back. */
  showCategoriesPanel(): void;
}

/** Given by the frame; live pages do without it elsewhere. */
export const LIVE_CATEGORIES_POPOVER = new InjectionToken<LiveCategoriesPopover>('LIVE_CATEGORIES_POPOVER');

interface LivePanelsOptions {
  surface: LiveSurface;
  hasSelectedCategory: () => boolean;
  /** The page's buttons that bring back the sidebar and the categories. They get the focus of what was hidden. */
  restoreButton: Signal<ElementRef<HTMLElement> | undefined>;
  showCategoriesButton: Signal<ElementRef<HTMLElement> | undefined>;
}

/** The sidebar of one live page. */
export interface LivePanelsController {
  readonly isSidebarCollapsed: Signal<boolean>;
  readonly canOpenCategoriesPopover: Signal<boolean>;
  /** What the page shows; categories can't be hidden where there is no other way to choose one. */
  readonly effectiveLevel: Signal<LiveSidebarLevel>;
  toggleSidebar(): void;
  collapsePanels(): void;
  showCategories(): void;
  openCategoriesPopover(origin: HTMLElement): void;
}

/** To be called where a page may inject. */
export function createLivePanelsController({
  surface,
  hasSelectedCategory,
  restoreButton,
  showCategoriesButton,
}: LivePanelsOptions): LivePanelsController {
  const sidebar = inject(LiveSidebarStateService);
  const popover = inject(LIVE_CATEGORIES_POPOVER, { optional: true });

  const isSidebarCollapsed = sidebar.isCollapsedFor(surface);
  const areCategoriesHidden = sidebar.areCategoriesHiddenFor(surface);
  const canOpenCategoriesPopover = computed(
    () => popover !== null && areCategoriesHidden() && hasSelectedCategory(),
  );
  const effectiveLevel = computed<LiveSidebarLevel>(() => {
    if (isSidebarCollapsed()) return 'collapsed';
    return canOpenCategoriesPopover() ? 'categories-hidden' : 'expanded';
  });

  const buttons = {
    collapsed: restoreButton,
    'categories-hidden': showCategoriesButton,
    expanded: () => undefined,
  };
  let isFirstLevel = true;
  effect(() => {
    const level = effectiveLevel();
    // The buttons are there once the page has been drawn anew.
    if (!isFirstLevel) queueMicrotask(() => restoreFocusIfLost(buttons[level]()?.nativeElement));
    isFirstLevel = false;
  });

  return {
    isSidebarCollapsed,
    canOpenCategoriesPopover,
    effectiveLevel,
    toggleSidebar: () => sidebar.toggle(surface),
    collapsePanels: () => sidebar.collapse(surface),
    showCategories: () => {
      if (popover) popover.showCategoriesPanel();
      else sidebar.showCategories(surface);
    },
    openCategoriesPopover: (origin) => popover?.open(origin),
  };
}
