/*
 * Leads one PlayerFeedback through a series of recording states under fake timers. What flashes
 * depends on the state before, so the order of the calls matters across all three expectations.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PlayerFeedback } from './player-feedback';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('flashes when a recording starts and ends, or what went wrong with it', () => {
  const feedback = TestBed.runInInjectionContext(() => new PlayerFeedback());
  const after = (active: boolean, failure: string | null = null): string | undefined => {
    feedback.followRecording({ active, failure }, { active: 'Recording', saved: 'Saved' });
    const label = feedback.current()?.label;
    // As long as the longest flash here, so no label is left over for the next step.
    vi.advanceTimersByTime(4000);
    return label;
  };
  expect([after(false), after(true), after(true), after(false)]).toEqual([
    undefined,
    'Recording',
    undefined,
    'Saved',
  ]);
  // The same failure flashes once, and its clearing does not pass for a saved recording.
  expect([after(true), after(false, 'Disk full'), after(false, 'Disk full'), after(false)]).toEqual([
    'Recording',
    'Disk full',
    undefined,
    undefined,
  ]);
  // One that did not even start.
  expect([after(false, 'No such folder'), after(true)]).toEqual(['No such folder', 'Recording']);
});
