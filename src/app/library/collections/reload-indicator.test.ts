import { DestroyRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { createReloadIndicator } from './reload-indicator';

afterEach(() => vi.useRealTimers());

it('shows only a reload that takes long enough to be noticed', () => {
  vi.useFakeTimers();
  const indicator = createReloadIndicator(TestBed.inject(DestroyRef));
  indicator.begin();
  vi.advanceTimersByTime(100);
  indicator.settle();
  vi.advanceTimersByTime(500);
  expect(indicator.visible()).toBe(false);

  indicator.begin();
  vi.advanceTimersByTime(100);
  indicator.begin();
  vi.advanceTimersByTime(80);
  expect(indicator.visible()).toBe(true);
  indicator.settle();
  expect([indicator.active(), indicator.visible()]).toEqual([false, false]);
});
