/*
 * Shows the chosen category's channels in the fullscreen drawer, narrowed by the search term, and
 * hands a click or a playback request to the page's channel switch. The switch gets the filtered
 * list along with the channel, so it works with the same channels that the user sees.
 */
import { Component, computed, inject, input } from '@angular/core';
import { normalizeSearchText } from '~common/text/plain-text';
import { findChannelsByName } from '~/widgets/channels/channel-search';
import { XtreamChannelSwitch } from './channel-switch';
import { XtreamLiveChannels } from './live-channels';
import { PortalChannelsListComponent } from './portal-channels-list.component';

/** The channels of the chosen category in the drawer of the fullscreen player. */
@Component({
  selector: 'app-xtream-fullscreen-channel-list',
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
export class XtreamFullscreenChannelListComponent {
  protected readonly switcher = inject(XtreamChannelSwitch);
  private readonly channels = inject(XtreamLiveChannels);
  readonly searchTerm = input('');
  /**
   * Computed anew when the category's channels or the term change. The term is trimmed first, so
   * spaces around it make no difference.
   */
  protected readonly found = computed(() =>
    findChannelsByName(this.channels.ofCategory(), normalizeSearchText(this.searchTerm().trim())),
  );
}
