import { DestroyRef, inject, signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { ExternalPlayerSession, PlaybackPosition } from '~common/players/player-records';
import { whenLocked } from '~/library/parental-lock/when-locked';
import { PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import { createInlinePositionSaver } from '~/library/positions/inline-position-saver';
import type { PlayerTimeUpdate } from '~/player/controller/hosted-player';
import { AccountStreams } from '~/player/external/account-streams.service';
import type { ExternalFallbackRequest } from '~/player/view/web-player-view.component';

/**
 * Plays films or episodes where the settings say, and keeps how far they were watched. To be made where a component may
 * inject; what plays on the page ends with it.
 */
export abstract class TitlePlayer {
  protected readonly storage = inject(PORTAL_PLAYBACK_POSITIONS);
  private readonly players = inject(PORTAL_PLAYER);
  private readonly streams = inject(AccountStreams);
  private readonly current = signal<ResolvedPlayback | null>(null);
  private readonly saver = createInlinePositionSaver({
    playback: this.current,
    save: (playlistId, position) => this.storage.savePlaybackPosition(playlistId, position),
    onSaved: (position) => this.show(position),
  });
  /** Where the stream on the page is now, in seconds. */
  private reached?: number;

  /** What plays on the page. */
  readonly playback = this.current.asReadonly();

  constructor() {
    const leaving = new AbortController();
    // Phones may end a hidden page without a word.
    for (const event of ['pagehide', 'visibilitychange'])
      addEventListener(event, () => this.saver.saveLatest(), leaving);
    inject(DestroyRef).onDestroy(() => {
      leaving.abort();
      this.close();
    });
    whenLocked(
      () => this.current()?.place,
      () => this.close(),
    );
  }

  /** In place of what plays on the page. Answers whether it plays now, here or in the other player. */
  async play(playback: ResolvedPlayback): Promise<boolean> {
    this.saveProgress();
    const isHere = this.players.isEmbeddedPlayer();
    this.current.set(isHere ? playback : null);
    // When it fails, the user has been told why.
    const open = () => this.players.openResolvedPlayback(playback).catch(() => undefined);
    return isHere || this.followLaunch(playback, open());
  }

  /** Ends what plays on the page. */
  close(): void {
    this.streams.endAddress();
    this.saveProgress();
    this.current.set(null);
  }

  handleTimeUpdate(update: PlayerTimeUpdate): void {
    if (this.saver.handleTimeUpdate(update)) this.reached = update.currentTime;
  }

  saveProgress(): void {
    this.saver.reset();
    this.reached = undefined;
  }

  /** Goes on in mpv or VLC, from the place that was reached on the page, which goes on showing why. */
  handOver({ player, playback, trackLaunch }: ExternalFallbackRequest): void {
    const continued = { ...playback, startTime: this.reachedIn(playback) };
    const opening = this.players.openExternalPlayback(continued, player);
    trackLaunch(opening);
    void this.followLaunch(
      continued,
      opening.catch(() => undefined),
    );
  }

  /** Where to go on with what plays on the page, in seconds. */
  protected reachedIn(playback: ResolvedPlayback | null): number | undefined {
    return this.reached ?? playback?.startTime;
  }

  /** Takes a position that is being stored. */
  protected abstract show(position: PlaybackPosition): void;

  /** Answers whether mpv or VLC plays it. */
  protected abstract followLaunch(
    playback: ResolvedPlayback,
    opening: Promise<ExternalPlayerSession | undefined>,
  ): Promise<boolean>;
}
