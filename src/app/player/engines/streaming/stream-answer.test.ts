/*
 * Feeds made-up beginnings of streams to the detection, each with a type that a server might
 * claim. Several of the types are wrong or empty, so the bytes have to decide.
 */
import { expect, it } from 'vitest';
import { streamContentOf } from './stream-answer';

/**
 * Five packets, so that four whole distances between beginnings survive a cut. With size 188 and
 * 100 bytes lost, they begin at 88, 276, 464 and 652.
 */
const packets = (size: number, lost: number): Uint8Array => {
  const stream = Uint8Array.from({ length: 5 * size }, (_, at) => (at % size === 0 ? 0x47 : at % 251));
  return stream.subarray(lost);
};
const text = (content: string): Uint8Array => new TextEncoder().encode(content);
/**
 * Used for both MP3 and AAC, where only the claimed type makes the difference.
 */
const sound = Uint8Array.of(0xff, 0xfb, 0x90, 0, 0, 0);
/**
 * Two matching bytes at the right distance, where four are needed.
 */
const soundLikeChannel = Uint8Array.from({ length: 1024 }, (_, at) =>
  at === 9 || at === 9 + 188 ? 0x47 : 0,
);

it.each([
  ['mpegts', 'a channel that says it is a text', packets(188, 0), 'text/html'],
  ['mpegts', 'a channel joined within a packet', packets(188, 100), ''],
  ['mpegts', 'packets with checks', packets(204, 3), ''],
  ['hls', 'a list behind a mark', text('\ufeff\n#EXTM3U\n'), 'text/plain'],
  ['dash', 'a manifest', text('<?xml version="1.0"?>\n<MPD xmlns="urn:mpeg:dash">'), ''],
  ['text', 'a web page that says it is a video', text('<!doctype html><title>Größe'), 'video/mp2t'],
  ['nothing', 'nothing', text(''), 'video/mp2t'],
  ['mp3', 'a station', sound, 'audio/mpeg'],
  ['mp3', 'a station with two bytes like those of a channel', soundLikeChannel, 'audio/mpeg'],
  ['aac', 'another one', sound, 'audio/aacp'],
  ['other', 'a film', text('\0\0\0\x18ftypmp42'), 'video/mp4'],
])('finds %s in %s', (content, _, start, mimeType) => {
  expect(streamContentOf(start, mimeType)).toBe(content);
});
