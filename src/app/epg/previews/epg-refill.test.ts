/*
 * Checks the five-minute claim window, its early release and the key that claims are kept under.
 */
import { expect, it } from 'vitest';
import { EpgRefillService } from './epg-refill.service';

it('lets a channel be asked for every five minutes, or as soon as it had programmes again', () => {
  const refill = new EpgRefillService();
  const answers = [
    refill.claim('home', 7, 1000),
    refill.claim('home', 7, 300_999),
    refill.claim('home', 8, 300_999),
    refill.claim('home', 7, 301_000),
  ];
  // At 300,999 only 299,999 ms have passed since the claim; at 301,000 the full 300,000 have.
  expect(answers).toEqual([true, false, true, true]);
  refill.release('home', 7);
  expect(refill.claim('home', 7, 301_001)).toBe(true);
  // A null playlist and an empty one share a key.
  expect([refill.claim(null, 1, 0), refill.claim('', 1, 0)]).toEqual([true, false]);
});
