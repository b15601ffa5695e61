/*
 * Checks how the kind of a stream is told, from its address alone and from a failure, where the
 * library that reported it can outrank container and MIME type.
 */
import { expect, it } from 'vitest';
import type { PlaybackIssueSource } from './playback-diagnostic';
import { playbackSourceKindOf, playbackSourceKindOfDiagnostic } from './playback-source-kind';

// The ending in the query does not count, and an address without one is taken for MPEG-TS.
it.each([
  ['http://tv.example/live/1.m3u8?token=a.mpd', 'hls'],
  ['http://tv.example/film.MPD', 'dash'],
  ['http://tv.example/live/user/pass/42', 'mpegts'],
  ['http://tv.example/live/42.ts', 'mpegts'],
  ['http://tv.example/film.mkv', 'native'],
])('plays %s as %s', (url, kind) => {
  expect(playbackSourceKindOf(url)).toBe(kind);
});

// An HLS MIME type on an mpd container gives `unknown`, as neither sign outranks the other.
it.each<[PlaybackIssueSource, string, string | undefined, string]>([
  ['shaka', '', undefined, 'dash'],
  ['native', 'm3u8', undefined, 'native'],
  ['vhs', 'm3u8', undefined, 'hls'],
  ['vhs', '', 'Application/X-mpegURL; charset=utf-8', 'hls'],
  ['source', 'mpd', 'application/dash+xml', 'dash'],
  ['source', 'mpd', 'application/x-mpegurl', 'unknown'],
  ['vhs', 'mp4', 'video/mp4', 'unknown'],
])('takes a failure of %s with %s and %s for one of %s', (source, container, mimeType, kind) => {
  expect(playbackSourceKindOfDiagnostic({ source, container, mimeType })).toBe(kind);
});
