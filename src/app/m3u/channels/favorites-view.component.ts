/*
 * Shows the favourites it is given, narrowed by the search, and reports a new order instead of
 * keeping one. A drag yields two positions, from which the full list of addresses is rebuilt and
 * emitted; the rows change places for good when the parent passes the favourites in again. The
 * guide follows the whole list, while the numbering service follows just what the search leaves.
 */
import { moveItemInArray } from '@angular/cdk/drag-drop';
import { Component, computed, inject, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { M3uChannel } from '~common/playlists/playlist';
import { ChannelScrollFocusDirective } from '~/navigation/live-panels/channel-scroll-focus.directive';
import { WatchedChannel } from '~/player/live/watched-channel';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { ChannelListPreviews } from './channel-list-previews';
import { ChannelRowMenuComponent } from './channel-row-menu.component';
import { ChannelRowComponent } from './channel-row.component';
import { findChannels } from './channel-search';
import { ListedChannels } from './listed-channels';
import { NoChannelsFoundComponent } from '~/widgets/channels/no-channels-found.component';
import { type RowMove, RowOrderDirective } from '~/widgets/channels/row-order.directive';

/** The favourite channels, which the user puts in order by dragging them. */
@Component({
  selector: 'app-favorites-view',
  templateUrl: './favorites-view.component.html',
  styleUrls: ['./list-view.scss', './favorites-view.component.scss'],
  imports: [
    ChannelRowComponent,
    ChannelRowMenuComponent,
    ChannelScrollFocusDirective,
    IllustratedMessageComponent,
    NoChannelsFoundComponent,
    RowOrderDirective,
    TranslatePipe,
  ],
})
export class FavoritesViewComponent {
  readonly favorites = input.required<readonly M3uChannel[]>();
  /** In the form of `normalizeSearchText`, trimmed. Part of a list can't be put in order. */
  readonly searchTerm = input('');
  /** The addresses in their new order. */
  readonly favoritesReordered = output<string[]>();

  protected readonly activeChannel = inject<WatchedChannel<M3uChannel>>(WatchedChannel).channel;
  /**
   * With an empty search this is the very array of the input.
   */
  protected readonly filteredFavorites = computed(() => findChannels(this.favorites(), this.searchTerm()));

  /**
   * Both calls need an injection context, because they tie themselves to the life of this
   * component; they can't move to a later hook as they stand.
   */
  constructor() {
    // Takes the unfiltered list, so typing a search does not ask the guide again.
    inject(ChannelListPreviews).follow(this.favorites);
    inject(ListedChannels).follow(this.filteredFavorites);
  }

  /**
   * The positions count in the full list, so they fit only while no search narrows it. map() makes
   * a new array, which can be moved in place without touching the input: from 0 to 2 turns a, b, c
   * into b, c, a.
   */
  protected reorder({ from, to }: RowMove): void {
    const urls = this.favorites().map(({ url }) => url);
    moveItemInArray(urls, from, to);
    this.favoritesReordered.emit(urls);
  }
}
