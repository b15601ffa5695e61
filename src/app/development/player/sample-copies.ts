/*
 * Makes idle, untried copies of one film from nothing but a number.
 */
import type { VodSourceEntry } from '~/player/movie-copies/vod-source';
import { toVodSourceCandidate } from '~/player/movie-copies/vod-source-discovery.service';

/** Copies of a film at as many providers. */
export function sampleCopies(count: number): VodSourceEntry[] {
  // Ids count from 0 and names from 1, so the first is 'copy-0' at 'Provider 1'. A count of 0
  // gives an empty list.
  return Array.from({ length: count }, (_, index) => ({
    ...toVodSourceCandidate({
      playlistId: `copy-${index}`,
      playlistName: `Provider ${index + 1}`,
      xtreamId: index,
      title: 'Test stream 1080p',
      matchConfidence: 'exact',
      year: null,
      categoryNames: [],
    }),
    isActive: false,
    isPinned: false,
    isTried: false,
    probe: { status: 'idle' },
  }));
}
