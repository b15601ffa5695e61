/*
 * Builds a small transport stream in memory and serves it through a replaced `fetch`, which notes
 * the range of each request. `open` takes the same steps as a player: first an answer from the
 * beginning, then a `FilmByTime` made from it. The parts read are turned back into seconds of the
 * film and compared with the times it promised.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FilmByTime } from './film-by-time';
import { sliceAtKeyFrames } from './key-frames';
import { StreamAnswer } from './stream-answer';
import type { StreamRequest } from './stream-request';

const SECONDS = 1800;
/** Its times begin anew on the way. */
const FIRST_TIME = 2 ** 33 / 90_000 - 600;

/** One picture a second, each tenth a key frame, and the second half in a far better quality. */
function makeFilm(): Uint8Array<ArrayBuffer> {
  const packets = Array.from({ length: SECONDS }, (_, second) => {
    // Two packets a second, then twenty: the first half of the time fills only an eleventh of the
    // bytes, so a guess in proportion to time misses and has to be corrected.
    const picture = new Uint8Array((second < SECONDS / 2 ? 2 : 20) * 188);
    for (let at = 0; at < picture.length; at += 188) picture.set([0x47, 1, 0, 0x10], at);
    // The 33 bits of the clock overflow at second 600, where the ticks are 0 again.
    const ticks = BigInt(Math.round((FIRST_TIME + second) * 90_000)) % 2n ** 33n;
    const bits = (from: bigint, mask: bigint): number => Number((ticks >> from) & mask);
    // The time is spread over five bytes, 3, 8, 7, 8 and 7 bits at a time; the lowest bit of the
    // first, third and fifth is set.
    const stamp = [
      (bits(30n, 7n) << 1) | 0x21,
      bits(22n, 255n),
      (bits(15n, 127n) << 1) | 1,
      bits(7n, 255n),
      (bits(0n, 127n) << 1) | 1,
    ];
    const isKey = second % 10 === 0;
    picture.set([0x47, 0x41, 0, 0x30, 1, isKey ? 0x40 : 0, 0, 0, 1, 0xe0, 0, 0, 0x80, 0x80, 5, ...stamp]);
    return picture;
  });
  return new Uint8Array(packets.flatMap((packet) => [...packet]));
}

const film = makeFilm();
const ranges: (string | null)[] = [];
let givesRanges = true;
beforeEach(() => {
  ranges.length = 0;
  givesRanges = true;
  vi.spyOn(window, 'fetch').mockImplementation(async (_, init) => {
    const range = new Headers(init?.headers).get('range');
    ranges.push(range);
    // `parseInt` stops at the dash behind the first byte.
    const from = givesRanges && range ? parseInt(range.slice('bytes='.length)) : 0;
    const headers = { 'content-length': String(film.length - from) };
    return new Response(film.slice(from), { status: givesRanges && range ? 206 : 200, headers });
  });
});
afterEach(() => vi.restoreAllMocks());

async function open(startTime: number): Promise<{ film: FilmByTime | null; begun: StreamAnswer }> {
  const { signal } = new AbortController();
  const begun = await StreamAnswer.open('http://tv.test/film.ts', signal);
  const request = { url: 'http://tv.test/film.ts', isLive: false, startTime, signal } as StreamRequest;
  return { film: await FilmByTime.open(request, begun), begun };
}

/** The seconds of its pictures, which begin with a key frame. */
function secondsIn(part: ArrayBuffer): [number, number] {
  // Without a key frame in front the first second is not a number, and the comparisons fail. A
  // time below the first one has begun anew: raw second 1 becomes 601.
  const slices = sliceAtKeyFrames(new Uint8Array(part));
  const second = (time = NaN): number =>
    Math.round(time - FIRST_TIME + (time < FIRST_TIME ? 2 ** 33 / 90_000 : 0));
  return [second(slices[0].keyTime), second(slices.at(-1)?.lastTime)];
}

it.each([0, 45, 599, 895, 1300, 1780])(
  'begins a little before second %i, and reads on from there',
  async (start) => {
    const { film: opened } = await open(start);
    if (!opened) throw new Error('Not opened');
    expect(opened.times.at(-1)).toBeCloseTo(SECONDS - 1);
    const first = opened.times.findLastIndex((time) => time <= start);
    const asked = ranges.length;
    const [from, to] = secondsIn(await opened.read(first));
    expect(from).toBeLessThanOrEqual(start);
    expect(from).toBeGreaterThan(start - 30);
    expect(to).toBeGreaterThan(start);
    if (to < SECONDS - 1) expect(secondsIn(await opened.read(first + 1))[0]).toBe(to + 1);
    // `open` left its connection at the part with the start in it, so this part and the next come
    // without another request.
    expect(ranges).toHaveLength(asked);
  },
);

it('goes to any other place', async () => {
  const { film: opened } = await open(1000);
  // None of these follows the part read before, so each needs a new connection and begins with the
  // first key frame from its time on, less than ten seconds later.
  for (const part of [3, 100, 50, 0]) {
    const time = opened?.times[part] ?? NaN;
    const [from] = secondsIn((await opened?.read(part)) ?? new ArrayBuffer());
    expect(from - time).toBeGreaterThanOrEqual(-0.01);
    expect(from - time).toBeLessThan(10);
  }
});

it('leaves the stream as it is where the server gives no ranges', async () => {
  givesRanges = false;
  const { film: opened, begun } = await open(1000);
  expect(opened).toBeNull();
  // The bytes that `open` looked at ahead are still there to be read.
  const piece = await begun.read();
  expect(piece?.subarray(0, 1000)).toEqual(film.subarray(0, 1000));
});
