/*
 * Counts how often a computed that reads only track labels runs while the whole player state is
 * replaced again and again.
 */
import { computed } from '@angular/core';
import { expect, it } from 'vitest';
import { createControlledPlayer } from '../../../testing/controlled-player';

it('a running clock wakes nobody who reads something else', () => {
  const { player, state } = createControlledPlayer({
    audioTracks: [{ id: 1, label: 'English', selected: true }],
  });
  let reads = 0;
  const labels = computed(() => {
    reads++;
    return player.state().audioTracks.map(({ label }) => label);
  });
  labels();
  for (let second = 1; second <= 5; second++) {
    // Arrays and tracks are new objects with the same content, so comparing by identity would wake
    // the reader each second.
    state.update(({ audioTracks, ...rest }) => ({
      ...rest,
      audioTracks: audioTracks.map((track) => ({ ...track })),
      positionSeconds: second,
      recording: { active: false, elapsedSeconds: second, failure: null },
    }));
    expect(labels()).toEqual(['English']);
    expect(player.clock().positionSeconds).toBe(second);
  }
  // The one run is the first read.
  expect(reads).toBe(1);
  state.update((before) => ({ ...before, audioTracks: [] }));
  expect(labels()).toEqual([]);
});
