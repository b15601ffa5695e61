/*
 * Shows the context side panel on its own, with a switchable page and catalogue state. The chosen
 * page name is turned into a workspace address and parsed into a route, from which context and
 * section follow. The component itself is provided as the route state service, so whoever injects
 * that service below it gets these signals. One SampleCatalog instance serves both the page and
 * the portal stores.
 */
import { Component, computed, ElementRef, inject, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { injectTranslator } from '~/core/locale/translator';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import {
  createLivePanelsController,
  LIVE_CATEGORIES_POPOVER,
} from '~/navigation/live-panels/live-panels-controller';
import { PortalStores } from '~/navigation/portal-stores';
import { parseWorkspaceRoute } from '~/navigation/workspace-route';
import { LiveCategoriesPopoverService } from '~/workspace/categories/live-categories-popover.service';
import { WorkspaceShellContextSidebarComponent } from '~/workspace/context/workspace-shell-context-sidebar.component';
import { WorkspaceRouteStateService } from '~/workspace/shell/workspace-route-state.service';
import { SampleCatalog, type SampleState } from './sample-catalog';

/**
 * A new page needs just an entry here, since the type and the list of names are derived from the
 * keys.
 */
const PAGES = {
  'Xtream live': '/workspace/xtreams/x/live',
  'Stalker live': '/workspace/stalker/s/itv',
  Settings: '/workspace/settings/general',
  Downloads: '/workspace/xtreams/x/downloads',
};
type PageName = keyof typeof PAGES;

/** The side panel beside a live page from fixed data. */
@Component({
  selector: 'app-side-panel-page',
  templateUrl: './side-panel-page.component.html',
  styleUrl: './side-panel-page.component.scss',
  providers: [
    SampleCatalog,
    { provide: PortalStores, useFactory: () => inject(SampleCatalog).stores },
    { provide: WorkspaceRouteStateService, useExisting: SidePanelPageComponent },
    LiveCategoriesPopoverService,
    { provide: LIVE_CATEGORIES_POPOVER, useExisting: LiveCategoriesPopoverService },
  ],
  imports: [MatButton, WorkspaceShellContextSidebarComponent],
})
export class SidePanelPageComponent {
  protected readonly pageNames = Object.keys(PAGES) as PageName[];
  protected readonly pageName = signal<PageName>('Xtream live');
  protected readonly states: SampleState[] = ['ready', 'loading', 'importing', 'failed'];
  protected readonly catalog = inject(SampleCatalog);
  protected readonly drawer = inject(ContextDrawerService);

  protected readonly route = computed(() => parseWorkspaceRoute(PAGES[this.pageName()]));
  /**
   * Public, unlike the fields for the template, because they are reached through the
   * WorkspaceRouteStateService token.
   */
  readonly currentContext = computed(() => this.route().context);
  readonly currentSection = computed(() => this.route().section);
  readonly translateText = injectTranslator();

  private readonly restoreButton = viewChild('restoreButton', { read: ElementRef });
  private readonly categoriesButton = viewChild('categoriesButton', {
    read: ElementRef,
  });
  protected readonly panels = createLivePanelsController({
    surface: 'portal',
    // Asking the Xtream side serves the Stalker page too, since both stores share one selection.
    // 'All channels' gives NaN there, which is not null and so counts as selected.
    hasSelectedCategory: () => this.catalog.xtream.selectedCategoryId() !== null,
    restoreButton: this.restoreButton,
    showCategoriesButton: this.categoriesButton,
  });

  protected toggleTheme(): void {
    // The class goes on the body so that it also reaches what is drawn outside this component,
    // such as overlays.
    document.body.classList.toggle('dark-theme');
  }
}
