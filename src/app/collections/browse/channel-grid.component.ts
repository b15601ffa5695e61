import { Component, computed, type ElementRef, input, viewChild } from '@angular/core';
import { RouterLink } from '@angular/router';
import { buildLiveItemLink } from '~/library/links/source-links';
import { FocusableDirective } from '~/tv/focus/focusable.directive';
import { CoverComponent } from '~/widgets/cards/cover.component';
import { DrawnGrid } from '~/widgets/grid/drawn-grid';
import type { BrowseItem } from './browse-items';

/** Any number of channels as cards. Each plays in its source. */
@Component({
  selector: 'app-channel-grid',
  template: `
    <div
      #grid
      [style.padding-top.px]="drawnGrid.drawn().before"
      [style.padding-bottom.px]="drawnGrid.drawn().after"
    >
      @for (card of cards(); track card.place) {
        <a
          tivoxFocusable
          [routerLink]="card.target?.link"
          [state]="card.target?.state"
          [attr.tabindex]="drawnGrid.tabIndexOf(card.place)"
          (focus)="drawnGrid.noteFocus(card.place)"
        >
          <app-cover shape="logo" placeholderIcon="live_tv" [url]="card.item.logo" [title]="card.item.name" />
          <span dir="auto" [title]="card.item.name">{{ card.item.name }}</span>
        </a>
      }
    </div>
  `,
  styleUrl: './channel-grid.component.scss',
  host: { tabindex: '-1', 'data-scroll-place': 'page', '(keydown)': 'drawnGrid.onKey($event)' },
  imports: [CoverComponent, FocusableDirective, RouterLink],
})
export class ChannelGridComponent {
  readonly items = input.required<readonly BrowseItem[]>();

  private readonly grid = viewChild<ElementRef<HTMLElement>>('grid');
  protected readonly drawnGrid = new DrawnGrid<BrowseItem>({
    items: this.items,
    grid: this.grid,
    control: 'a',
  });
  protected readonly cards = computed(() =>
    this.drawnGrid.cards().map((card) => ({ ...card, target: buildLiveItemLink(card.item) })),
  );
}
