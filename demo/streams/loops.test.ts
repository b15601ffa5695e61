/*
 * Checks that stored segments, repeated in a loop, join up as one continuous stream. Transport
 * streams are judged by their packet numbers and by times moved there and back, fragmented MP4
 * tracks by the distance between start times.
 */
import { describe, expect, it } from 'vitest';
import { findBox } from './fragments.ts';
import { sceneSegment, trackSegment } from './loops.ts';
import { shiftTransportStream } from './transport-stream.ts';

/** The numbers of the packets with payload, by elementary stream. */
function numbersOf(stream: Buffer): Map<number, number[]> {
  const numbers = new Map<number, number[]>();
  for (let at = 0; at < stream.length; at += 188) {
    const id = stream.readUInt16BE(at + 1) & 0x1fff;
    if (stream[at + 3] & 0x10) numbers.set(id, [...(numbers.get(id) ?? []), stream[at + 3] & 15]);
  }
  return numbers;
}

describe('a looped channel', () => {
  it('numbers its packets without a gap where the loop begins again', () => {
    // Segment 4 is stored segment 0 again, so the seam lies between 3 and 4.
    const stream = Buffer.concat([2, 3, 4, 5].map((number) => sceneSegment('indigo', number)));
    for (const numbers of numbersOf(stream).values()) {
      expect(numbers.every((number, index) => index === 0 || number === (numbers[index - 1] + 1) % 16)).toBe(
        true,
      );
    }
  });

  it('keeps its times exactly, also where they wrap after 26 hours', () => {
    const segment = sceneSegment('indigo', 0);
    // MPEG-TS times have 33 bits at 90 kHz and wrap after about 95,443.7 seconds, so this shift
    // takes any time from about 0.7 seconds on across the wrap.
    const later = shiftTransportStream(segment, 95_443);
    expect(later.equals(segment)).toBe(false);
    expect(shiftTransportStream(later, -95_443).equals(segment)).toBe(true);
  });

  it.each(['tracks/360p', 'tracks/german', 'protected/english'])('goes on in time: %s', (track) => {
    const start = (number: number) =>
      Number(findBox(trackSegment(track, number), 'moof', 'traf', 'tfdt')?.readBigUInt64BE(12));
    // Ticks per second. AAC frames of 1024 samples don't fill 4 seconds evenly (187.5 of them),
    // hence the tolerance.
    const second = track.endsWith('p') ? 12_800 : 48_000;
    for (let number = 1; number < 12; number++) {
      expect(Math.abs((start(number) - start(number - 1)) / second - 4)).toBeLessThan(0.03);
    }
  });
});
