/*
 * Holds the workspace frame together: rail, header, context drawer and the outlet for the pages.
 * It provides the services of the frame, so they live as long as the shell does and are shared by
 * the pages inside. Its own code deals with focus and keys: effects move the focus when the drawer
 * or an empty search page opens, and one listener on the document handles Escape and the command
 * keys. Most other state is read from the facade.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import {
  afterNextRender,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  Injector,
  untracked,
  viewChild,
} from '@angular/core';
import { MAT_TOOLTIP_DEFAULT_OPTIONS } from '@angular/material/tooltip';
import { RouterOutlet } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { commandKey } from '~/core/dom/keyboard';
import { isTextInputTarget } from '~/core/dom/page-state';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import { LIVE_CATEGORIES_POPOVER } from '~/navigation/live-panels/live-panels-controller';
import { leadKeysIntoPage } from '~/navigation/page-keys';
import { keepScrollPlaces } from '~/navigation/scroll-places';
import { PLAYER_COVER, SOURCE_IMPORTS, WORKSPACE_SHELL_ACTIONS } from '~/navigation/workspace-frame';
import { ExternalPlaybackDockComponent } from '~/player/external/external-playback-dock.component';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { LiveCategoriesPopoverService } from '../categories/live-categories-popover.service';
import { WorkspaceShellContextSidebarComponent } from '../context/workspace-shell-context-sidebar.component';
import { WorkspaceHeaderService } from '../header/workspace-header.service';
import { WorkspaceShellHeaderComponent } from '../header/workspace-shell-header.component';
import { WorkspaceShellImportOverlayComponent } from '../imports/workspace-shell-import-overlay.component';
import { XtreamImportStateService } from '../imports/xtream-import-state.service';
import { CommandPaletteService } from '../palette/command-palette.service';
import { WorkspaceShellRailComponent } from '../rail/workspace-shell-rail.component';
import { WorkspaceSearchService } from '../search/workspace-search.service';
import { WorkspaceSearchSyncService } from '../search/workspace-search-sync.service';
import { KeyboardShortcutsService } from '../shortcuts/keyboard-shortcuts.service';
import { WorkspaceRouteStateService } from './workspace-route-state.service';
import { WorkspaceShellFacade } from './workspace-shell.facade';

/** The frame around every page of the workspace. Pages reach its services through the outlet. */
@Component({
  selector: 'app-workspace-shell',
  templateUrl: './workspace-shell.component.html',
  styleUrl: './workspace-shell.component.scss',
  host: { '(document:keydown)': 'onKey($event)' },
  providers: [
    WorkspaceShellFacade,
    WorkspaceRouteStateService,
    WorkspaceSearchSyncService,
    WorkspaceSearchService,
    WorkspaceHeaderService,
    XtreamImportStateService,
    CommandPaletteService,
    KeyboardShortcutsService,
    LiveCategoriesPopoverService,
    { provide: LIVE_CATEGORIES_POPOVER, useExisting: LiveCategoriesPopoverService },
    { provide: SOURCE_IMPORTS, useExisting: XtreamImportStateService },
    // A quick click opens the page alone, not a tooltip that has it laid out twice.
    {
      provide: MAT_TOOLTIP_DEFAULT_OPTIONS,
      useValue: { showDelay: 400, hideDelay: 0, touchendHideDelay: 1500 },
    },
  ],
  imports: [
    CdkTrapFocus,
    ExternalPlaybackDockComponent,
    RouterOutlet,
    TranslatePipe,
    WorkspaceShellContextSidebarComponent,
    WorkspaceShellHeaderComponent,
    WorkspaceShellImportOverlayComponent,
    WorkspaceShellRailComponent,
  ],
})
export class WorkspaceShellComponent {
  protected readonly facade = inject(WorkspaceShellFacade);
  protected readonly routeState = this.facade.routeState;
  protected readonly drawer = inject(ContextDrawerService);

