/*
 * Connects the list of kinds in the panel with CollectionCategories, which holds both the kinds
 * and the chosen id. The component keeps no choice of its own: it derives the chosen record from
 * that service, and a click writes the new id back and closes the drawer.
 */
import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CountKeyPipe } from '~/core/locale/count-key';
import { CollectionCategories } from '~/navigation/collection-categories.service';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import { type CategoryRecord, CategoryViewComponent } from '~/widgets/categories/category-view.component';

/** Chooses the kind of entries that the page beside it lists. The page says which kinds there are. */
@Component({
  selector: 'app-workspace-collection-context-panel',
  templateUrl: './workspace-collection-context-panel.component.html',
  styleUrls: ['./context-panel.scss', './workspace-collection-context-panel.component.scss'],
  imports: [CategoryViewComponent, CountKeyPipe, TranslatePipe],
})
export class WorkspaceCollectionContextPanelComponent {
  private readonly drawer = inject(ContextDrawerService);
  protected readonly kinds = inject(CollectionCategories);
  /**
   * Undefined while the chosen id is not among the kinds shown, so readers have to allow for no
   * selection.
   */
  protected readonly chosen = computed(() =>
    this.kinds.shown().find(({ category_id }) => category_id === this.kinds.chosenId()),
  );

  protected choose({ category_id }: CategoryRecord): void {
    this.kinds.choose(String(category_id));
    this.drawer.close();
  }
}
