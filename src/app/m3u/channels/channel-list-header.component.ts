import { Component, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { CHANNEL_SORT_OPTIONS, type ChannelSort } from './channel-sort';

/** Names a list, and holds its buttons: those of the content, the order, and one that hides all lists. */
@Component({
  selector: 'app-channel-list-header',
  templateUrl: './channel-list-header.component.html',
  styleUrl: './channel-list-header.component.scss',
  imports: [MatIcon, MatIconButton, MatMenu, MatMenuItem, MatMenuTrigger, MatTooltip, TranslatePipe],
})
export class ChannelListHeaderComponent {
  readonly title = input.required<string>();
  /** Absent where the order can't be chosen. */
  readonly sort = input<ChannelSort>();
  readonly canHide = input(false);
  readonly hideRequested = output();

  protected readonly sortOptions = CHANNEL_SORT_OPTIONS;

  protected sortLabel(sort: ChannelSort): string {
    return `Sort: ${CHANNEL_SORT_OPTIONS.find(({ mode }) => mode === sort.mode())?.label}`;
  }
}
