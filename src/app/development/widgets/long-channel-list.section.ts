/*
 * Scrolls through 100,000 channels while only the rows near the visible part are in the page. The
 * viewport works out positions from a fixed row height of 68 pixels, so rows of another height
 * would put the scrolling out of step. A click and the keyboard event both set the one selected
 * index.
 */
import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, signal } from '@angular/core';
import { ChannelScrollFocusDirective } from '~/navigation/live-panels/channel-scroll-focus.directive';
import { ChannelListItemComponent } from '~/widgets/channels/channel-list-item.component';
import { numberedPicture, sampleProgram } from './samples';

@Component({
  selector: 'app-long-channel-list-section',
  template: `
    <cdk-virtual-scroll-viewport class="list" itemSize="68" appChannelScrollFocus aria-label="Channels">
      <app-channel-list-item
        *cdkVirtualFor="let channel of channels; let index = index"
        [name]="channel.name"
        [logo]="channel.logo"
        [epgProgram]="channel.program"
        [progressPercentage]="index % 100"
        [selected]="index === selected()"
        [showFavoriteButton]="true"
        [isFavorite]="index % 7 === 0"
        [catchupAvailable]="index % 5 === 0"
        [catchupDays]="index % 3"
        (clicked)="selected.set(index)"
        (keyboardActivated)="selected.set(index)"
      />
    </cdk-virtual-scroll-viewport>
  `,
  styleUrl: './long-list.scss',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    ChannelListItemComponent,
    ChannelScrollFocusDirective,
  ],
})
export class LongChannelListSection {
  /**
   * An index into the whole list. Rows are reused while scrolling, so the selection can't be kept
   * in a row.
   */
  protected readonly selected = signal(0);
  /**
   * The marks aren't stored here but come from the index in the template: index 35 is a favourite,
   * has catch-up of 2 days and stands at 35 percent.
   */
  protected readonly channels = Array.from({ length: 100_000 }, (_, index) => ({
    name: `Channel ${index + 1}`,
    logo: numberedPicture(index),
    program: sampleProgram(`Programme ${index + 1}`),
  }));
}
