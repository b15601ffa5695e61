/*
 * Pins down how typed form text becomes the changes of a source, and which changes a portal has to
 * accept first. Three sources, one of each type, serve as the starting records. Each row pairs one
 * of them with an edit and the expected result.
 */
import { expect, it } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { changedFields, isConnectionChange, type SourceChanges } from './source-edit';

const LIST: PlaylistMeta = { _id: 'a', title: 'News', url: 'http://a.example/list.m3u', userAgent: 'Box' };
const XTREAM: PlaylistMeta = { _id: 'b', title: 'TV', serverUrl: 'http://b.example', username: 'me' };
const STALKER: PlaylistMeta = {
  _id: 'c',
  title: 'Box',
  portalUrl: 'http://c.example/c/',
  macAddress: '00:1A:79:00:00:01',
};

// Text is compared in its stored form: "00-1a-79-00-00-01" equals the stored address, so nothing
// changed.
it.each<[PlaylistMeta, Record<string, string>, SourceChanges]>([
  [LIST, { title: ' News ', url: LIST.url!, userAgent: 'Box', referrer: '' }, {}],
  [LIST, { title: '', userAgent: ' ' }, { title: undefined, userAgent: undefined }],
  [XTREAM, { serverUrl: 'http://b.example/player_api.php', username: 'you' }, { username: 'you' }],
  [
    XTREAM,
    { title: '', serverUrl: 'http://d.example/' },
    { title: 'd.example', serverUrl: 'http://d.example' },
  ],
  [STALKER, { macAddress: '00-1a-79-00-00-01' }, {}],
])('finds the changes of %j in %j', (source, typed, changes) => {
  // Strict equality tells a field that is present but undefined, thus emptied, from one that is
  // absent, thus untouched.
  expect(changedFields(source, typed)).toStrictEqual(changes);
});

it.each<[PlaylistMeta, SourceChanges, boolean]>([
  [STALKER, { title: 'New', userAgent: 'Box' }, false],
  [STALKER, { stalkerSerialNumber: undefined }, true],
  [XTREAM, { username: 'you' }, false],
])('tells whether %j has to be tried after %j', (source, changes, expected) => {
  expect(isConnectionChange(source, changes)).toBe(expected);
});
