import { Component, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { CoverComponent } from '~/widgets/cards/cover.component';
import type { ItemAction } from './item-actions';
import { ItemMenuComponent } from './item-menu.component';
import type { ListedItem } from './listed-item';

/** A download or recording as a card. */
export interface ItemCard<Item, Type extends ItemAction> extends ListedItem<Item, Type> {
  key: string;
  /** The text is a key; the look chooses the colours. */
  kind: { text: string; look: string };
  /** Stands over the picture. */
  mark?: string;
  /** Key of what a click does. */
  openText: string;
  /** Of a series: leads to them. */
  episodes?: string;
  facts: string;
}

/** What can be watched, as a wall of covers. */
@Component({
  selector: 'app-item-wall',
  templateUrl: './item-wall.component.html',
  styleUrl: './item-wall.component.scss',
  imports: [
    AmountPipe,
    CoverComponent,
    ItemMenuComponent,
    MatIcon,
    MatIconButton,
    MatMenuModule,
    MatTooltip,
    TranslatePipe,
  ],
})
export class ItemWallComponent<Item, Type extends ItemAction> {
  readonly headingId = input.required<string>();
  /** Key of the heading. */
  readonly heading = input.required<string>();
  readonly cards = input.required<readonly ItemCard<Item, Type>[]>();
  /** Items with an action under way. */
  readonly pendingIds = input<ReadonlySet<number>>(new Set());
  readonly itemAction = output<{ type: Type; item: Item }>();
  readonly openRequested = output<Item>();
  readonly episodesRequested = output<Item>();
}