  private readonly search = this.facade.search;
  private readonly shellActions = inject(WORKSPACE_SHELL_ACTIONS);
  /**
   * Required queries throw when read before the view exists, so they are read inside callbacks.
   */
  private readonly headerBar = viewChild.required(WorkspaceShellHeaderComponent);
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly drawerFocus = viewChild(CdkTrapFocus);
  /**
   * True for the search across all sources and for that of a single one. Going from one to the
   * other doesn't change the value, so the focus effect below isn't run again.
   */
  private readonly isSearchPage = computed(() => {
    const { kind, section } = this.routeState.currentRoute();
    return kind === 'global-search' || section === 'search';
  });

  constructor() {
    effect(() => (document.title = this.facade.pageTitle()));
    // Passed as a function, because the element doesn't exist yet while the constructor runs.
    keepScrollPlaces(() => this.content().nativeElement);
    leadKeysIntoPage(() => this.content().nativeElement);
    const playerCover = inject(PLAYER_COVER);
    effect((onCleanup) => {
      // Closing the drawer runs the effect again: the cleanups of the previous run come first,
      // then it stops here.
      if (!this.drawer.isOpen()) return;
      // The returned function gives the surface back, so each opening is matched by one release.
      onCleanup(playerCover.acquireExternalModalSurface());
      // Read untracked: if the query were a dependency, its change would run the cleanups and take
      // the focus out of a drawer that is still open.
      void untracked(this.drawerFocus)?.focusTrap.focusInitialElementWhenReady();
      // Waits for the next task, so the focus moves after the closing has been dealt with.
      onCleanup(() => setTimeout(() => this.returnFocus()));
    });

    // An effect's callback runs outside the injection context, so `afterNextRender` needs the
    // injector handed to it.
    const injector = inject(Injector);
    const isOnTv = inject(TvRuntimeService).tvFocusEnabled;
    // Depends on the kind of page alone. The query is read untracked, so emptying the field later
    // doesn't run this again.
    effect(() => {
      // Whoever opens an empty search wants to type. A TV would open its keyboard over the page.
      if (!this.isSearchPage() || untracked(isOnTv) || untracked(this.search.searchQuery)) return;
      afterNextRender(() => this.headerBar().focusSearchInput(), { injector });
    });
  }

  protected onKey(event: KeyboardEvent): void {
    // An Escape that something inside has already handled, marked by `preventDefault`, leaves the
    // drawer open.
    if (event.key === 'Escape' && !event.defaultPrevented && this.drawer.isOpen()) {
      event.preventDefault();
      this.drawer.close();
    }
    // While the drawer is open it holds the focus, so the command keys below are ignored.
    if (this.drawer.isOpen()) return;
    const key = commandKey(event);
    if (key === 'K') {
      event.preventDefault();
      this.facade.openCommandPalette();
    } else if (key === 'F') this.find(event);
  }

  /** In a browser the key finds text on the page; in the desktop window it searches all sources. */
  private find(event: KeyboardEvent): void {
    if (event.defaultPrevented || !this.facade.runtime.isDesktopShell) return;
    // Other text fields keep the key for themselves. The header's own search field is let through,
    // so pressing it there still opens the global search.
    if (isTextInputTarget(event) && !this.headerBar().containsSearchInput(event.target)) return;
    event.preventDefault();
    // Takes the typed text along, even if it hasn't taken effect yet. Settings have their own
    // search, so there the page stays and just the field gets the focus.
    if (!this.routeState.isSettingsRoute()) this.shellActions.openGlobalSearch(this.search.searchQuery());
    // Deferred until the key event is over; selecting the text lets the next letter replace it.
    setTimeout(() => this.headerBar().focusSearchInput({ select: true }));
  }

  private returnFocus(): void {
    // The toggle may be unable to take the focus; then it goes to the page content, so that keys
    // still have a place to start from.
    if (!this.headerBar().focusContextDrawerToggle()) this.content().nativeElement.focus();
  }
}
