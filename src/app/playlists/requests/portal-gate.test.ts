/*
 * Checks how many requests a gate lets begin within a second, whom it prefers, and what it takes
 * for the same box. The clock is faked, so a test moves time itself. Names land in `begun` when
 * their gate opens, and its order shows who went first.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PortalGates } from './portal-gate';

const BOX = { url: 'http://tv.example/portal.php', macAddress: '00:1a:79:00:00:01' };

let begun: string[];
let gates: PortalGates;
beforeEach(() => {
  vi.useFakeTimers();
  begun = [];
  gates = new PortalGates();
});
afterEach(() => void vi.useRealTimers());

const ask = (name: string, isBackground = false, box = BOX): void =>
  void gates
    .of(box)
    .enter(isBackground)
    .then(() => begun.push(name));

it('lets four requests to a portal begin within any second', async () => {
  const starts: number[] = [];
  for (let number = 0; number < 20; number++) {
    void gates
      .of(BOX)
      .enter()
      .then(() => starts.push(performance.now()));
    // Time moves by 300 ms in the rounds 0, 5, 10 and 15 only, so the requests come in bunches.
    await vi.advanceTimersByTimeAsync(number % 5 === 0 ? 300 : 0);
  }
  await vi.advanceTimersByTimeAsync(6000);
  expect(starts).toHaveLength(20);
  // Compares each start with the fourth before it: less than a second between them would mean five
  // within one.
  expect(starts.filter((start, index) => index >= 4 && start - starts[index - 4] < 1000)).toEqual([]);
});

it('lets the user pass by what runs in the background', async () => {
  for (const name of ['a', 'b', 'c', 'd', 'e']) ask(name, true);
  ask('click');
  await vi.advanceTimersByTimeAsync(0);
  // Three in the background use up their share, and the fourth place is left for the click.
  expect(begun).toEqual(['a', 'b', 'c', 'click']);
  ask('next click');
  await vi.advanceTimersByTimeAsync(1100);
  // After 1100 ms the old starts no longer count. The user's request goes first, and two
  // background ones still fit behind it.
  expect(begun.slice(4)).toEqual(['next click', 'd', 'e']);
});

it('counts each box at each portal by itself, under all its paths', async () => {
  // Another path and another case of the letters, yet the same box: its four places are taken by a
  // to d, so 'same' is missing below.
  const other = { ...BOX, url: 'http://tv.example/server/load.php', macAddress: '00:1A:79:00:00:01' };
  for (const name of ['a', 'b', 'c', 'd']) ask(name);
  ask('same', false, other);
  ask('other box', false, { ...BOX, macAddress: '00:1A:79:00:00:02' });
  ask('other portal', false, { ...BOX, url: 'http://film.example/c/' });
  await vi.advanceTimersByTimeAsync(0);
  expect(begun).toEqual(['a', 'b', 'c', 'd', 'other box', 'other portal']);
});
