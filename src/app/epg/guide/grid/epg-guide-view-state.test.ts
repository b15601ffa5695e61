/*
 * Checks with a fake clock that the shown day follows midnight as long as it is the current day,
 * and stays put otherwise.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { EpgGuideViewState } from './epg-guide-view-state';

afterEach(() => void vi.useRealTimers());

it('goes on to the next day at midnight, unless another day is shown', () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 1, 23, 58) });
  TestBed.configureTestingModule({ providers: [EpgGuideViewState] });
  const view = TestBed.inject(EpgGuideViewState);
  expect(view.day()).toBe('2027-01-01');
  // Five minutes from 23:58 lead to 00:03, so the one-minute clock has ticked past midnight.
  vi.advanceTimersByTime(5 * 60_000);
  expect(view.day()).toBe('2027-01-02');
  expect(view.nowLeftPx()).not.toBeNull();

  view.day.set('2027-01-04');
  vi.advanceTimersByTime(24 * 3_600_000);
  expect(view.day()).toBe('2027-01-04');
});
