/*
 * Tests whether StreamRecovery starts a stream again, holds the start back or reports the failure.
 * Failures go in through take(), and the mocks repeat and fail show the outcome. The clock is
 * faked, and the two signals stand for obstacles that delay a start.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { buildDiagnosticMetadata, createPlaybackDiagnostic } from '../diagnostics/playback-diagnostic';
import { AccountStreams } from '../external/account-streams.service';
import { StreamRecovery, type StreamStart } from './stream-recovery';

const streamUrl = 'http://tv.example/1.ts';
const refused = createPlaybackDiagnostic({
  code: 'network-error',
  source: 'mpegts',
  metadata: buildDiagnosticMetadata({ url: streamUrl }),
  httpStatus: 403,
});
const down = { ...refused, httpStatus: 503 };
const isPaused = signal(false);
const isAddressWanted = signal(false);
const isWorthAnotherTry = vi.fn();
const repeat = vi.fn();
const fail = vi.fn();
/**
 * A new object for each failure, because take() ignores the start that failed last. It is
 * renewable, as isAddressWanted holds back no other kind.
 */
const startAnew = (): StreamStart => {
  const signal = new AbortController().signal;
  return { streamUrl, isRenewable: true, signal, isPaused, repeat, fail };
};
let recovery: StreamRecovery;

/** The channel plays for some seconds and breaks off. */
function breakOff(): void {
  // Forty steps of 250 ms make ten seconds of play.
  const start = startAnew();
  for (let step = 0; step < 40; step++) {
    recovery.note(true);
    vi.advanceTimersByTime(250);
  }
  recovery.take(start, down);
}
/**
 * The timer only marks a start as due; the effect that calls repeat runs in the tick.
 */
function wait(milliseconds: number): void {
  vi.advanceTimersByTime(milliseconds);
  TestBed.tick();
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  isPaused.set(false);
  isAddressWanted.set(false);
  // Needs no add or remove, since no test calls open().
  const useValue = {
    ...{ isAddressWanted, isWorthAnotherTry, hasAccount: () => true },
    ...{ noteStart: () => undefined, tryOut: async () => ({ status: 200, content: 'other' }) },
  };
  TestBed.configureTestingModule({ providers: [{ provide: AccountStreams, useValue }] });
  recovery = TestBed.runInInjectionContext(() => new StreamRecovery(signal('one')));
});
afterEach(() => void vi.useRealTimers());

it.each([
  ['the user lets it play', isPaused],
  ['no other address of the portal is looked for', isAddressWanted],
])('begins a channel that has broken off again as soon as %s', (_, obstacle) => {
  breakOff();
  obstacle.set(true);
  wait(10_000);
  expect(repeat).not.toHaveBeenCalled();
  obstacle.set(false);
  // The start is already due, so no time has to pass: the tick runs the effect again.
  wait(0);
  expect(repeat).toHaveBeenCalledOnce();
});

it('does not wait any longer when the network is back', () => {
  breakOff();
  // Enough for the first restart, one of the two calls counted below.
  wait(1000);
  recovery.take(startAnew(), down);
  dispatchEvent(new Event('online'));
  wait(1);
  expect(repeat).toHaveBeenCalledTimes(2);
});

it('says at once why a stream never begins, and speaks of the account only where it is refused', () => {
  recovery.take(startAnew(), down);
  recovery.take(startAnew(), refused);
  expect(fail.mock.calls).toEqual([[down], [{ ...refused, sentInstead: 'refusal' }]]);
});

it('gives up a film that its server gives and the browser cannot read, also while a stream still counts', async () => {
  isWorthAnotherTry.mockReturnValue(true);
  const unreadable = {
    ...refused,
    source: 'native',
    code: 'unsupported-container',
    httpStatus: undefined,
  } as const;
  recovery.take(startAnew(), unreadable);
  // Moves no time but lets the awaited tryOut settle. The first answer of 200 is only remembered;
  // the second in a row ends the tries.
  await vi.advanceTimersByTimeAsync(0);
  expect(fail).not.toHaveBeenCalled();
  recovery.take(startAnew(), unreadable);
  await vi.advanceTimersByTimeAsync(0);
  expect(fail).toHaveBeenCalledWith(unreadable);
});
