import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, inject, input, output, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { M3uChannel } from '~common/playlists/playlist';
import { ChannelScrollFocusDirective } from '~/navigation/live-panels/channel-scroll-focus.directive';
import { WatchedChannel } from '~/player/live/watched-channel';
import { ChannelScroller } from '~/widgets/channels/channel-scroller';
import { ChannelListPreviews } from './channel-list-previews';
import { ChannelRowMenuComponent } from './channel-row-menu.component';
import { ChannelRowComponent } from './channel-row.component';
import { ListedChannels } from './listed-channels';

/** More than are ever in sight at once. */
const PART_LENGTH = 100;

/** Any number of channels below each other, of which only those in sight are drawn. */
@Component({
  selector: 'app-channel-rows',
  template: `
    <cdk-virtual-scroll-viewport
      appChannelScrollFocus
      [attr.aria-label]="'HOME.PLAYLISTS.CHANNELS' | translate"
      [itemSize]="itemSize()"
    >
      <ng-container *cdkVirtualFor="let channel of channels(); trackBy: idOf">
        @let heading = listed.headingOf(channel);
        @if (heading !== null) {
          <p class="heading" data-row dir="auto" [style.height.px]="itemSize()">{{ heading }}</p>
        } @else {
          <app-channel-row
            [channel]="channel"
            [isActive]="channel.id === shownActiveId()"
            [isHistory]="isHistory()"
            (removeRequested)="removeRequested.emit(channel)"
            (menuRequested)="menu.open($event, channel)"
          />
        }
      </ng-container>
    </cdk-virtual-scroll-viewport>
    <app-channel-row-menu #menu [isHistory]="isHistory()" (removeRequested)="removeRequested.emit($event)" />
  `,
  styleUrl: './channel-rows.component.scss',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    ChannelRowComponent,
    ChannelRowMenuComponent,
    ChannelScrollFocusDirective,
    TranslatePipe,
  ],
})
export class ChannelRowsComponent {
  private readonly activeChannel = inject<WatchedChannel<M3uChannel>>(WatchedChannel).channel;
  private readonly activeId = computed(() => this.activeChannel()?.id);
  private readonly previews = inject(ChannelListPreviews);
  protected readonly listed = inject(ListedChannels);
  private readonly viewport = viewChild.required(CdkVirtualScrollViewport);

  readonly channels = input.required<readonly M3uChannel[]>();
  /** What the channels were found by, if anything: the first ones are shown then. */
  readonly searchTerm = input('');
  /** Another value says that this is another list now. It is shown where the channel being watched is. */
  readonly listKey = input('');
  /** Whether channels can be removed from the list instead of being made favourites. */
  readonly isHistory = input(false);
  readonly removeRequested = output<M3uChannel>();

  /** The height of a row. */
  protected readonly itemSize = computed(() => (this.previews.shouldShowEpg() ? 68 : 52));

  /** Entries may share an address; one that was watched before its list was read again may have another id. */
  private readonly activeIndex = computed(() => {
    const index = this.channels().findIndex(({ id }) => id === this.activeId());
    return index >= 0 ? index : this.channels().findIndex(({ url }) => url === this.activeChannel()?.url);
  });
  protected readonly shownActiveId = computed(() => this.channels()[this.activeIndex()]?.id);

  private readonly scroller = new ChannelScroller({
    viewport: this.viewport,
    itemSize: this.itemSize,
    listKey: this.listKey,
    isSearched: () => this.searchTerm() !== '',
    activeId: this.activeId,
    findActive: this.activeIndex,
  });
  private readonly part = computed(() => Math.floor(this.scroller.drawnRows().start / PART_LENGTH));
  /** The guide is asked about the part of the list that is in sight, and those around it. */
  private readonly nearbyChannels = computed(() =>
    this.channels().slice(Math.max(0, this.part() - 1) * PART_LENGTH, (this.part() + 2) * PART_LENGTH),
  );

  constructor() {
    this.previews.follow(this.nearbyChannels);
    this.listed.follow(this.channels);
  }

  protected idOf(_index: number, { id }: M3uChannel): string {
    return id;
  }
}
