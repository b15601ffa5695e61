/*
 * Connects the parental lock with whatever is playing. start() gives the lock a probe to ask
 * whether something plays, and sets up an effect that compares the external sessions with the
 * lock. The effect runs again when the sessions or the lock signals it has read change, so a lock
 * that closes and a player that opens late take the same path.
 */
import { effect, inject, Injectable, Injector, untracked } from '@angular/core';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { isAudioPlaying } from '~/core/dom/page-state';
import { createLogger } from '~/core/logging/logger';
import { PlaybackKeepAwakeService } from '~/core/playback-keep-awake.service';
import { isLockedLibraryItem } from '~/library/parental-lock/item-lock';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';

/** Ends what is locked when the parental lock closes, in mpv and VLC too, and puts that off while something plays. */
@Injectable({ providedIn: 'root' })
export class ParentalLockEnforcementService {
  private readonly logger = createLogger('ParentalLockEnforcementService');
  /**
   * start() is called outside an injection context, where effect() needs an injector handed to it.
   */
  private readonly injector = inject(Injector);
  private readonly lock = inject(ParentalLockService);
  private readonly keepAwake = inject(PlaybackKeepAwakeService);
  private readonly external = inject(ExternalPlaybackService);
  private isStarted = false;

  /**
   * A second call does nothing; otherwise another effect would close each locked session twice.
   */
  start(): void {
    if (this.isStarted) return;
    this.isStarted = true;
    this.lock.registerBusyProbe(() => this.isSomethingPlaying());
    const { injector } = this;
    effect(() => this.closeLockedPlayers(), { injector });
  }

  /**
   * Any status other than 'error' counts as playing, so a paused external player does too.
   */
  private isSomethingPlaying(): boolean {
    const isPlayingOutside = this.external.runningSessions().some(({ status }) => status !== 'error');
    return isPlayingOutside || this.keepAwake.hasPlayingVideo() || isAudioPlaying();
  }

  /** Also one that is opened just as the lock closes. */
  private closeLockedPlayers(): void {
    // A session without a place can't be compared with the locks and stays open.
    const locked = this.external.runningSessions().filter(({ place }) => {
      return place !== undefined && isLockedLibraryItem(this.lock, place);
    });
    // Signals read while closing must not become dependencies of the effect. The sessions are
    // closed side by side, and nobody awaits them because close() handles its own failures.
    untracked(() => locked.forEach((session) => void this.close(session)));
  }

  private async close(session: ExternalPlayerSession): Promise<void> {
    try {
      await this.external.closeSession(session);
    } catch (error) {
      this.logger.error('Failed to close the player of a locked title:', error);
    }
  }
}
