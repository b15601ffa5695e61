/*
 * Picks up the route's panel variant, provider and section, and decides whether the categories
 * column is collapsed in favour of the channels. That decision joins the shared live sidebar state
 * with the selection in the store of the open provider. Two things follow from it: the column
 * becomes inert unless the drawer shows it, and focus is restored when the column comes back.
 */
import { Component, computed, effect, type ElementRef, inject, input, viewChild } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import { restoreFocusIfLost } from '~/navigation/live-panels/column-focus';
import { LiveSidebarStateService } from '~/navigation/live-panels/live-sidebar-state.service';
import { PortalStores } from '~/navigation/portal-stores';
import type {
  WorkspaceContextPanel,
  WorkspaceRouteContext,
  WorkspaceSection,
} from '~/navigation/workspace-route';
import { ResizableDirective } from '~/widgets/panels/resizable.directive';
import { hasSelection, isLiveSection } from '../categories/category-panel';
import { WorkspaceContextPanelComponent } from '../categories/workspace-context-panel.component';
import { WorkspaceCollectionContextPanelComponent } from './workspace-collection-context-panel.component';
import { WorkspaceSettingsContextPanelComponent } from './workspace-settings-context-panel.component';
import { WorkspaceSourcesFiltersPanelComponent } from './workspace-sources-filters-panel.component';

/** The panel beside the page; in a narrow window a drawer over it. */
@Component({
  selector: 'app-workspace-shell-context-sidebar',
  templateUrl: './workspace-shell-context-sidebar.component.html',
  styleUrl: './workspace-shell-context-sidebar.component.scss',
  imports: [
    MatIcon,
    MatIconButton,
    ResizableDirective,
    TranslatePipe,
    WorkspaceCollectionContextPanelComponent,
    WorkspaceContextPanelComponent,
    WorkspaceSettingsContextPanelComponent,
    WorkspaceSourcesFiltersPanelComponent,
  ],
})
export class WorkspaceShellContextSidebarComponent {
  private readonly stores = inject(PortalStores);
  private readonly liveSidebar = inject(LiveSidebarStateService);
  private readonly drawer = inject(ContextDrawerService);
  /**
   * Undefined while another variant is shown, which is why the focus code has a fallback.
   */
  private readonly categories = viewChild(WorkspaceContextPanelComponent);
  private readonly categoriesColumn = viewChild<ElementRef<HTMLElement>>('categoriesColumn');

  readonly variant = input.required<Exclude<WorkspaceContextPanel, 'none'>>();
  readonly context = input<WorkspaceRouteContext | null>(null);
  readonly section = input<WorkspaceSection | null>(null);
  readonly hasPlaylists = input(true);

  /** Whether the categories make room for the channels. They stay until one is selected. */
  protected readonly isCollapsed = computed(() => {
    // The sidebar state is shared by live pages, so other variants and sections must be ruled out
    // first; a 'collapsed' level would otherwise hide the categories of vod too.
    if (this.variant() !== 'category' || !isLiveSection(this.section())) return false;
    if (this.liveSidebar.isCollapsedFor('portal')()) return true;
    return this.liveSidebar.areCategoriesHiddenFor('portal')() && this.hasSelectedCategory();
  });
  /**
   * An open drawer shows the column even when it is collapsed, so it must take clicks and focus
   * then.
   */
  protected readonly isInert = computed(() => this.isCollapsed() && !this.drawer.isOpen());

  constructor() {
    // Remembers the value of the previous run. Starting with false means that the first run never
    // moves the focus.
    let wasCollapsed = false;
    effect(() => {
      // Only the step from collapsed to shown counts. The view queries are read inside the
      // microtask, outside the effect's tracking, so a change of them does not run it again.
      if (wasCollapsed && !this.isCollapsed()) {
        // Once the column can take the focus again.
        queueMicrotask(() =>
          restoreFocusIfLost(this.categories()?.focusTarget() ?? this.categoriesColumn()?.nativeElement),
        );
      }
      // Reading the signal here keeps it a dependency on each run, even when the condition above
      // stopped at wasCollapsed.
      wasCollapsed = this.isCollapsed();
    });
  }

  protected closeDrawer(): void {
    this.drawer.close();
  }

  /**
   * Any provider but xtreams is looked up in the Stalker store. Without a store, hasSelection is
   * given undefined.
   */
  private hasSelectedCategory(): boolean {
    const store = this.context()?.provider === 'xtreams' ? this.stores.xtream() : this.stores.stalker();
    return hasSelection(store?.selectedCategoryId());
  }
}
