/*
 * Searches the chosen category on its own and hands the channels found to the shared channel list.
 * Both events of that list play through the switcher with the found channels as the list, so that
 * is what it is given to go through; the second one also asks for a window.
 */
import { Component, computed, inject, input } from '@angular/core';
import { normalizeSearchText } from '~common/text/plain-text';
import { findChannelsByName } from '~/widgets/channels/channel-search';
import { LIVE_SOURCE } from './live-source';
import { PortalChannelsListComponent } from './portal-channels-list.component';

/** The channels of the chosen category in the drawer of the fullscreen player. */
@Component({
  selector: 'app-fullscreen-portal-channels',
  template: `
    <app-portal-channels-list
      [channels]="found()"
      [searchTerm]="searchTerm()"
      (playClicked)="switcher.play($event, found())"
      (playbackRequested)="switcher.play($event, found(), true)"
    />
  `,
  styles: `
    :host {
      display: flex;
      height: 100%;
      min-height: 0;
    }
  `,
  imports: [PortalChannelsListComponent],
})
export class FullscreenPortalChannelsComponent {
  private readonly source = inject(LIVE_SOURCE);
  protected readonly switcher = this.source.switcher;
  readonly searchTerm = input('');
  /**
   * Reads `ofCategory`, not `shown`, so the search of the page does not narrow the drawer as well.
   */
  protected readonly found = computed(() =>
    findChannelsByName(this.source.lists.ofCategory(), normalizeSearchText(this.searchTerm().trim())),
  );
}
