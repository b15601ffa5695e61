import { expect, it } from 'vitest';
import type { MpvProperties } from './mpv-messages.ts';
import { httpStatusIn, sessionState, toMpvVolume } from './session-state.ts';
import type { SessionFacts } from './session-state.ts';

const facts: SessionFacts = { isLive: false, hasStarted: true, droppedFrames: 0 };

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

it.each([0, 0.25, 1])('gives back the volume %d', (volume) => {
  expect(sessionState({ volume: String(toMpvVolume(volume)) }, facts).volume).toBe(volume);
});

it('finds the status of a refusal', () => {
  expect(httpStatusIn(['Opening failed', 'https: HTTP error 403 Forbidden'])).toBe(403);
  expect(httpStatusIn(['Failed to open'])).toBeUndefined();
});
