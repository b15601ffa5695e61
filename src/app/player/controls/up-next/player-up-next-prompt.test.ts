/*
 * Checks first how long before the end the offer begins, by length or by a credits chapter, and
 * then what makes the prompt withhold, fold or renew the offer.
 */
import { signal } from '@angular/core';
import { describe, expect, it } from 'vitest';
import type { PlayerUpNextItem } from '../../controller/hosted-player';
import { createControlledPlayer } from '../../../../testing/controlled-player';
import { PlayerUpNextPrompt } from './player-up-next-prompt';
import { upNextThreshold } from './up-next-threshold';

describe('when the next episode is offered', () => {
  // 4 percent of the length, held between 40 and 180: 24 becomes 40, 108 stays, 288 becomes 180.
  it.each([
    [600, 40],
    [2700, 108],
    [7200, 180],
  ])('of %i s the last %i s', (duration, threshold) =>
    expect(upNextThreshold(null, duration)).toBe(threshold),
  );

  it.each([
    ['End Credits', 2520, 180],
    ['Credits', 1900, 300],
    ['Credits', 1700, 108],
    ['Abspann', 2520, 180],
    ['GÉNÉRIQUE', 2520, 180],
    [' ED2 ', 2520, 180],
    ['Ed', 2520, 108],
    ['Creditors', 2520, 108],
    ['Endings', 2520, 108],
    [null, 2520, 108],
  ])('with a chapter "%s" from second %i: the last %i s', (title, startSeconds, threshold) => {
    // The credits at 0 are ignored, for a start counts from 1800 of 2700 on, the last third. A
    // start at 1900 leaves 800, cut to 300; 1700 is too early, so the length decides.
    const chapters = [
      { startSeconds: 0, endSeconds: startSeconds, title: 'Credits' },
      { startSeconds, endSeconds: 2700, title },
    ];
    expect(upNextThreshold(chapters, 2700)).toBe(threshold);
  });
});

describe('PlayerUpNextPrompt', () => {
  const item = (label: string): PlayerUpNextItem => ({ label, title: '' });
  function createPrompt() {
    // 600 - 560 = 40 s remain, exactly the threshold, so one second earlier is already outside.
    const { player, state } = createControlledPlayer(
      { status: 'playing', durationSeconds: 600, positionSeconds: 560 },
      { seriesNavigation: true },
    );
    const next = signal<PlayerUpNextItem | null>(item('S01E02'));
    return { state, next, prompt: new PlayerUpNextPrompt(player, next, () => null) };
  }

  it.each([
    [{ positionSeconds: 559 }],
    [{ isLive: true }],
    [{ status: 'ended' as const, positionSeconds: 600 }],
    [{ durationSeconds: null }],
  ])('offers nothing with %j', (change) => {
    const { state, prompt } = createPrompt();
    expect(prompt.item()?.label).toBe('S01E02');
    state.update((before) => ({ ...before, ...change }));
    expect(prompt.item()).toBeNull();
  });

  it('remembers what was folded and dismissed, for that episode', () => {
    const { next, prompt } = createPrompt();
    prompt.collapse();
    // The same label in a new object: the prompt knows an episode by its label.
    next.set(item('S01E02'));
    expect(prompt.collapsed()).toBe(true);
    prompt.dismiss();
    expect(prompt.item()).toBeNull();
    next.set(item('S01E03'));
    expect(prompt.item()?.label).toBe('S01E03');
    expect(prompt.collapsed()).toBe(false);
  });
});
