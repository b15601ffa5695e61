import { Component, computed, inject, input, output } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { ExternalPlayerSession } from '~common/players/player-records';
import {
  toVodDetailsViewModel,
  type VodDetailSource,
  vodDetailsContentId,
} from '~/library/metadata/vod-details';
import { PORTAL_EXTERNAL_PLAYBACK } from '~/library/portal-tokens';
import { createExternalSessionButtonState } from '~/library/positions/external-session-button';
import type { PlayerTimeUpdate } from '~/player/controller/hosted-player';
import { PortalInlinePlayerComponent } from '~/player/inline/portal-inline-player.component';
import type { PlaybackSessionKey } from '~/player/playback/playback-session-key';
import type { ExternalFallbackRequest } from '~/player/view/web-player-view.component';
import { DetailActionsDirective } from '~/widgets/detail/detail-slots';
import { ViewInPortalActionComponent } from '~/widgets/detail/view-in-portal-action.component';
import { MovieActionsComponent } from './movie-actions.component';
import { MovieDownloadComponent } from './movie-download.component';
import { createSimilarInPortals } from './similar-in-portals';
import { TitleViewComponent } from './title-view.component';

/**
 * The page of a film, whatever source it is from. It shows what it is given and tells what the user wants; the page
 * around it loads, plays and stores. Only a running mpv or VLC it stops by itself.
 */
@Component({
  selector: 'app-vod-details',
  templateUrl: './vod-details.component.html',
  host: { style: 'display: block; height: 100%; min-height: 0' },
  imports: [
    DetailActionsDirective,
    MovieActionsComponent,
    MovieDownloadComponent,
    PortalInlinePlayerComponent,
    TitleViewComponent,
    ViewInPortalActionComponent,
  ],
})
export class VodDetailsComponent<Item extends VodDetailSource = VodDetailSource> {
  private readonly externalPlayers = inject(PORTAL_EXTERNAL_PLAYBACK);

  readonly item = input.required<Item>();
  readonly playbackSessionKey = input.required<PlaybackSessionKey>();
  readonly isFavorite = input(false);
  /** Where the film was left, in seconds. */
  readonly playbackPosition = input<number | null>(null);
  /** What plays on the page. */
  readonly inlinePlayback = input<ResolvedPlayback | null>(null);
  /** What runs in mpv or VLC, whichever title it is. */
  readonly externalPlayback = input<ExternalPlayerSession | null>(null);
  /** Shows the provider's copy alone, whatever was downloaded. */
  readonly providerOnly = input(false);
  readonly isWatched = input(false);
  readonly watchedToggleBusy = input(false);
  /** Whether it is known if the film was watched. */
  readonly watchedToggleReady = input(true);
  readonly playbackStartPending = input(false);
  /** Asks the source for the film's file, to download it. */
  readonly getPlayback = input<() => Promise<ResolvedPlayback | null>>();

  readonly playClicked = output<Item>();
  readonly resumeClicked = output<{ item: Item; positionSeconds: number }>();
  readonly favoriteToggled = output<{ item: Item; isFavorite: boolean }>();
  readonly watchedToggled = output<{ item: Item; watched: boolean }>();
  readonly backClicked = output();
  readonly inlineTimeUpdated = output<PlayerTimeUpdate>();
  readonly inlinePlaybackClosed = output();
  readonly streamUrlCopied = output();
  readonly inlineExternalFallbackRequested = output<ExternalFallbackRequest>();

  protected readonly view = computed(() => {
    const { type: portal, playlistId } = this.item();
    return { ...toVodDetailsViewModel(this.item()), source: { portal, playlistId } };
  });
  protected readonly resumeSeconds = computed(() => (this.isWatched() ? null : this.playbackPosition()));
  protected readonly contentId = computed(() => vodDetailsContentId(this.item()) || null);
  protected readonly external = createExternalSessionButtonState({
    session: this.externalPlayback,
    playlistId: computed(() => this.item().playlistId),
    contentId: this.contentId,
  });
  /** What plays writes positions, which are what tells that the film was watched. */
  protected readonly canToggleWatched = computed(
    () =>
      this.watchedToggleReady() &&
      !this.watchedToggleBusy() &&
      !this.playbackStartPending() &&
      this.inlinePlayback() === null &&
      this.external.matchedSession() === null,
  );
  protected readonly similar = createSimilarInPortals({
    type: 'movie',
    recommendations: () => this.view().tmdbRecommendations,
  });

  protected onPrimaryAction(): void {
    const positionSeconds = this.resumeSeconds() ?? 0;
    if (this.external.isStopAction()) {
      // The button goes on showing the session as it is.
      this.externalPlayers.closeSession(this.external.matchedSession()).catch(() => undefined);
    } else if (positionSeconds > 0) this.resumeClicked.emit({ item: this.item(), positionSeconds });
    else this.playClicked.emit(this.item());
  }
}
