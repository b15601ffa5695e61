import { expect, it } from 'vitest';
import type { PlaybackPosition } from '~common/players/player-records';
import type { StalkerEpisode } from '../items/stalker-records';
import { findLegacyPositions } from './legacy-series-positions';

const episode = { id: '500', legacyTrackingId: 7, season: 3, providerSeasonNumber: 1, episode_num: 2 };

it.each<[Partial<PlaybackPosition>, boolean]>([
  [{ seasonNumber: 3, episodeNumber: 2 }, true],
  [{ seasonNumber: 1, episodeNumber: 2 }, true],
  [{}, true],
  [{ seasonNumber: 3, episodeNumber: 1 }, false],
  [{ seasonNumber: 2, episodeNumber: 2 }, false],
  [{ contentXtreamId: 8 }, false],
])('takes over the position %j: %j', (more, isFound) => {
  const position: PlaybackPosition = {
    ...{ contentXtreamId: 7, contentType: 'episode', positionSeconds: 60, ...more },
  };
  const positions = new Map([[position.contentXtreamId, position]]);
  expect([...findLegacyPositions(positions, [episode as StalkerEpisode]).keys()]).toEqual(
    isFound ? [500] : [],
  );
});
