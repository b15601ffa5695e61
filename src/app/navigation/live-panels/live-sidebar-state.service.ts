import { BreakpointObserver } from '@angular/cdk/layout';
import { computed, inject, Injectable, type Signal, signal, type WritableSignal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import { readLocalText, removeLocal, writeLocalText } from '~/core/storage/local-storage';
import type { WorkspaceProvider, WorkspaceSection } from '../workspace-route';

/** The live pages that share a choice: those of M3U lists, those of portals, and the collections of all sources. */
export type LiveSurface = 'm3u' | 'portal' | 'collection';
/** Categories and channels, only channels, or neither. */
export type LiveSidebarLevel = 'expanded' | 'categories-hidden' | 'collapsed';
export type LiveEpgPanelState = 'expanded' | 'collapsed';

const KEY = 'live-sidebar-state';
const EPG_PANEL_KEY = 'live-epg-panel-state';
const LEVELS: LiveSidebarLevel[] = ['expanded', 'categories-hidden', 'collapsed'];
/** Categories, channels and player don't fit beside each other. Narrower ones have the categories in a drawer. */
const TIGHT_WINDOW = '(640px < width <= 1200px) and (height > 480px)';

interface SidebarState {
  /** Null until the user has chosen. */
  choice: WritableSignal<LiveSidebarLevel | null>;
  level: Signal<LiveSidebarLevel>;
  isCollapsed: Signal<boolean>;
  areCategoriesHidden: Signal<boolean>;
  /** What a collapsed sidebar goes back to. */
  choiceToRestore: LiveSidebarLevel | null;
}

/** How much of the sidebar the live pages show. The choice outlasts the page. */
@Injectable({ providedIn: 'root' })
export class LiveSidebarStateService {
  private readonly portalLevel = toSignal(
    inject(BreakpointObserver)
      .observe(TIGHT_WINDOW)
      .pipe(map(({ matches }): LiveSidebarLevel => (matches ? 'categories-hidden' : 'expanded'))),
    { requireSync: true },
  );
  private readonly states: Record<LiveSurface, SidebarState> = {
    m3u: readState('m3u'),
    portal: readState('portal', this.portalLevel),
    collection: readState('collection'),
  };

  constructor() {
    // Once there was one choice for all pages.
    removeLocal(KEY);
  }

  stateOf(surface: LiveSurface): Signal<LiveSidebarLevel> {
    return this.states[surface].level;
  }

  isCollapsedFor(surface: LiveSurface): Signal<boolean> {
    return this.states[surface].isCollapsed;
  }

  /** Also true while the whole sidebar is hidden. */
  areCategoriesHiddenFor(surface: LiveSurface): Signal<boolean> {
    return this.states[surface].areCategoriesHidden;
  }

  toggle(surface: LiveSurface): void {
    if (this.states[surface].isCollapsed()) this.expand(surface);
    else this.collapse(surface);
  }

  collapse(surface: LiveSurface): void {
    this.setState(surface, 'collapsed');
  }

  /** Back to what was shown before the sidebar was collapsed. */
  expand(surface: LiveSurface): void {
    this.setState(surface, this.states[surface].choiceToRestore);
  }

  hideCategories(surface: LiveSurface): void {
    this.setState(surface, 'categories-hidden');
  }

  showCategories(surface: LiveSurface): void {
    this.setState(surface, 'expanded');
  }

  /** Null leaves it to the width of the window. */
  setState(surface: LiveSurface, choice: LiveSidebarLevel | null): void {
    const state = this.states[surface];
    if (choice !== 'collapsed') state.choiceToRestore = choice;
    state.choice.set(choice);
    if (choice) writeLocalText(`${KEY}:${surface}`, choice);
    else removeLocal(`${KEY}:${surface}`);
  }
}

/** The live page at such an address, if it is one. */
export function liveSurfaceFromRoute(
  provider: WorkspaceProvider | null | undefined,
  section: WorkspaceSection | null | undefined,
): LiveSurface | null {
  switch (`${provider}/${section}`) {
    case 'playlists/all':
    case 'playlists/groups':
      return 'm3u';
    case 'xtreams/live':
    case 'stalker/itv':
    case 'stalker/radio':
      return 'portal';
    default:
      return null;
  }
}

/** Whether the programmes below the player are shown; null until the user has chosen. */
export function readLiveEpgPanelState(): LiveEpgPanelState | null {
  const stored = readLocalText(EPG_PANEL_KEY);
  return stored === 'expanded' || stored === 'collapsed' ? stored : null;
}

export function saveLiveEpgPanelState(state: LiveEpgPanelState): void {
  writeLocalText(EPG_PANEL_KEY, state);
}

function readState(
  surface: LiveSurface,
  usualLevel: Signal<LiveSidebarLevel> = signal('expanded'),
): SidebarState {
  const stored = readLocalText(`${KEY}:${surface}`);
  const choice = signal(LEVELS.find((known) => known === stored) ?? null);
  const level = computed(() => choice() ?? usualLevel());
  return {
    choice,
    level,
    isCollapsed: computed(() => level() === 'collapsed'),
    areCategoriesHidden: computed(() => level() !== 'expanded'),
    choiceToRestore: choice() === 'collapsed' ? null : choice(),
  };
}
