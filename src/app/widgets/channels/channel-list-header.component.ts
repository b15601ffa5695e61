import { NgTemplateOutlet } from '@angular/common';
import { Component, ElementRef, input, output, viewChild } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { LivePanelsController } from '~/navigation/live-panels/live-panels-controller';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { LabelDirective } from '../label.directive';
import { SortMenuComponent } from '../sort-menu.component';
import type { ChannelSort } from './channel-sort';

/** Names a list, and holds its buttons: those of the content, the order, and one that hides all lists. */
@Component({
  selector: 'app-channel-list-header',
  templateUrl: './channel-list-header.component.html',
  styleUrl: './channel-list-header.component.scss',
  imports: [
    AmountPipe,
    LabelDirective,
    MatIcon,
    MatIconButton,
    MatTooltip,
    NgTemplateOutlet,
    SortMenuComponent,
    TranslatePipe,
  ],
})
export class ChannelListHeaderComponent {
  readonly title = input.required<string>();
  /** How many channels there are; 0 where that is not said. */
  readonly count = input(0);
  /** With these the header leads back to the categories while they are hidden. */
  readonly panels = input<LivePanelsController>();
  /** Absent where the order can't be chosen. */
  readonly sort = input<ChannelSort>();
  readonly canHide = input(false);
  readonly hideRequested = output();

  readonly showCategoriesButton = viewChild('showCategories', { read: ElementRef });
}
