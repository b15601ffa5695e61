/*
 * Keeps the newest playback position of each film and series in one map, and turns a position into
 * the place where playback resumes. A reload gathers the positions of the given sources in a new
 * map and swaps it in with one signal write, so readers see the old state until all sources have
 * answered. Sources left out of a reload are forgotten, and lookups find nothing before the first
 * one.
 */
import { signal } from '@angular/core';
import type { PlaybackPosition } from '~common/players/player-records';
import { leadingIdPart } from '~common/text/loose-values';
import { createLogger } from '~/core/logging/logger';
import {
  type ResumeTarget,
  toSeriesResumeTarget,
  type UnifiedCollectionItem,
} from '~/library/collections/collection-item';
import type { PortalPlaybackPositions } from '~/library/portal-tokens';
import { isPositionWatched } from '~/library/positions/position-progress';
import { hasResumablePosition } from '~/library/positions/resumable-position';

const logger = createLogger('WatchPositions');

/** Where the titles of the history were left. */
export class WatchPositions {
  private readonly known = signal<ReadonlyMap<string, PlaybackPosition>>(new Map());

  constructor(private readonly store: PortalPlaybackPositions) {}

  /** Reads those of all these sources. */
  async reload(playlistIds: Iterable<string>): Promise<void> {
    // The set asks each source once, even if many titles come from it. One failing source can't
    // sink the others, since read turns a failure into an empty list.
    const lists = await Promise.all([...new Set(playlistIds)].map((id) => this.read(id)));
    const known = new Map<string, PlaybackPosition>();
    const remember = (key: string, position: PlaybackPosition): void => {
      if (isNewer(position, known.get(key))) known.set(key, position);
    };
    for (const [playlistId, positions] of lists) {
      for (const position of positions) {
        const { contentType, contentXtreamId, seriesXtreamId } = position;
        // The kind is part of the key because a film and a series may share an id: a::movie::7 and
        // a::series::7. Episodes compete under their series; one without a series id is skipped.
        if (contentType === 'vod') remember(`${playlistId}::movie::${contentXtreamId}`, position);
        else if (seriesXtreamId) remember(`${playlistId}::series::${seriesXtreamId}`, position);
      }
    }
    this.known.set(known);
  }

  /** Of a series the episode watched last. */
  of({ playlistId, contentType, xtreamId, stalkerId }: UnifiedCollectionItem): PlaybackPosition | null {
    // Has to build the same key as reload. Without an Xtream id the leading part of the other id
    // is used, so '7:1' looks up 7.
    return this.known().get(`${playlistId}::${contentType}::${xtreamId ?? leadingIdPart(stalkerId)}`) ?? null;
  }

  private async read(playlistId: string): Promise<[string, PlaybackPosition[]]> {
    try {
      return [playlistId, await this.store.getAllPlaybackPositions(playlistId)];
    } catch (error) {
      logger.warn('The positions of a source could not be read:', playlistId, error);
      return [playlistId, []];
    }
  }
}

/**
 * Compares the times as text, which follows their order as long as all are ISO strings in UTC. A
 * missing time counts as oldest, and on a tie the position found first stays.
 */
function isNewer(position: PlaybackPosition, other: PlaybackPosition | undefined): boolean {
  return !other || (position.updatedAt ?? '') > (other.updatedAt ?? '');
}

/** Where a title goes on; nowhere once the film or the last episode was watched to its end. */
export function resumeTarget(position: PlaybackPosition | null): ResumeTarget | undefined {
  if (position?.contentType === 'vod') return hasResumablePosition(position) ? 'film' : undefined;
  return isPositionWatched(position) ? undefined : toSeriesResumeTarget(position);
}
