/*
 * Offers the channel lists inside the fullscreen player, as tabs that switch between views. It
 * starts with the view shown beside the player and then keeps a choice of its own. The channels
 * come from the shared watched-channel service, cut down to those that play inline.
 */
import { Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { LabelDirective } from '~/widgets/label.directive';
import { ChannelListContainerComponent } from '../channels/channel-list-container.component';
import { CHANNEL_LIST_VIEWS, type ChannelListView } from '../channels/channel-list-view';
import { M3uWatchedChannel } from './watched-channel';

/**
 * Typed by view, so a new view doesn't compile until it has a label and an icon here. The order of
 * the tabs comes from `CHANNEL_LIST_VIEWS`, not from this record.
 */
const TABS: Record<ChannelListView, { labelKey: string; icon: string }> = {
  all: { labelKey: 'CHANNELS.ALL_CHANNELS', icon: 'list' },
  groups: { labelKey: 'CHANNELS.GROUPS', icon: 'folder' },
  favorites: { labelKey: 'CHANNELS.FAVORITES', icon: 'star' },
  recent: { labelKey: 'PORTALS.SIDEBAR.RECENT', icon: 'history' },
};

/** The lists of the source in the drawer of the fullscreen player. */
@Component({
  selector: 'app-m3u-fullscreen-channel-list',
  templateUrl: './m3u-fullscreen-channel-list.component.html',
  styleUrl: './m3u-fullscreen-channel-list.component.scss',
  imports: [ChannelListContainerComponent, LabelDirective, MatIcon, TranslatePipe],
})
export class M3uFullscreenChannelListComponent {
  protected readonly live = inject(M3uWatchedChannel);

  /** The list beside the player. */
  readonly initialView = input.required<ChannelListView>();
  readonly searchTerm = input('');
  readonly closeRequested = output();

  protected readonly tabs = CHANNEL_LIST_VIEWS.map((id) => ({ id, ...TABS[id] }));
  /**
   * Can be set by a tab without touching the input. When the list beside the player changes its
   * view, that one takes over again.
   */
  protected readonly view = linkedSignal(this.initialView);
  /**
   * Undefined while no playlist is open.
   */
  protected readonly recentItems = computed(() => this.live.playlist()?.recentlyViewed);
  /** Another place would end the fullscreen picture. */
  protected readonly channels = computed(() =>
    this.live.channels().filter((channel) => this.live.placeOf(channel) === 'inline'),
  );
}
