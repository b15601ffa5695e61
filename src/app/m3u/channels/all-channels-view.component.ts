/*
 * Puts the given channels in the chosen order, narrows them by the search term and shows what is
 * left as rows. Both steps are computed signals, so a new list, order or term flows through by
 * itself. If no row is left, the template tells a search without a match from an input that was
 * empty from the start, and offers the management of groups only for the latter.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import type { M3uChannel } from '~common/playlists/playlist';
import { ChannelListHeaderComponent } from '~/widgets/channels/channel-list-header.component';
import { ChannelRowsComponent } from './channel-rows.component';
import { ListedChannels } from './listed-channels';
import { GroupManagement } from '../groups/group-management';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { findChannelsByName, prepareChannelSearch } from '~/widgets/channels/channel-search';
import { ChannelSort } from '~/widgets/channels/channel-sort';
import { NoChannelsFoundComponent } from '~/widgets/channels/no-channels-found.component';

/** Every channel of a source, but those of groups that the user has hidden. */
@Component({
  selector: 'app-all-channels-view',
  template: `
    @if (showHeader()) {
      <app-channel-list-header
        [title]="'CHANNELS.ALL_CHANNELS' | translate"
        [sort]="sort"
        [canHide]="true"
        (hideRequested)="sidebarToggleRequested.emit()"
      />
    }
    @if (filteredChannels().length > 0) {
      <app-channel-rows [channels]="filteredChannels()" [searchTerm]="searchTerm()" [listKey]="sort.mode()" />
    } @else if (channels().length > 0) {
      <app-no-channels-found />
    } @else {
      <app-illustrated-message icon="visibility_off" [title]="'CHANNELS.NO_VISIBLE_GROUPS' | translate">
        <button matButton="tonal" type="button" (click)="management.open()">
          {{ 'CHANNELS.MANAGE_GROUPS' | translate }}
        </button>
      </app-illustrated-message>
    }
  `,
  styleUrl: './list-view.scss',
  imports: [
    ChannelListHeaderComponent,
    ChannelRowsComponent,
    IllustratedMessageComponent,
    MatButton,
    NoChannelsFoundComponent,
    TranslatePipe,
  ],
})
export class AllChannelsViewComponent {
  /**
   * Has to come without the hidden groups already: nothing here removes them, and an empty list is
   * explained as having no visible groups.
   */
  readonly channels = input.required<readonly M3uChannel[]>();
  /** In the form of `normalizeSearchText`, trimmed. */
  readonly searchTerm = input('');
  readonly showHeader = input(true);
  readonly sidebarToggleRequested = output();

  private readonly listed = inject(ListedChannels);
  protected readonly management = inject(GroupManagement);
  /**
   * The header and the sorting below share this one object. Its mode is also the key of the rows'
   * list.
   */
  protected readonly sort = new ChannelSort('m3u-all-channels-sort-mode');
  /**
   * Kept apart from the search, so that a new search term filters the sorted list without sorting
   * it again.
   */
  private readonly sortedChannels = computed(() => this.sort.apply(this.channels()));
  /**
   * The term is used as it comes, so the parent has to normalize it. `headingOf` is handed over
   * without its object and must not depend on being called as a method.
   */
  protected readonly filteredChannels = computed(() =>
    findChannelsByName(this.sortedChannels(), this.searchTerm(), this.listed.headingOf),
  );

  /**
   * The list is passed as a function because `channels` is a required input: Angular sets it after
   * the constructor, and reading it here would throw.
   */
  constructor() {
    prepareChannelSearch(() => [this.sortedChannels()]);
  }
}
