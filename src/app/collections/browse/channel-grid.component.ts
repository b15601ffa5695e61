/*
 * Shows channels as a grid of link cards, of which the page holds just those that `DrawnGrid`
 * hands out. Padding above and below the cards takes the room of the ones left out. `DrawnGrid`
 * also decides which card is the tab stop and handles the keys, for which the template reports
 * each focused card to it.
 */
import { Component, computed, type ElementRef, inject, input, viewChild } from '@angular/core';
import { RouterLink } from '@angular/router';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import { buildLiveItemLink } from '~/library/links/source-links';
import { CoverComponent } from '~/widgets/cards/cover.component';
import { DrawnGrid } from '~/widgets/grid/drawn-grid';
import type { BrowseItem } from './browse-items';

/** Any number of channels as cards. Each plays in its source. */
@Component({
  selector: 'app-channel-grid',
  template: `
    <div
      #grid
      data-tv-start
      [style.padding-top.px]="drawnGrid.drawn().before"
      [style.padding-bottom.px]="drawnGrid.drawn().after"
    >
      @for (card of cards(); track card.place) {
        <a
          [routerLink]="card.target?.link"
          [state]="card.target?.state"
          [attr.tabindex]="drawnGrid.tabIndexOf(card.place)"
          (focus)="drawnGrid.noteFocus(card.place)"
        >
          <app-cover shape="logo" placeholderIcon="live_tv" [url]="card.item.logo" [title]="card.name" />
          <span dir="auto" [title]="card.name">{{ card.name }}</span>
        </a>
      }
    </div>
  `,
  styleUrl: './channel-grid.component.scss',
  host: { tabindex: '-1', 'data-scroll-place': 'page', '(keydown)': 'drawnGrid.onKey($event)' },
  imports: [CoverComponent, RouterLink],
})
export class ChannelGridComponent {
  private readonly stripPrefix = inject(SettingsStore).stripCountryPrefix;
  readonly items = input.required<readonly BrowseItem[]>();

  private readonly grid = viewChild<ElementRef<HTMLElement>>('grid');
  /**
   * Gets the signals themselves, not their values, as the element exists only after the first
   * rendering. `items` and `grid` must stay declared above, since fields are initialised in order.
   */
  protected readonly drawnGrid = new DrawnGrid<BrowseItem>({
    items: this.items,
    grid: this.grid,
    control: 'a',
  });
  /**
   * Names and links are made here for the drawn cards, not for the whole list, which may be long.
   * Reading `stripPrefix` here renews the names when the setting changes.
   */
  protected readonly cards = computed(() =>
    this.drawnGrid.cards().map((card) => ({
      ...card,
      name: channelDisplayName(card.item.name, this.stripPrefix()),
      target: buildLiveItemLink(card.item),
    })),
  );
}
