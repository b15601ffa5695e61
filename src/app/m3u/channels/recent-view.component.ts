/*
 * Filters a history by the search and chooses between the rows, a message that nothing matches and
 * a message that there is no history. Rows are drawn by the shared list component, which also asks
 * the guide about them, so nothing is followed here. Removal passes straight through to the
 * parent, which owns the history.
 */
import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { M3uChannel } from '~common/playlists/playlist';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { ChannelRowsComponent } from './channel-rows.component';
import { findChannels } from './channel-search';
import { NoChannelsFoundComponent } from '~/widgets/channels/no-channels-found.component';

/** The channels watched last. */
@Component({
  selector: 'app-recent-view',
  template: `
    @if (filteredRecentItems().length > 0) {
      <app-channel-rows
        [channels]="filteredRecentItems()"
        [searchTerm]="searchTerm()"
        [isHistory]="true"
        (removeRequested)="removeRecent.emit($event)"
      />
    } @else if (searchTerm()) {
      <app-no-channels-found />
    } @else {
      <app-illustrated-message
        icon="history"
        [title]="'WORKSPACE.DASHBOARD.NO_HISTORY' | translate"
        [description]="'WORKSPACE.DASHBOARD.NO_HISTORY_HINT' | translate"
      />
    }
  `,
  styleUrl: './list-view.scss',
  imports: [ChannelRowsComponent, IllustratedMessageComponent, NoChannelsFoundComponent, TranslatePipe],
})
export class RecentViewComponent {
  /**
   * Shown in the order given; nothing is sorted here.
   */
  readonly recentItems = input.required<readonly M3uChannel[]>();
  /** In the form of `normalizeSearchText`, trimmed. */
  readonly searchTerm = input('');
  /**
   * The channel stays in sight until the parent passes in a history without it.
   */
  readonly removeRecent = output<M3uChannel>();

  /**
   * Group titles count in this search too, so a channel can be found by its group alone.
   */
  protected readonly filteredRecentItems = computed(() =>
    findChannels(this.recentItems(), this.searchTerm()),
  );
}
