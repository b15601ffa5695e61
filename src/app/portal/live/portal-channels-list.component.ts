/*
 * Draws the channels it is given in a virtual scroller, and reports what the user chooses to its
 * parent instead of playing it. The range of drawn rows, kept by the scroller, drives two things:
 * the source loads details for just those channels, and the next page is fetched when the range
 * reaches the end. The context menu is shared by all rows, so the channel it was opened for is
 * remembered until an entry is clicked.
 */
import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import {
  Component,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuItem } from '@angular/material/menu';
import { TranslatePipe } from '@ngx-translate/core';
import { PointerMenuDirective } from '~/core/dialogs/pointer-menu.directive';
import { SettingsStore } from '~/core/settings/settings.store';
import { ChannelScrollFocusDirective } from '~/navigation/live-panels/channel-scroll-focus.directive';
import { LIVE_CHANNELS_ID } from '~/navigation/live-panels/column-focus';
import { channelHeading, withoutHeadings } from '~/widgets/channels/channel-heading';
import { ChannelListItemComponent } from '~/widgets/channels/channel-list-item.component';
import { ChannelListSkeletonComponent } from '~/widgets/channels/channel-list-skeleton.component';
import { ChannelScroller } from '~/widgets/channels/channel-scroller';
import { NoChannelsFoundComponent } from '~/widgets/channels/no-channels-found.component';
import { WatchedChannel } from '~/player/live/watched-channel';
import { LIVE_SOURCE, type LiveChannel } from './live-source';

/** Channels of a portal below each other. The page plays what is chosen here. */
@Component({
  selector: 'app-portal-channels-list',
  templateUrl: './portal-channels-list.component.html',
  styleUrl: './portal-channels-list.component.scss',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    ChannelListItemComponent,
    ChannelListSkeletonComponent,
    ChannelScrollFocusDirective,
    MatButton,
    MatIcon,
    MatMenu,
    MatMenuItem,
    NoChannelsFoundComponent,
    PointerMenuDirective,
    TranslatePipe,
  ],
})
export class PortalChannelsListComponent {
  private readonly source = inject(LIVE_SOURCE);
  /**
   * The type argument helps the compiler alone; the token injected is the plain class.
   */
  private readonly watched = inject<WatchedChannel<LiveChannel>>(WatchedChannel);
  protected readonly lists = this.source.lists;
  protected readonly rows = this.source.rows;
  protected readonly opensOnDoubleClick = inject(SettingsStore).openStreamOnDoubleClick;
  private readonly viewport = viewChild(CdkVirtualScrollViewport);
  private readonly pointer = viewChild(PointerMenuDirective);

  readonly channels = input.required<readonly LiveChannel[]>();
  /** What they were found by, if anything. */
  readonly searchTerm = input('');
  /** Another value says that this is another list now. */
  readonly listKey = input('');
  /** Whether this is the list beside the player, where the keyboard comes to from the categories. */
  readonly isMain = input(false);

  readonly playClicked = output<LiveChannel>();
  /** By a key, or by a double click where that opens other players. */
  readonly playbackRequested = output<LiveChannel>();

  protected readonly mainId = LIVE_CHANNELS_ID;
  protected readonly headingOf = channelHeading;
  /**
   * Null while nothing is watched. Rows are compared by id rather than by object, so the playing
   * one is still found after the list was fetched anew.
   */
  protected readonly watchedId = computed(() => {
    const channel = this.watched.channel();
    return channel && this.rows.idOf(channel);
  });
  /**
   * Pixels of a row, with or without a programme. Scrolling with a fixed size computes places from
   * this number, so the styles must give rows exactly this height: row 100 begins at 6800 or at
   * 5200.
   */
  protected readonly itemSize = computed(() => (this.rows.showPrograms() ? 68 : 52));
  private readonly menuChannel = signal<LiveChannel | null>(null);

  /**
   * Stands below the fields it is handed, since fields are initialised in order and `itemSize`,
   * `listKey` or `watchedId` would still be undefined further up.
   */
  private readonly scroller = new ChannelScroller({
    viewport: this.viewport,
    itemSize: this.itemSize,
    listKey: this.listKey,
    isSearched: () => this.searchTerm() !== '',
    activeId: this.watchedId,
    // Gives -1 when nothing is watched or when this list lacks the channel. The index counts
    // headings too, as the rows on screen do.
    findActive: () => this.channels().findIndex((channel) => this.rows.idOf(channel) === this.watchedId()),
  });

  constructor() {
    const { drawnRows } = this.scroller;
    // The range counts rows including headings, so the cut comes first and the headings go
    // afterwards. Rows 0 to 10 with one heading among them leave nine channels; removing headings
    // first would shift the range. One call is enough, because the computed list changes as the
    // user scrolls.
    this.rows.follow(
      computed(() => withoutHeadings(this.channels().slice(drawnRows().start, drawnRows().end))),
    );
    effect(() => {
      // With 20 channels and rows drawn up to 20 another page is asked for; once 50 are there, 20
      // is below 50 and it stops until the user scrolls on. Pages too short to fill the view are
      // thus followed by further ones. `loadMore` runs untracked, or signals it reads would start
      // this effect again.
      if (drawnRows().end >= this.channels().length) untracked(() => this.lists.pages?.loadMore());
    });
  }

  /**
   * An arrow field keeps its `this` when the template hands it over as a track function.
   */
  protected readonly idOf = (_index: number, channel: LiveChannel): string | number =>
    this.rows.idOf(channel);

  protected openMenu(event: MouseEvent, channel: LiveChannel): void {
    // Set before opening, so the menu's entries already refer to the row that was clicked.
    this.menuChannel.set(channel);
    this.pointer()?.open(event);
  }

  protected mapGuide(): void {
    const channel = this.menuChannel();
    if (channel) this.rows.mapGuide(channel);
  }
}
