/*
 * Builds small transport streams by hand and checks the codec names read from them, as well as the
 * null for data that is no such stream.
 */
import { expect, it } from 'vitest';
import { readTransportStreamCodecs } from './transport-stream-codecs';

/** A packet with a whole table, or with something else when its id is another one. */
function packet(id: number, table: readonly number[]): number[] {
  // The length counts the table and the four zero bytes after it. With twelve bytes around it a
  // table may have 176 at most; a longer one makes the filler's length negative, which throws.
  const section = [0, 0xb0, table.length + 4, ...table, 0, 0, 0, 0];
  const bytes = [0x47, 0x40 | (id >> 8), id & 0xff, 0x10, 0, ...section];
  return [...bytes, ...Array<number>(188 - bytes.length).fill(0xff)];
}

const PROGRAMS = packet(0, [0, 1, 0xc1, 0, 0, 0, 0, 0xe0, 0x10, 0, 1, 0xf0, 0]);
/**
 * Three stray bytes come first, so the reader has to find where the packets begin.
 */
const streamOf = (...streams: number[][]): Uint8Array =>
  new Uint8Array([
    ...[1, 2, 3],
    ...PROGRAMS,
    ...packet(0x100, []),
    ...packet(0x1000, [0, 1, 0xc1, 0, 0, 0xe1, 0, 0xf0, 2, 9, 0, ...streams.flat()]),
  ]);

it.each([
  [
    'MPEG-2 with MP2',
    [
      [0x02, 0xe1, 0, 0xf0, 0],
      [0x04, 0xe1, 1, 0xf0, 2, 0x0a, 0],
    ],
    ['mpeg2video'],
    ['mp2'],
  ],
  [
    'HEVC with private AC-3',
    [
      [0x24, 0xe1, 0, 0xf0, 0],
      [0x06, 0xe1, 1, 0xf0, 4, 0x0a, 0, 0x6a, 0],
    ],
    ['hevc'],
    ['ac-3'],
  ],
  [
    'radio with teletext',
    [
      [0x06, 0xe1, 2, 0xf0, 2, 0x56, 0],
      [0x0f, 0xe1, 1, 0xf0, 0],
    ],
    [],
    ['aac'],
  ],
])('reads what a stream carries: %s', (_, streams, videoCodecs, audioCodecs) => {
  expect(readTransportStreamCodecs(streamOf(...streams))).toEqual({ videoCodecs, audioCodecs });
});

it('takes nothing else for such a stream', () => {
  // The letter G is 0x47, the byte that starts each packet, so the last sample shows that this
  // byte alone proves nothing.
  for (const data of [new Uint8Array(), new Uint8Array(1000), new TextEncoder().encode('G'.repeat(1000))]) {
    expect(readTransportStreamCodecs(data)).toBeNull();
  }
});
