import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { shiftFragment, timescaleOf } from './fragments.ts';
import { addFiller, countPackets, renumberPackets, shiftTransportStream } from './transport-stream.ts';

// All streams go round in loops of a few segments. Segment 0 begins at the epoch, and any later number is the
// stored segment with its times moved, so that live channels never end and archives can have any length.

export const SEGMENT_SECONDS = 4;
const SEGMENTS = 4;
const LOOP_SECONDS = SEGMENTS * SEGMENT_SECONDS;

/** A minute before the start: a live channel has a past from the first moment on. */
export const epoch = Date.now() - 60_000;

/** The newest segment that a live channel has finished. */
export const newestSegment = () => Math.floor((Date.now() - epoch) / 1000 / SEGMENT_SECONDS) - 1;

const files = new Map<string, Buffer>();

export function readMedia(...path: string[]): Buffer {
  const file = join(import.meta.dirname, '../media', ...path);
  const data = files.get(file) ?? readFileSync(file);
  files.set(file, data);
  return data;
}

const loopOf = (number: number) => Math.floor(number / SEGMENTS);

/** A segment of a track: a folder of `init.mp4` and its fragments. */
export function trackSegment(track: string, number: number): Buffer {
  const ticks = loopOf(number) * LOOP_SECONDS * timescaleOf(readMedia(track, 'init.mp4'));
  return shiftFragment(readMedia(track, `${number % SEGMENTS}.m4s`), ticks, number + 1);
}

/** Those in high definition look the same and have the size of real channels. */
export const SCENES = [
  ...(['indigo', 'lagoon', 'ember', 'archive', 'lagoon-hd', 'archive-hd'] as const),
  // Pictures and sound that most browsers can't play.
  ...(['ac3', 'eac3', 'mp2', 'hevc', 'hevcac3', 'mpeg2', 'interlaced', 'smooth'] as const),
];
export type Scene = (typeof SCENES)[number];

const HD_BYTES_PER_PICTURE = 40_000;
const largeSegments = new Map<string, Buffer>();

function storedSegment(scene: Scene, number: number): Buffer {
  const [folder, isLarge] = scene.split('-');
  const file = `${number % SEGMENTS}.mpegts`;
  const segment = readMedia('live', folder, file);
  if (!isLarge) return segment;
  const name = `${folder}/${file}`;
  const large = largeSegments.get(name) ?? addFiller(segment, HD_BYTES_PER_PICTURE);
  largeSegments.set(name, large);
  return large;
}

/** How many packets a scene has sent before a segment. */
function packetsBefore(scene: Scene, number: number): Map<number, number> {
  const sum = new Map<number, number>();
  for (let segment = 0; segment < SEGMENTS; segment++) {
    const rounds = loopOf(number) + (segment < number % SEGMENTS ? 1 : 0);
    for (const [id, count] of countPackets(storedSegment(scene, segment))) {
      sum.set(id, (sum.get(id) ?? 0) + count * rounds);
    }
  }
  return sum;
}

export function sceneSegment(scene: Scene, number: number): Buffer {
  const segment = shiftTransportStream(storedSegment(scene, number), loopOf(number) * LOOP_SECONDS);
  renumberPackets(segment, packetsBefore(scene, number));
  return segment;
}

/** Size of the file that the first `segments` of a scene would make, and its bytes from `start` up to and without `end`. */
export function sceneFile(scene: Scene, segments: number) {
  const sizeOf = (number: number) => storedSegment(scene, number).length;
  let size = 0;
  for (let number = 0; number < segments; number++) size += sizeOf(number);
  function* read(start: number, end: number): Iterable<Buffer> {
    for (let number = 0, at = 0; at < end; at += sizeOf(number), number++) {
      if (at + sizeOf(number) <= start) continue;
      yield sceneSegment(scene, number).subarray(Math.max(0, start - at), end - at);
    }
  }
  return { size, read };
}

const SLICES = 8;
const SECONDS_AHEAD = 8;

/** Pieces of `seconds` length each, as a transmitter sends them: a start to fill the player's buffer, then no faster than time. */
async function* inRealTime(seconds: number, piece: (number: number) => Buffer): AsyncIterable<Buffer> {
  const start = Date.now() - SECONDS_AHEAD * 1000;
  for (let number = 0; ; number++) {
    const data = piece(number);
    for (let slice = 0; slice < SLICES; slice++) {
      const due = start + (number + slice / SLICES) * seconds * 1000;
      if (due > Date.now()) await sleep(due - Date.now());
      yield data.subarray((data.length * slice) / SLICES, (data.length * (slice + 1)) / SLICES);
    }
  }
}

export function endlessScene(scene: Scene): AsyncIterable<Buffer> {
  const first = newestSegment();
  return inRealTime(SEGMENT_SECONDS, (number) => sceneSegment(scene, first + number));
}

const RADIO_BURST = 65_536;
const RADIO_PIECE_MILLISECONDS = 250;

/** As usual radio servers send: from anywhere in the stream 64 kB at once, then no faster than time. */
export async function* endlessRadio(file: string): AsyncIterable<Buffer> {
  const data = readMedia(file);
  const bytesPerMillisecond = data.length / LOOP_SECONDS / 1000;
  const joined = Date.now();
  const first = Math.floor((joined * bytesPerMillisecond) % data.length);
  for (let sent = 0; ; await sleep(RADIO_PIECE_MILLISECONDS)) {
    const due = RADIO_BURST + Math.floor((Date.now() - joined) * bytesPerMillisecond);
    while (sent < due) {
      const at = (first + sent) % data.length;
      const piece = data.subarray(at, at + due - sent);
      sent += piece.length;
      yield piece;
    }
  }
}
