/*
 * Pins down how a title is matched against the download list, which key reserves it and when a
 * match lets a new download start. The cases name only the fields that matter, and itemOf fills in
 * the rest as a completed episode of source p with content id 1. Expected matches are given as an
 * index into the list built for the case, other outcomes as their kind.
 */
import { expect, it } from 'vitest';
import type { DownloadItem } from './download.ts';
import {
  downloadIdentityKey,
  type DownloadSubject,
  mayStartDownload,
  resolveDownloadIdentity,
} from './download-identity.ts';

/**
 * Items need distinct ids because resolveDownloadIdentity compares them to tell the entry found by
 * content id from the others; with equal ids, "the id and the episode apart" would match instead
 * of conflict.
 */
let lastId = 0;
const itemOf = (fields: Partial<DownloadItem>): DownloadItem => ({
  id: ++lastId,
  playlistId: 'p',
  contentType: 'episode',
  xtreamId: 1,
  title: 'Title',
  url: 'http://host/1',
  status: 'completed',
  fileAvailability: 'available',
  createdAt: '',
  updatedAt: '',
  ...fields,
});
const numbers = { seriesXtreamId: 9, seasonNumber: 1, episodeNumber: 2 };
const episode: DownloadSubject = { playlistId: 'p', contentType: 'episode', xtreamId: 1, ...numbers };
const lazy = 'stalker-lazy-vod';
const regular = 'stalker-regular-series';

// An entry with all three numbers must agree on them even under the same content id, so season 3
// against 1 is a conflict, while the bare entry has none and its id decides.
it.each<[string, DownloadSubject, Partial<DownloadItem>[], string | number]>([
  ['nothing there', episode, [], 'missing'],
  ['the same content', episode, [{}], 0],
  ['the same content, unscoped asks for scoped', episode, [{ ...numbers, episodeIdentityScope: lazy }], 0],
  ['another season under the same id', episode, [{ ...numbers, seasonNumber: 3 }], 'conflict'],
  ['the episode under a new id', episode, [{ xtreamId: 5, ...numbers }], 0],
  ['the episode twice', episode, [numbers, { xtreamId: 5, ...numbers }], 'conflict'],
  ['the id and the episode apart', episode, [{}, { xtreamId: 5, ...numbers }], 'conflict'],
  [
    'another scope',
    { ...episode, episodeIdentityScope: lazy },
    [{ ...numbers, episodeIdentityScope: regular }],
    'conflict',
  ],
  [
    'no scope under another id',
    { ...episode, episodeIdentityScope: lazy },
    [{ xtreamId: 5, ...numbers }],
    'conflict',
  ],
  ['no scope under the same id', { ...episode, episodeIdentityScope: lazy }, [numbers], 0],
  ['another source', episode, [{ playlistId: 'q', ...numbers }], 'missing'],
  ['a film with the same id', episode, [{ contentType: 'vod' }], 'missing'],
])('finds an episode: %s', (_, subject, fields, expected) => {
  const downloads = fields.map(itemOf);
  const match = resolveDownloadIdentity(subject, downloads);
  expect(match).toEqual(
    typeof expected === 'number' ? { kind: 'match', download: downloads[expected] } : { kind: expected },
  );
});

it('tells the programmes of a channel apart', () => {
  const programme = (startTimestamp: number): DownloadSubject => ({
    playlistId: 'p',
    contentType: 'catchup',
    xtreamId: 1,
    catchup: { channelName: 'One', startTimestamp, stopTimestamp: startTimestamp + 60 },
  });
  // The entry runs from 100 to 160 on the same channel id, so only the times keep the lookup for
  // 200 from matching it.
  const downloads = [itemOf(programme(100))];
  expect(resolveDownloadIdentity(programme(100), downloads).kind).toBe('match');
  expect(resolveDownloadIdentity(programme(200), downloads).kind).toBe('missing');
  expect(downloadIdentityKey(programme(100))).not.toBe(downloadIdentityKey(programme(200)));
});

it('reserves by the title alone, whatever else a request carries', () => {
  // The url must not reach the key; the scope and times are undefined, so JSON.stringify leaves
  // them out.
  const request = { url: 'http://host/1', episodeNumber: 2, ...episode };
  expect(downloadIdentityKey(request)).toBe(
    '{"playlistId":"p","contentType":"episode","xtreamId":1,"seriesXtreamId":9,"seasonNumber":1,"episodeNumber":2}',
  );
});

it.each<[Partial<DownloadItem>, boolean]>([
  [{ status: 'queued' }, false],
  [{ status: 'paused' }, false],
  [{ status: 'completed' }, false],
  [{ status: 'completed', fileAvailability: 'missing' }, true],
  [{ status: 'failed' }, true],
  [{ status: 'canceled' }, true],
])('may start beside %j: %s', (fields, expected) => {
  expect(mayStartDownload({ kind: 'match', download: itemOf(fields) })).toBe(expected);
});
