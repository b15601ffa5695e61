/*
 * Adds to `TitlePlayer` what is particular to episodes: a session key built from series, season
 * and episode, and positions that go to the shared `SeriesPositions`. After an external player has
 * opened, the episode's position is shown first and then stored.
 */
import { computed } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { ExternalPlayerSession, PlaybackPosition } from '~common/players/player-records';
import { isExternalSessionActive } from '~/library/positions/playback-start';
import { buildPlaybackSessionKey } from '~/player/playback/playback-session-key';
import { TitlePlayer } from '../title-player';
import type { SeriesPositions } from './series-positions';

/** Plays the episodes of a series. To be made where a component may inject. */
export class EpisodePlayer extends TitlePlayer {
  /**
   * Empty while nothing with content details is played.
   */
  readonly sessionKey = computed(() => {
    const info = this.playback()?.contentInfo;
    if (!info) return '';
    const { playlistId: sourceId, contentXtreamId: contentId, seriesXtreamId: seriesId } = info;
    const { seasonNumber, episodeNumber } = info;
    return buildPlaybackSessionKey({
      kind: 'episode',
      sourceId,
      contentId,
      seriesId,
      seasonNumber,
      episodeNumber,
    });
  });

  constructor(private readonly positions: SeriesPositions) {
    super();
  }

  protected override show(position: PlaybackPosition): void {
    this.positions.show(position);
  }

  /** The episode that was opened last is the one that the series goes on with, however short it plays. */
  protected override async followLaunch(
    { contentInfo, startTime = 0 }: ResolvedPlayback,
    opening: Promise<ExternalPlayerSession | undefined>,
  ): Promise<boolean> {
    // Waits for the player first, so a launch that did not lead to an active session leaves the
    // positions untouched.
    const isOpen = isExternalSessionActive(await opening);
    if (!contentInfo || !isOpen) return isOpen;
    // A start at 125.7 s is kept as 125. The duration comes from the position known so far and
    // stays undefined without one.
    const position = {
      ...contentInfo,
      positionSeconds: Math.floor(startTime),
      durationSeconds: this.positions.get(contentInfo.contentXtreamId)?.durationSeconds,
      updatedAt: new Date().toISOString(),
    };
    // Shown before the await, so the display does not wait for storage.
    this.positions.show(position);
    await this.storage.savePlaybackPosition(contentInfo.playlistId, position);
    return true;
  }
}
