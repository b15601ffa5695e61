/*
 * Checks which sources a choice of types and a search text leave, and in what order. The rows
 * compare joined ids, so a wrong order fails as well as a wrong selection.
 */
import { expect, it } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { SourceType } from '~common/playlists/playlist-kind';
import type { DatedListOrder } from '~/core/sort-choice';
import { listSources } from './source-listing';

/**
 * The titles mix case, an accent and numbers: "film 9" has to come before "Film 10". The last has
 * no title, only a file name, and "box" has no date, so it ends up last under date-desc.
 */
const SOURCES: PlaylistMeta[] = [
  { _id: 'film', title: 'Film 10', url: 'http://a.example/list.m3u', importDate: '2026-03-01T00:00:00Z' },
  { _id: 'cafe', title: 'Café', serverUrl: 'http://b.example', updateDate: Date.parse('2026-05-01') },
  { _id: 'box', title: 'film 9', portalUrl: 'http://c.example/c/', macAddress: '00:1A:79:00:00:01' },
  { _id: 'none', filename: 'old.m3u', importDate: '2026-04-01T00:00:00Z' },
];
const ALL: SourceType[] = ['m3u', 'xtream', 'stalker'];

it.each<[SourceType[], string, DatedListOrder, string]>([
  [ALL, '', 'custom', 'film cafe box none'],
  [['m3u'], '', 'custom', 'film none'],
  [ALL, ' FILM', 'custom', 'film box'],
  [ALL, 'cafe\u0301', 'custom', 'cafe'],
  [ALL, 'c.example', 'custom', 'box'],
  [['xtream'], 'film', 'custom', ''],
  [ALL, '', 'name-asc', 'cafe box film none'],
  [ALL, '', 'name-desc', 'none film box cafe'],
  [ALL, '', 'date-desc', 'cafe none film box'],
])('lists %j with the text "%s" in the order %s', (types, query, sort, expected) => {
  const listed = listSources(SOURCES, { types, query, sort });
  expect(listed.map(({ _id }) => _id).join(' ')).toBe(expected);
});
