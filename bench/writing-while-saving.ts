/*
 * Reuses the measurement of reading while saving, with small writes in place of its reads.
 */
import type { Measurement } from './measurement.ts';
import { measurement as whileReading, slowestAnswer } from './reading-while-saving.ts';
import type { Input } from './reading-while-saving.ts';

/** What users do meanwhile. */
function writes({ threads, contentId }: Input): (() => Promise<unknown>)[] {
  const id = 'account';
  const position = { contentXtreamId: 1, contentType: 'vod', positionSeconds: 60 } as const;
  // Functions, not promises: nothing is sent until `slowestAnswer` calls them.
  return [
    () => threads.ask('dbAddFavorite', contentId, id),
    () => threads.ask('dbSavePlaybackPosition', id, position),
  ];
}

/**
 * The spread comes first, so the fields below replace its own, while set-up and tear-down stay.
 */
export const measurement: Measurement<Input> = {
  ...whileReading,
  name: 'The longest that a favourite or a position waits while 100,000 films are saved',
  run: (input) => slowestAnswer(input, writes(input)),
  limit: { milliseconds: 150 },
};
