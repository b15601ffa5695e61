/*
 * Checks the two halves of recording history: the gate, which holds entries back until a matching
 * playback is confirmed, and the confirmation, which adds up playing time and tells the gate. Each
 * is tested alone, the second with a mock in place of the gate.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { HistoryConfirmation } from './history-confirmation';
import { HistoryGate, type HistoryGateTarget } from './history-gate';
import { standInHost } from '../../../testing/desktop-host';

// Restores the silenced console even when the test that replaced it fails halfway.
afterEach(() => {
  vi.restoreAllMocks();
});

describe('HistoryGate', () => {
  const url = 'http://tv.example.com/1';

  // An entry without a session matches by any shared address, even if the playback names a
  // session. An entry with one matches by session alone, so in the last row the equal address is
  // not enough.
  it.each<[HistoryGateTarget, HistoryGateTarget, number]>([
    [{ streamUrls: [url, 'http://other'] }, { sessionKey: 's', streamUrls: [` ${url} `] }, 1],
    [{ streamUrls: [url] }, { streamUrls: ['http://other'] }, 0],
    [{ sessionKey: 's', streamUrls: [url] }, { sessionKey: 's', streamUrls: [] }, 1],
    [{ sessionKey: 's', streamUrls: [url] }, { streamUrls: [url] }, 0],
  ])('an entry for %j, confirmed by %j, is written %s times', (target, confirmed, times) => {
    const gate = new HistoryGate();
    const commit = vi.fn();
    gate.defer(target, commit);
    expect(commit).not.toHaveBeenCalled();
    gate.confirm(confirmed);
    // The second call finds the entry already taken out, so the count stays at one.
    gate.confirm(confirmed);
    expect(commit).toHaveBeenCalledTimes(times);
  });

  it('writes at once what nothing could confirm', () => {
    const commit = vi.fn();
    // A blank session and blank addresses normalise to nothing, so waiting would never end.
    new HistoryGate().defer({ sessionKey: ' ', streamUrls: ['', null] }, commit);
    expect(commit).toHaveBeenCalledOnce();
  });

  it('gives up the oldest of more than 20 entries, and goes on behind one that fails', () => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    const gate = new HistoryGate();
    const written: number[] = [];
    // Makes 21 entries, 0 to 20. Entry 0 falls to the limit of 20 and entry 1 throws, which leaves
    // the 19 from 2 to 20.
    for (let entry = 0; entry <= 20; entry += 1) {
      gate.defer({ streamUrls: [url] }, () => {
        if (entry === 1) throw new Error('full');
        written.push(entry);
      });
    }
    gate.confirm({ streamUrls: [url] });
    expect(written).toEqual(Array.from({ length: 19 }, (_, index) => index + 2));
  });

  it('takes an opened external player as a confirmation', () => {
    let report!: (session: object) => void;
    standInHost({
      onExternalPlayerSessionUpdate: (listener: typeof report) => {
        report = listener;
      },
    });
    // The gate subscribes in its constructor, so the host must stand ready before this.
    const gate = new HistoryGate();
    const commit = vi.fn();
    gate.defer({ streamUrls: [url] }, commit);
    report({ status: 'launching', streamUrl: url });
    expect(commit).not.toHaveBeenCalled();
    report({ status: 'playing', streamUrl: url });
    expect(commit).toHaveBeenCalledOnce();
  });
});

describe('HistoryConfirmation', () => {
  // Only steps above zero and up to three seconds count. The jumps 0, 60, 30, 90, 91 thus add up
  // to one second, from the last step. NaN is skipped without moving the clock, so 0 and 1 around
  // it also give one second.
  it.each([
    ['two seconds of playback', [0, 1, 2], 1],
    ['the same again', [0, 1, 2, 3, 4, 5], 1],
    ['less than two seconds', [0, 1, 1.9], 0],
    ['jumps forward and back', [0, 60, 30, 90, 91], 0],
    ['times that are none', [Number.NaN, 0, Number.NaN, 1], 0],
  ])('after %s', (_name, times, confirmations) => {
    const confirm = vi.fn();
    const confirmation = new HistoryConfirmation({
      gate: { confirm },
      target: () => ({ streamUrls: ['a'] }),
    });
    for (const time of times) confirmation.record(time, true);
    expect(confirm).toHaveBeenCalledTimes(confirmations);
  });

  it('counts anew for another stream, and on over a change of source; a paused player counts nothing', () => {
    const confirm = vi.fn();
    let streamUrls = ['a'];
    let revision = 1;
    const confirmation = new HistoryConfirmation({
      gate: { confirm },
      target: () => ({ streamUrls }),
      sourceRevision: () => revision,
    });
    confirmation.record(0);
    confirmation.record(1.5);
    streamUrls = ['b'];
    // The new target resets the sum. Were it kept, 1.5 and the step of 0.5 would reach two seconds
    // here.
    confirmation.record(2);
    confirmation.record(3.5);
    confirmation.record(5, false);
    // A new revision restarts the clock but keeps the 1.5 seconds of b, so the 0.5 that follows
    // makes exactly two, which is enough.
    revision = 2;
    confirmation.record(0);
    expect(confirm).not.toHaveBeenCalled();
    confirmation.record(0.5);
    expect(confirm.mock.calls).toEqual([[{ streamUrls: ['b'] }]]);
  });
});
