import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LiveReturn } from './live-return';

let media: HTMLMediaElement;
let engine: AbortController;
let happened: string[];
let live: LiveReturn;

const become = (state: Partial<HTMLMediaElement>): void => {
  for (const [name, value] of Object.entries(state))
    Object.defineProperty(media, name, { value, configurable: true });
};

beforeEach(() => {
  vi.useFakeTimers();
  media = document.createElement('video');
  vi.spyOn(media, 'play').mockResolvedValue();
  engine = new AbortController();
  happened = [];
  const player = { load: () => happened.push('load'), unload: () => happened.push('unload') };
  live = new LiveReturn(player, media, engine.signal, () => happened.push('failure'));
});
afterEach(() => {
  engine.abort();
  vi.useRealTimers();
});

it.each([
  ['at once', 2, ['failure']],
  ['after a while', 20, ['unload', 'load']],
])('a channel that breaks off %s shows what has come, then %#', (_, currentTime, expected) => {
  live.lose();
  become({ currentTime, readyState: HTMLMediaElement.HAVE_ENOUGH_DATA });
  vi.advanceTimersByTime(5000);
  expect(happened).toEqual([]);
  become({ readyState: HTMLMediaElement.HAVE_CURRENT_DATA });
  media.dispatchEvent(new Event('waiting'));
  media.dispatchEvent(new Event('waiting'));
  expect(happened).toEqual(expected);
});

it('a channel that breaks off before anything has come fails', () => {
  live.lose();
  vi.advanceTimersByTime(5000);
  expect(happened).toEqual(['failure']);
});

it.each([
  [50_000, []],
  [70_000, ['unload', 'load']],
])('after a pause of %i ms a channel goes on with %j', (pause, expected) => {
  media.dispatchEvent(new Event('pause'));
  vi.advanceTimersByTime(pause);
  media.dispatchEvent(new Event('play'));
  vi.advanceTimersByTime(100_000);
  expect(happened).toEqual(expected);
});
