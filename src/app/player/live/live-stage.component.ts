/*
 * Connects the watched channel with the players that show it and passes on what the user asks of
 * them. The channel's state comes from an injected `WatchedChannel`, so this component stores
 * nothing itself. Retrying and renewing go back to that object, opening in another window goes to
 * the portal player, and a change of station is left to the parent.
 */
import { Component, inject, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { ChannelChange } from '~common/bridge/bridge-records';
import { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import { PortalEmptyStateComponent } from '~/widgets/states/portal-empty-state.component';
import { STREAM_RENEWAL, type StreamRenewal } from '../playback/stream-renewal';
import { AudioPlayerComponent } from '../radio/audio-player.component';
import { type ExternalFallbackRequest, WebPlayerViewComponent } from '../view/web-player-view.component';
import { WatchedChannel } from './watched-channel';

/** The picture or the station that a live page watches; until it plays, that it starts, or why it doesn't. */
@Component({
  selector: 'app-live-stage',
  templateUrl: './live-stage.component.html',
  styleUrl: './live-stage.component.scss',
  providers: [{ provide: STREAM_RENEWAL, useFactory: renewWatchedChannel }],
  imports: [AudioPlayerComponent, PortalEmptyStateComponent, TranslatePipe, WebPlayerViewComponent],
})
export class LiveStageComponent {
  protected readonly watched = inject(WatchedChannel);
  protected readonly programmes = inject(ChannelProgrammes);
  private readonly player = inject(PORTAL_PLAYER);

  readonly stationRequested = output<ChannelChange['direction']>();

  protected retry(): void {
    // Compared with null, so that other falsy channel values would still be played.
    const channel = this.watched.channel();
    if (channel !== null) void this.watched.play(channel, true);
  }

  protected openExternally({ player, playback, trackLaunch }: ExternalFallbackRequest): void {
    // Receives the promise itself, so the requester can follow the launch and its failure.
    trackLaunch(this.player.openExternalPlayback(playback, player));
  }
}

function renewWatchedChannel(): StreamRenewal {
  // Injected while the factory runs, since `inject` would throw in the returned function, which is
  // called later.
  const watched = inject(WatchedChannel);
  return () => watched.renew();
}
