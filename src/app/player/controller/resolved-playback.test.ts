/*
 * Tests the questions asked about a playback: whether it is live, has the same source as another
 * or may go to another program, and how its headers are found. The cases spread a few fields over
 * one plain playback, so those fields alone decide the result.
 */
import { expect, it } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import {
  findHeaderValue,
  isLivePlayback,
  isPlaybackExternallyTransferable,
  isSamePlaybackSource,
} from './resolved-playback';

const contentInfo = { playlistId: 'p', contentXtreamId: 7, contentType: 'vod' } as const;
const playback: ResolvedPlayback = { streamUrl: 'http://tv.example/7', title: 'Seven' };

// An explicit flag wins over the content information, which counts only where the flag is missing.
it.each([
  [{}, true],
  [{ contentInfo }, false],
  [{ isLive: false }, false],
  [{ isLive: true, contentInfo }, true],
])('knows of %j whether it is live', (fields, isLive) => {
  expect(isLivePlayback({ ...playback, ...fields })).toBe(isLive);
});

// Headers are compared by name and value, so a new object with equal entries passes, but here the
// case of a name matters. Content information is compared by identity, so even an equal copy makes
// a different source.
it.each<[Partial<ResolvedPlayback>, boolean]>([
  [{ title: 'Se7en', thumbnail: 'cover.png', startTime: 60, declaredAudioCodec: 'aac' }, true],
  [{ headers: { 'User-Agent': 'TV' } }, true],
  [{ headers: { 'user-agent': 'TV' } }, false],
  [{ headers: undefined }, false],
  [{ isLive: false }, false],
  [{ contentInfo: { ...contentInfo } }, false],
  [{ referer: '' }, false],
  [{ liveAutoTsUrl: 'http://tv.example/7.ts' }, false],
])('tells whether a playback with %j is from the same source', (fields, isSame) => {
  const first = { ...playback, contentInfo, headers: { 'User-Agent': 'TV' } };
  const second = { ...first, ...fields };
  // Asked both ways, since a header may be missing on either side.
  expect([isSamePlaybackSource(first, second), isSamePlaybackSource(second, first)]).toEqual([
    isSame,
    isSame,
  ]);
});

it('takes no playback for the same as none only', () => {
  expect(isSamePlaybackSource(null, undefined)).toBe(true);
  expect(isSamePlaybackSource(null, playback)).toBe(false);
});

it('keeps protected streams from other programs, playable or not', () => {
  // Having a drm record is enough; its supported flag isn't looked at.
  const drm = { licenseType: 'com.widevine.alpha', supported: false };
  expect(isPlaybackExternallyTransferable({ ...playback, drm })).toBe(false);
  expect(isPlaybackExternallyTransferable(playback)).toBe(true);
});

it('finds headers whatever their case', () => {
  expect(findHeaderValue({ 'user-AGENT': '' }, 'User-Agent')).toBe('');
  expect(findHeaderValue(undefined, 'User-Agent')).toBeUndefined();
});
