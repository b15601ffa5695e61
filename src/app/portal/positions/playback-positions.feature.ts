/*
 * Keeps the playback positions of the open playlist in a signal store, in one map by content type
 * and id. `loadAllPositions` replaces the map from storage, `showPosition` puts in a single entry,
 * and `resetPositions` empties it. Progress of a title is read from the map itself, that of a
 * series from a grouping derived from it. The store using this must already have a `playlistId`.
 */
import { computed, inject, type Signal } from '@angular/core';
import { patchState, signalStoreFeature, type, withComputed, withMethods, withState } from '@ngrx/signals';
import type { PlaybackPosition, PlaybackPositionKey } from '~common/players/player-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import { PORTAL_PLAYBACK_POSITIONS } from '~/library/portal-tokens';
import { positionProgressPercent } from '~/library/positions/position-progress';

/** How far the titles of the open source were watched. Storing that is the players' business. */
export function withPlaybackPositions() {
  return signalStoreFeature(
    { props: type<{ playlistId: Signal<string | null> }>() },
    withState<{ playbackPositions: ReadonlyMap<string, PlaybackPosition> }>({ playbackPositions: new Map() }),
    withComputed(({ playbackPositions }) => ({
      /** Of the episodes, by series. */
      seriesPositions: computed((): ReadonlyMap<number, readonly PlaybackPosition[]> => {
        // Drops positions without a series, an id of 0 included.
        const episodes = [...playbackPositions().values()].filter(({ seriesXtreamId }) => seriesXtreamId);
        // `Number` makes the keys match the numeric id that `hasSeriesProgress` asks for, as a map
        // tells "12" from 12. Groups arise from existing entries, so a key means at least one
        // watched episode.
        return Map.groupBy(episodes, ({ seriesXtreamId }) => Number(seriesXtreamId));
      }),
    })),
    withMethods((store) => {
      const storage = inject(PORTAL_PLAYBACK_POSITIONS);
      const logger = createLogger('withPlaybackPositions');
      const loads = createLatestRequestTracker();
      return {
        getProgressPercent(contentXtreamId: number, contentType: PlaybackPosition['contentType']): number {
          return positionProgressPercent(
            store.playbackPositions().get(keyOf({ contentXtreamId, contentType })),
          );
        },
        hasSeriesProgress(seriesXtreamId: number): boolean {
          return store.seriesPositions().has(seriesXtreamId);
        },
        /** To be called when a player or a mark has stored something. Never rejects. */
        async loadAllPositions(): Promise<void> {
          // Taken before anything is awaited. If a second load starts while the first one waits,
          // the first finds itself outdated and its answer is dropped, even when it arrives last.
          const load = loads.start();
          const playlistId = store.playlistId();
          try {
            // Without an open playlist the storage is not asked, and the map becomes empty.
            const positions = playlistId ? await storage.getAllPlaybackPositions(playlistId) : [];
            if (!loads.isLatest(load)) return;
            patchState(store, {
              playbackPositions: new Map(positions.map((position) => [keyOf(position), position])),
            });
          } catch (error) {
            // The positions shown before stay in place after a failure.
            logger.error('Error loading playback positions', error);
          }
        },
        /** Shows a position that was stored elsewhere; that of another source changes nothing. */
        showPosition(position: PlaybackPosition): void {
          // The first check also keeps a position without a playlist from matching when none is
          // open.
          if (!position.playlistId || position.playlistId !== store.playlistId()) return;
          // Copies the map, since a signal notices a new object but not a change within the old
          // one.
          patchState(store, ({ playbackPositions }) => ({
            playbackPositions: new Map(playbackPositions).set(keyOf(position), position),
          }));
        },
        resetPositions(): void {
          // Starts a load that fetches nothing, which outdates those still running. Otherwise a
          // late answer could fill the map again after the reset.
          loads.start();
          patchState(store, { playbackPositions: new Map() });
        },
      };
    }),
  );
}

/**
 * The type is part of the key because two kinds of content may use the same number. Reading and
 * writing must both go through here.
 */
function keyOf({ contentType, contentXtreamId }: PlaybackPositionKey): string {
  return `${contentType}_${contentXtreamId}`;
}
