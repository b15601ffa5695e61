/*
 * Draws one Material menu that serves a whole list. Its content is a lazy template, filled on
 * opening with the entry that the button passes as context, so nothing about the current entry is
 * stored here. That entry's `menu` decides which actions appear and in what order, and a click
 * emits the action together with the raw `item`.
 */
import { Component, output, viewChild } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuModule } from '@angular/material/menu';
import { TranslatePipe } from '@ngx-translate/core';
import { DownloadSourceMenuHeaderComponent } from '../source/download-source-menu-header.component';
import { ITEM_ACTIONS, type ItemAction } from './item-actions';
import type { ListedItem } from './listed-item';

/** The menu for all items of a list. A button that opens its `panel` says with `{ listed }` whose it is. */
@Component({
  selector: 'app-item-menu',
  template: `
    <mat-menu xPosition="before">
      <ng-template matMenuContent let-listed="listed">
        <app-download-source-menu-header [sourceName]="listed.sourceName" />
        @for (type of typesOf(listed); track type) {
          @let action = actions[type];
          <button
            mat-menu-item
            [attr.aria-label]="action.label && (action.label | translate: { title: listed.title })"
            (click)="chosen.emit({ type, item: listed.item })"
          >
            <mat-icon>{{ action.icon }}</mat-icon>
            {{ action.text | translate }}
          </button>
        }
      </ng-template>
    </mat-menu>
  `,
  // What opens is drawn elsewhere.
  host: { hidden: '' },
  imports: [DownloadSourceMenuHeaderComponent, MatIcon, MatMenuModule, TranslatePipe],
})
export class ItemMenuComponent<Item, Type extends ItemAction> {
  readonly panel = viewChild.required(MatMenu);
  readonly chosen = output<{ type: Type; item: Item }>();

  protected readonly actions = ITEM_ACTIONS;
  /**
   * Variables of the template's context are untyped. Passing `listed` through this function gives
   * the loop a real `Type`, so the lookup in `actions` is checked.
   */
  protected readonly typesOf = ({ menu }: ListedItem<Item, Type>): Type[] => menu;
}
