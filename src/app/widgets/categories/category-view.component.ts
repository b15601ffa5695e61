import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import {
  afterRenderEffect,
  Component,
  computed,
  effect,
  input,
  output,
  untracked,
  viewChild,
  viewChildren,
} from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { observeElementSize } from '~/core/dom/element-size';
import { injectTranslator } from '~/core/locale/translator';
import { focusLiveChannelsFromCategory, PORTAL_CATEGORIES_ID } from '~/navigation/live-panels/column-focus';
import { RowFocusDirective } from '~/tv/focus/row-focus.directive';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { PlaylistErrorViewComponent } from '../states/playlist-error-view.component';

type CategoryId = number | string;

/** A category of any source. Each kind of source fills other fields. */
export interface CategoryRecord {
  category_id?: CategoryId | null;
  xtream_id?: CategoryId | null;
  id?: CategoryId | null;
  category_name?: string | null;
  name?: string | null;
  count?: number | null;
}

export interface CategoryContextMenuRequest<T extends CategoryRecord = CategoryRecord> {
  item: T;
  event: MouseEvent;
}

/** Any number of categories below each other, of which only those in sight are drawn, with the selected one in the middle. */
@Component({
  selector: 'app-category-view',
  templateUrl: './category-view.component.html',
  styleUrl: './category-view.component.scss',
  imports: [
    AmountPipe,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    MatIcon,
    PlaylistErrorViewComponent,
    RowFocusDirective,
    TranslatePipe,
  ],
})
export class CategoryViewComponent<T extends CategoryRecord = CategoryRecord> {
  private readonly viewport = viewChild(CdkVirtualScrollViewport);
  private readonly rowFocus = viewChild(RowFocusDirective);
  private readonly drawnRows = viewChildren('button');
  private readonly translate = injectTranslator();
  /** Two lines have room, and fingers. */
  protected readonly rowHeight = matchMedia('(pointer: coarse)').matches ? 44 : 40;

  readonly items = input<readonly T[]>([]);
  readonly selectedCategoryId = input<CategoryId | null>();
  readonly itemCounts = input<ReadonlyMap<number, number>>(new Map());
  /** Takes the counts from `itemCounts`, else from the categories themselves. */
  readonly showCounts = input(false);
  readonly countDisplayMode = input<'ready' | 'loading'>('ready');
  /** Shows no count, instead of 0, where `itemCounts` has none. */
  readonly omitMissingCounts = input(false);
  readonly interactionEnabled = input(true);
  readonly statusText = input('');
  /** Whether the parental lock has a category that it shows only while it is open. */
  readonly isLocked = input<(item: T) => boolean>(() => false);
  /** Whether the arrow keys lead from here to the channel list of the page and back. */
  readonly columnHandoff = input(true);
  /** Whether the selected one has the focus at first. */
  readonly takesFocus = input(false);

  readonly categoryClicked = output<T>();
  readonly categoryContextMenuRequested = output<CategoryContextMenuRequest<T>>();

  protected readonly listId = computed(() => (this.columnHandoff() ? PORTAL_CATEGORIES_ID : null));
  protected readonly rows = computed(() =>
    this.items().map((item) => ({
      item,
      id: item.category_id ?? item.xtream_id ?? item.id,
      name: item.category_name || item.name || this.translate('NO_NAME'),
      isSelected: this.isSelected(item),
      isLocked: this.isLocked()(item),
      count: this.showCounts() ? this.countOf(item) : item.count,
    })),
  );

  private readonly selectedRow = computed(() => this.rows().findIndex(({ isSelected }) => isSelected));

  constructor() {
    effect((onCleanup) => {
      const viewport = this.viewport();
      if (viewport)
        onCleanup(observeElementSize(viewport.elementRef.nativeElement, () => viewport.checkViewportSize()));
    });
    afterRenderEffect({ read: () => this.showSelected() });
    const isDrawn = computed(() => this.drawnRows().length > 0);
    afterRenderEffect(() => {
      if (this.takesFocus() && isDrawn()) untracked(() => this.rowFocus()?.followRow(this.selectedRow()));
    });
  }

  protected idOf(_index: number, { id }: { id?: CategoryId | null }): CategoryId | null | undefined {
    return id;
  }

  protected onKey(event: KeyboardEvent): void {
    if (this.columnHandoff()) focusLiveChannelsFromCategory(event);
  }

  private isSelected(item: T): boolean {
    const selected = this.selectedCategoryId();
    return selected != null && `${selected}` === `${item.category_id ?? item.id}`;
  }

  private countOf(item: T): number | null {
    const count = this.itemCounts().get(Number(item.id ?? item.category_id));
    return count ?? (this.omitMissingCounts() ? null : 0);
  }

  private showSelected(): void {
    const [viewport, row] = [this.viewport(), this.selectedRow()];
    if (!viewport || row < 0) return;
    const list = viewport.elementRef.nativeElement;
    const above = (list.clientHeight - this.rowHeight) / 2;
    if (above > 0) list.scrollTop = row * this.rowHeight - above;
  }
}
