/*
 * Checks how mpv's text properties and the host's own facts become the state that the page sees,
 * and how a failure or an early end is judged. The functions under test are called with plain
 * objects, so no mpv runs here. Tests share one set of facts and spread their changes over a copy.
 */
import { expect, it } from 'vitest';
import type { MpvProperties } from './mpv-messages.ts';
import { failureOf, placeOfLoss, sessionState, toMpvVolume } from './session-state.ts';
import type { SessionFacts } from './session-state.ts';

/**
 * With `hasStarted` false, `sessionState` would ignore the tracks, times and length given below.
 */
const facts: SessionFacts = { isLive: false, hasStarted: true, droppedFrames: 0 };

// The order of checks matters: a failure wins over all else, and a reconnection over
// `eof-reached`, so a lost stream isn't shown as ended.
it.each<[string, MpvProperties, Partial<SessionFacts>]>([
  ['playing', { pause: 'no' }, {}],
  ['paused', { pause: 'yes' }, {}],
  // mpv stays at the last picture.
  ['ended', { pause: 'yes', 'eof-reached': 'yes' }, {}],
  ['loading', { pause: 'no', 'paused-for-cache': 'yes' }, {}],
  // Still those of the stream before.
  ['loading', { pause: 'no', 'time-pos': '7' }, { hasStarted: false }],
  ['loading', { 'eof-reached': 'yes' }, { reconnect: { attempt: 1, maxAttempts: 6 } }],
  ['error', { pause: 'no' }, { failure: { error: 'loading failed' } }],
])('is %s with %j and %j', (status, properties, changes) => {
  expect(sessionState(properties, { ...facts, ...changes }).status).toBe(status);
});

it('tells tracks apart, and the length of films only', () => {
  // Ids repeat between types: 1 is a video, an audio and a subtitle track, so the selected one
  // must be sought within its type.
  const tracks = [
    { id: 1, type: 'video', selected: true },
    { id: 1, type: 'audio', lang: 'de', default: true, selected: false },
    { id: 2, type: 'audio', title: 'Director', selected: true },
    { id: 1, type: 'sub', lang: 'en', selected: false },
  ];
  const properties = { duration: '90.5', 'time-pos': '-0.02', 'track-list': JSON.stringify(tracks) };
  const film = sessionState(properties, facts);
  expect(film).toMatchObject({ durationSeconds: 90.5, positionSeconds: 0 });
  expect(film.audioTracks.map(({ id, language, title }) => [id, language ?? title])).toEqual([
    [1, 'de'],
    [2, 'Director'],
  ]);
  expect([film.selectedAudioTrackId, film.selectedSubtitleTrackId]).toEqual([2, null]);
  expect(sessionState(properties, { ...facts, isLive: true }).durationSeconds).toBeNull();
});

// 0.25 becomes about 63 for mpv; cubing gives 0.25 again, and rounding to three decimals makes the
// exact comparison hold.
it.each([0, 0.25, 1])('gives back the volume %d', (volume) => {
  expect(sessionState({ volume: String(toMpvVolume(volume)) }, facts).volume).toBe(volume);
});

it('knows refusals and other servers faults from its own', () => {
  const notes = ['Opening failed', 'https: HTTP error 403 Forbidden'];
  expect(failureOf('loading failed', notes)).toMatchObject({ lost: 'connection', httpStatus: 403 });
  expect(failureOf('unrecognized file format', notes)).toMatchObject({ lost: 'connection', httpStatus: 403 });
  expect(failureOf('unrecognized file format', [])).toMatchObject({ lost: 'stream' });
  // `lost` is present but undefined here, which `toEqual` overlooks.
  expect(failureOf('audio output initialization failed', [])).toEqual({
    error: 'audio output initialization failed',
  });
});

// Without a length, 0 - 1200 is below ten seconds and counts as the end. 5000 lies one second from
// the earlier loss at 5001, so it does too, though 400 seconds seem to remain.
it.each<[string, MpvProperties, number | undefined, number | undefined]>([
  ['has ended', { 'time-pos': '5399', duration: '5400' }, undefined, undefined],
  ['has broken off', { 'time-pos': '1200', duration: '5400' }, undefined, 1200],
  ['has broken off again', { 'time-pos': '2000', duration: '5400' }, 1200, 2000],
  ['is shorter than it says', { 'time-pos': '5000', duration: '5400' }, 5001, undefined],
  ['has no length', { 'time-pos': '1200' }, undefined, undefined],
])('a film %s', (_, properties, before, place) => {
  expect(placeOfLoss(properties, before)).toBe(place);
});
