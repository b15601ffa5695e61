import { computed, DestroyRef, inject, signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { PORTAL_PLAYBACK_POSITIONS, PORTAL_PLAYER } from '~/library/portal-tokens';
import { createInlinePositionSaver } from '~/library/positions/inline-position-saver';
import { isExternalSessionActive } from '~/library/positions/playback-start';
import type { PlayerTimeUpdate } from '~/player/controller/hosted-player';
import { buildPlaybackSessionKey } from '~/player/playback/playback-session-key';
import type { ExternalFallbackRequest } from '~/player/view/web-player-view.component';
import type { SeriesPositions } from './series-positions';

/**
 * Plays an episode where the settings say, and keeps how far it was watched. To be made where a component may inject;
 * what plays in the page ends with it.
 */
export class EpisodePlayer {
  private readonly player = inject(PORTAL_PLAYER);
  private readonly storage = inject(PORTAL_PLAYBACK_POSITIONS);
  private readonly current = signal<ResolvedPlayback | null>(null);
  private readonly saver = createInlinePositionSaver({
    playback: this.current,
    save: (playlistId, position) => this.storage.savePlaybackPosition(playlistId, position),
    onSaved: (position) => this.positions.show(position),
  });
  /** Where the stream on the page is now, in seconds. */
  private reached?: number;

  /** What plays on the page. */
  readonly playback = this.current.asReadonly();
  readonly sessionKey = computed(() => {
    const info = this.current()?.contentInfo;
    if (!info) return '';
    const { playlistId: sourceId, contentXtreamId: contentId, seriesXtreamId: seriesId } = info;
    const { seasonNumber, episodeNumber } = info;
    return buildPlaybackSessionKey({
      ...{ kind: 'episode', sourceId, contentId, seriesId, seasonNumber, episodeNumber },
    });
  });

  constructor(private readonly positions: SeriesPositions) {
    inject(DestroyRef).onDestroy(() => this.close());
  }

  /** Ends what plays on the page. Resolves when the other player has opened; never rejects. */
  async start(playback: ResolvedPlayback): Promise<void> {
    this.close();
    if (this.player.isEmbeddedPlayer()) this.current.set(playback);
    else await this.followLaunch(playback, this.player.openResolvedPlayback(playback));
  }

  close(): void {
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

  /** Goes on in mpv or VLC, from the place that was reached on the page. */
  handOver({ player, playback, trackLaunch }: ExternalFallbackRequest): void {
    const continued = { ...playback, startTime: this.reached ?? playback.startTime };
    const opening = this.player.openExternalPlayback(continued, player);
    trackLaunch(opening);
    void this.followLaunch(continued, opening);
  }

  /** The episode that was opened last is the one that the series goes on with, however short it plays. */
  private async followLaunch(
    { contentInfo, startTime = 0 }: ResolvedPlayback,
    opening: Promise<ExternalPlayerSession | undefined>,
  ): Promise<void> {
    // When it fails, the user has been told why.
    const session = await opening.catch(() => undefined);
    if (!contentInfo || !isExternalSessionActive(session)) return;
    const position = {
      ...contentInfo,
      positionSeconds: Math.floor(startTime),
      durationSeconds: this.positions.get(contentInfo.contentXtreamId)?.durationSeconds,
      updatedAt: new Date().toISOString(),
    };
    this.positions.show(position);
    await this.storage.savePlaybackPosition(contentInfo.playlistId, position);
  }
}
