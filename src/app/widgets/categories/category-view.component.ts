import { afterRenderEffect, Component, computed, ElementRef, inject, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { injectTranslator } from '~/core/locale/translator';
import { focusLiveChannelsFromCategory, PORTAL_CATEGORIES_ID } from '~/navigation/live-panels/column-focus';
import { FocusableDirective } from '~/tv/focus/focusable.directive';
import { RowFocusDirective } from '~/tv/focus/row-focus.directive';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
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

/** Categories below each other, with the selected one in the middle. The element itself scrolls. */
@Component({
  selector: 'app-category-view',
  templateUrl: './category-view.component.html',
  styleUrl: './category-view.component.scss',
  hostDirectives: [RowFocusDirective],
  imports: [AmountPipe, FocusableDirective, PlaylistErrorViewComponent, TranslatePipe],
})
export class CategoryViewComponent<T extends CategoryRecord = CategoryRecord> {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly tv = inject(TvRuntimeService);
  private readonly translate = injectTranslator();
  protected readonly rowFocus = inject(RowFocusDirective);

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
  /** Whether the arrow keys lead from here to the channel list of the page and back. */
  readonly columnHandoff = input(true);

  readonly categoryClicked = output<T>();
  readonly categoryContextMenuRequested = output<CategoryContextMenuRequest<T>>();

  protected readonly listId = computed(() => (this.columnHandoff() ? PORTAL_CATEGORIES_ID : null));
  protected readonly rows = computed(() =>
    this.items().map((item) => ({
      item,
      id: item.category_id ?? item.xtream_id ?? item.id,
      name: item.category_name || item.name || this.translate('NO_NAME'),
      isSelected: this.isSelected(item),
      count: this.showCounts() ? this.countOf(item) : item.count,
    })),
  );

  constructor() {
    afterRenderEffect({ read: () => this.selectedCategoryId() != null && this.showSelected() });
  }

  protected onKey(event: KeyboardEvent): void {
    if (this.columnHandoff()) focusLiveChannelsFromCategory(event, this.tv.tvFocusEnabled());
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
    const selected = this.host.querySelector('[aria-current="true"]');
    if (!selected) return;
    const [view, row] = [this.host.getBoundingClientRect(), selected.getBoundingClientRect()];
    this.host.scrollTop += row.top - view.top - (this.host.clientHeight - row.height) / 2;
  }
}
