/*
 * Checks in which order the controller offers copies of a film after failures, and which resume
 * positions it accepts. The order is found as a player would find it, by picking a copy, marking
 * it as tried and picking again.
 */
import { expect, it } from 'vitest';
import { MultiSourceController } from './multi-source-controller';
import type { SourceTag, VodSourceCandidate } from './vod-source';

const copy = (id: string, fields: Partial<VodSourceCandidate> = {}): VodSourceCandidate => ({
  ...{ id, playlistId: id, playlistName: id, portalType: 'xtream', contentId: 1, rawTitle: 'Heat' },
  ...{ matchConfidence: 'fuzzy', year: null, categoryLanguage: null, ...fields },
});
const tag = (provenance: SourceTag['provenance']): SourceTag => ({ value: '1080p', provenance });

it('tries the preferred copy first, then those that answered, then the best known, then the rest in order', () => {
  const copies = new MultiSourceController();
  copies.setSources(
    [
      copy('playing', { matchConfidence: 'exact' }),
      copy('broken', { matchConfidence: 'exact', quality: tag('api') }),
      copy('guessed', { quality: tag('parsed'), codec: tag('parsed') }),
      copy('plain'),
      copy('known', { quality: tag('api') }),
      copy('exact', { matchConfidence: 'exact' }),
      copy('answers'),
      copy('preferred'),
    ],
    'title-year',
  );
  // This also marks the copy as tried, so it is missing from the expected order.
  copies.markPlaying('playing');
  copies.setPinnedSource('preferred');
  // Even a failed check does not take the preferred copy from the first place.
  copies.setProbe('preferred', { status: 'fail' });
  copies.setProbe('answers', { status: 'ok' });
  copies.setProbe('broken', { status: 'fail' });
  // A check still under way is no answer, so this copy stays behind the guessed one.
  copies.setProbe('plain', { status: 'probing' });

  const order = [];
  // Picking changes nothing by itself. Without the mark the same copy would come back forever.
  for (let next = copies.pickFailoverTarget(); next; next = copies.pickFailoverTarget()) {
    order.push(next.id);
    copies.markTried(next.id);
  }
  expect(order).toEqual(['preferred', 'answers', 'exact', 'known', 'guessed', 'plain', 'broken']);
});

it('takes only positions that can be one, and a late first position only as long as there is none', () => {
  const copies = new MultiSourceController();
  // The position is still 0, so 40 is taken. The 50 comes too late, and NaN and -1 are ignored.
  copies.seedResumeSeconds(40);
  copies.seedResumeSeconds(50);
  copies.setResumeSeconds(NaN);
  copies.setResumeSeconds(-1);
  expect(copies.getResumeSeconds()).toBe(40);
});
