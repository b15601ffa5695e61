/*
 * Draws a long list of channels through a virtual viewport, so that just the rows near the visible
 * part exist. The scroller works out which rows are drawn, and the previews follow exactly those
 * channels instead of the whole list. Choosing a channel is only reported through the outputs,
 * while the selected row is read back from the store. The context menu remembers its channel in a
 * signal, which the guide mapping then uses.
 */
import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, inject, input, output, signal, viewChild } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuItem } from '@angular/material/menu';
import { TranslatePipe } from '@ngx-translate/core';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { PointerMenuDirective } from '~/core/dialogs/pointer-menu.directive';
import { EpgBridgeService } from '~/core/epg/epg-bridge.service';
import { xtreamEpgMappingKey } from '~/core/epg/epg-entries';
import { SettingsStore } from '~/core/settings/settings.store';
import { changeEpgMapping } from '~/epg/mapping/change-epg-mapping';
import { ChannelScrollFocusDirective } from '~/navigation/live-panels/channel-scroll-focus.directive';
import { LIVE_CHANNELS_ID } from '~/navigation/live-panels/column-focus';
import { ChannelListItemComponent } from '~/widgets/channels/channel-list-item.component';
import { ChannelListSkeletonComponent } from '~/widgets/channels/channel-list-skeleton.component';
import { ChannelScroller } from '~/widgets/channels/channel-scroller';
import { NoChannelsFoundComponent } from '~/widgets/channels/no-channels-found.component';
import { getXtreamArchiveDays, isXtreamCatchupAvailable } from '~/widgets/channels/xtream-catchup';
import { XtreamStore } from '../store/xtream.store';
import { XtreamChannelPreviews } from './channel-previews';
import { XtreamFavoriteChannels } from './favorite-channels';

/** Channels of an Xtream source below each other. The page plays what is chosen here. */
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
    MatIcon,
    MatMenu,
    MatMenuItem,
    NoChannelsFoundComponent,
    PointerMenuDirective,
    TranslatePipe,
  ],
})
export class PortalChannelsListComponent {
  private readonly store = inject(XtreamStore);
  private readonly dialog = inject(MatDialog);
  private readonly bridge = inject(EpgBridgeService);
  protected readonly previews = inject(XtreamChannelPreviews);
  protected readonly favorites = inject(XtreamFavoriteChannels);
  protected readonly opensOnDoubleClick = inject(SettingsStore).openStreamOnDoubleClick;
  /**
   * Undefined until the view exists, which is why the scroller gets the query itself and not its
   * value.
   */
  private readonly viewport = viewChild(CdkVirtualScrollViewport);
  private readonly pointer = viewChild(PointerMenuDirective);

  readonly channels = input.required<readonly XtreamContentRow[]>();
  /** What they were found by, if anything. */
  readonly searchTerm = input('');
  /** Another value says that this is another list now. */
  readonly listKey = input('');
  /** Whether this is the list beside the player, where the keyboard comes to from the categories. */
  readonly isMain = input(false);

  /**
   * Reports the click and selects nothing itself; the row is marked once the store has the channel
   * as its selected item.
   */
  readonly playClicked = output<XtreamContentRow>();
  /** By a key, or by a double click where that opens other players. */
  readonly playbackRequested = output<XtreamContentRow>();

  protected readonly isLoading = computed(() => {
    const state = this.store.contentLoadStateByType().live;
    return state === 'loading' || state === 'idle';
  });
  protected readonly mainId = LIVE_CHANNELS_ID;
  /**
   * Undefined when nothing is selected, which matches no row.
   */
  protected readonly selectedId = computed(() => this.store.selectedItem()?.xtream_id);
  protected readonly canMap = this.bridge.supportsEpgMapping;
  /**
   * Stays set after the menu closes, so the action that was chosen there can still read it.
   */
  protected readonly menuChannel = signal<XtreamContentRow | null>(null);
  /**
   * Height of a row in pixels, greater where previews are supported. The viewport calculates
   * positions from it: row 10 begins at 680 or at 520. The drawn rows must really be this high, or
   * scrolling to a channel lands beside it.
   */
  protected readonly itemSize = signal(this.previews.areSupported ? 68 : 52).asReadonly();
  /**
   * Templates reach members of the class only, so the imported functions are made available as
   * fields.
   */
  protected readonly hasCatchup = isXtreamCatchupAvailable;
  protected readonly catchupDays = getXtreamArchiveDays;

  /**
   * Takes the signals set above and so has to be created after them.
   */
  private readonly scroller = new ChannelScroller({
    viewport: this.viewport,
    itemSize: this.itemSize,
    listKey: this.listKey,
    isSearched: () => this.searchTerm() !== '',
    activeId: this.selectedId,
    // Gives -1 when the selected channel is not in this list, for example because the search
    // leaves it out.
    findActive: () => this.channels().findIndex(({ xtream_id }) => xtream_id === this.selectedId()),
  });

  constructor() {
    // A computed, so that both scrolling and a changed list lead to new previews.
    this.previews.follow(
      computed(() => {
        const { start, end } = this.scroller.drawnRows();
        // The end is exclusive: start 5 and end 8 give rows 5, 6 and 7. After a search has
        // shortened the list, slice simply stops at its last row.
        return this.channels().slice(start, end);
      }),
    );
  }

  /**
   * Identifies a row by the provider's id, so a reload that brings new objects for the same
   * channels can keep their elements.
   */
  protected idOf(_index: number, { xtream_id }: XtreamContentRow): number {
    return xtream_id;
  }

  protected openMenu(event: MouseEvent, channel: XtreamContentRow): void {
    // Set before the menu opens, so that its entries are already those of this channel.
    this.menuChannel.set(channel);
    this.pointer()?.open(event);
  }

  protected async mapGuide(): Promise<void> {
    // Both are read before the dialog opens. Whatever is selected or opened while it is up, the
    // mapping and the reload still concern the channel of this menu.
    const [channel, playlistId] = [this.menuChannel(), this.store.playlistId()];
    if (!channel || !playlistId) return;
    const channelKey = xtreamEpgMappingKey(playlistId, channel.xtream_id);
    // The dialog needs a name to show, so a channel without a title appears by its id, such as
    // "10".
    const data = { channelKey, channelName: channel.title || `${channel.xtream_id}`, playlistId };
    // A dialog that ends without a change leaves the preview as it is; after a change the
    // programme shown in the row would be that of the old mapping.
    if (await changeEpgMapping(data, { dialog: this.dialog, bridge: this.bridge }))
      this.previews.reload(channel);
  }
}
