/*
 * Shows the categories of the open section and turns a click into a choice. The two inputs are
 * joined into place, and the provider with its open store decides on source, which hides the
 * differences between Xtream and Stalker from the rest of the panel. The visible list is derived
 * from the source, the search term and the sort mode. Locking and the dialog for all categories
 * are left to actions, which works on the same place and source signals.
 */
import {
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  output,
  runInInjectionContext,
  signal,
  viewChild,
} from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { CategoryLockMenuComponent } from '~/library/parental-lock/category-lock-menu.component';
import { CategorySortService } from '~/navigation/category-sort.service';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import { LiveSidebarStateService } from '~/navigation/live-panels/live-sidebar-state.service';
import { PortalStores } from '~/navigation/portal-stores';
import type { WorkspaceRouteContext, WorkspaceSection } from '~/navigation/workspace-route';
import { CategoryFilterBoxComponent } from '~/widgets/categories/category-filter-box.component';
import { type CategoryRecord, CategoryViewComponent } from '~/widgets/categories/category-view.component';
import { LabelDirective } from '~/widgets/label.directive';
import { SortMenuComponent } from '~/widgets/sort-menu.component';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import {
  type CategoryPanelSource,
  type CategoryPlace,
  categoryPanelTitleKey,
  filterAndSortCategories,
  hasSelection,
  isLiveSection,
} from './category-panel';
import { CategoryPanelActions } from './category-panel-actions';
import { CategorySkeletonComponent } from './category-skeleton.component';
import { StalkerCategories } from './stalker-categories';
import { XtreamCategories } from './xtream-categories';

/** The categories of the open section, to search, sort, lock and choose from. */
@Component({
  selector: 'app-workspace-context-panel',
  templateUrl: './workspace-context-panel.component.html',
  styleUrls: ['../context/context-panel.scss', './workspace-context-panel.component.scss'],
  imports: [
    CategoryFilterBoxComponent,
    CategoryLockMenuComponent,
    CategorySkeletonComponent,
    CategoryViewComponent,
    IllustratedMessageComponent,
    LabelDirective,
    MatButton,
    MatIcon,
    MatIconButton,
    SortMenuComponent,
    TranslatePipe,
  ],
})
export class WorkspaceContextPanelComponent {
  private readonly injector = inject(Injector);
  private readonly stores = inject(PortalStores);
  private readonly drawer = inject(ContextDrawerService);
  private readonly liveSidebar = inject(LiveSidebarStateService);
  protected readonly sorting = inject(CategorySortService);
  private readonly header = viewChild.required<ElementRef<HTMLElement>>('header');
  /**
   * Not required, so that closing the search also works while the button isn't drawn.
   */
  private readonly searchButton = viewChild('searchButton', { read: ElementRef });

  readonly context = input.required<WorkspaceRouteContext>();
  readonly section = input.required<WorkspaceSection>();
  readonly presentation = input<'sidebar' | 'popover'>('sidebar');
  /** Before the category opens. */
  readonly categorySelected = output();

  /**
   * A new object on each change of either input. manageCategories relies on this to notice that
   * the user has moved on.
   */
  private readonly place = computed<CategoryPlace>(() => ({
    context: this.context(),
    section: this.section(),
  }));
  /**
   * Kept apart so that source depends on the provider and not on the whole context. Going from
   * movies to series keeps the source, which follows place by itself, as long as the store stays
   * the same.
   */
  private readonly provider = computed(() => this.context().provider);
  protected readonly source = computed<CategoryPanelSource | null>(() => {
    const provider = this.provider();
    // Playlists have no store here, so they get no source, just like a provider whose store isn't
    // open. The list is then empty and clicks do nothing.
    const stores = { xtreams: this.stores.xtream(), stalker: this.stores.stalker(), playlists: null };
    if (!stores[provider]) return null;
    const Categories = provider === 'xtreams' ? XtreamCategories : StalkerCategories;
    // StalkerCategories calls inject in its fields, which needs an injection context, and a
    // computed gives none when it runs later.
    return runInInjectionContext(this.injector, () => new Categories(this.place));
  });
  /**
   * Has to stay below place and source, which it receives as they are at this moment, and in a
   * field, because it injects services itself.
   */
  protected readonly actions = new CategoryPanelActions(this.place, this.source);

  protected readonly titleKey = computed(() => categoryPanelTitleKey(this.section()));
  protected readonly isSearchOpen = signal(false);
  protected readonly searchTerm = signal('');
  protected readonly categories = computed(() =>
    filterAndSortCategories(this.source()?.categories() ?? [], {
      term: this.searchTerm(),
      mode: this.sorting.mode(),
    }),
  );
  /** Only with a category selected: the page has no other way to the first one. */
  protected readonly canHideCategories = computed(
    () =>
      this.presentation() === 'sidebar' &&
      isLiveSection(this.section()) &&
      !this.drawer.isOpen() &&
      hasSelection(this.source()?.selectedId()),
  );

  /** What gets the focus when the panel comes back. */
  focusTarget(): HTMLElement | null {
    // Prefers the element marked .hide, then the first button; null if the header has neither.
    const header = this.header().nativeElement;
    return header.querySelector<HTMLElement>('.hide') ?? header.querySelector('button');
  }

  protected toggleCategorySearch(): void {
    this.isSearchOpen.update((isOpen) => !isOpen);
    // Emptied on opening and on closing, so a closed search can't leave the list filtered.
    this.searchTerm.set('');
  }

  protected closeCategorySearch(): void {
    // This toggles, so it closes the search only if it is open; called at another time it would
    // open it.
    this.toggleCategorySearch();
    this.searchButton()?.nativeElement.focus();
  }

  protected hideCategories(): void {
    this.liveSidebar.hideCategories('portal');
  }

  protected onCategoryClicked(category: CategoryRecord): void {
    const source = this.source();
    // Here null covers three cases: no source, a source that allows no choice now, as during an
    // import, and a category without an id.
    const id = source?.canChoose() ? source.idOf(category) : null;
    if (!source || id === null) return;
    this.drawer.close();
    // Listeners run at once, so whatever they do, such as closing a popover, has started before
    // the source changes the page.
    this.categorySelected.emit();
    source.choose(id);
  }
}
