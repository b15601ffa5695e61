import { effect, inject, Injectable, Injector, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { isAudioPlaying } from '~/core/dom/page-state';
import { createLogger } from '~/core/logging/logger';
import { PlaybackKeepAwakeService } from '~/core/playback-keep-awake.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';
import { ChannelActions } from '~/playlists/store/playlist.actions';
import {
  selectActiveChannel,
  selectActivePlaybackUrl,
  selectActivePlaylistId,
} from '~/playlists/store/playlist.selectors';

/** Takes what is locked off the screen when the parental lock closes, and puts that off while something plays. */
@Injectable({ providedIn: 'root' })
export class ParentalLockEnforcementService {
  private readonly logger = createLogger('ParentalLockEnforcementService');
  private readonly injector = inject(Injector);
  private readonly lock = inject(ParentalLockService);
  private readonly keepAwake = inject(PlaybackKeepAwakeService);
  private readonly external = inject(ExternalPlaybackService);
  private readonly store = inject(Store);
  private readonly playlistId = this.store.selectSignal(selectActivePlaylistId);
  private readonly channel = this.store.selectSignal(selectActiveChannel);
  private readonly archiveUrl = this.store.selectSignal(selectActivePlaybackUrl);
  private isStarted = false;

  start(): void {
    if (this.isStarted) return;
    this.isStarted = true;
    this.lock.registerBusyProbe(() => this.keepAwake.hasPlayingVideo() || isAudioPlaying());
    const enforce = (): void => {
      this.lock.version();
      untracked(() => this.stopLockedChannel());
    };
    effect(enforce, { injector: this.injector });
  }

  private stopLockedChannel(): void {
    const [playlistId, channel] = [this.playlistId(), this.channel()];
    if (!playlistId || !channel || !this.lock.isM3uGroupLocked(playlistId, channel.group.title)) return;
    this.closeWindowOf(this.archiveUrl() ?? channel.url);
    this.store.dispatch(ChannelActions.resetActiveChannel());
  }

  /** mpv and VLC go on by themselves. */
  private closeWindowOf(streamUrl: string): void {
    const session = this.external.activeSession();
    if (session?.streamUrl !== streamUrl) return;
    this.external
      .closeSession(session)
      .catch((error: unknown) => this.logger.error('Failed to close the player of a locked channel:', error));
  }
}
