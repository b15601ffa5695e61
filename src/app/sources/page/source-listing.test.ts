import { afterEach, expect, it } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { SourceType } from '~common/playlists/playlist-kind';
import {
  listSources,
  readSourcesSortMode,
  type SourceSortMode,
  writeSourcesSortMode,
} from './source-listing';

afterEach(() => localStorage.clear());

const SOURCES: PlaylistMeta[] = [
  { _id: 'film', title: 'Film 10', url: 'http://a.example/list.m3u', importDate: '2026-03-01T00:00:00Z' },
  { _id: 'cafe', title: 'Café', serverUrl: 'http://b.example', updateDate: Date.parse('2026-05-01') },
  { _id: 'box', title: 'film 9', portalUrl: 'http://c.example/c/', macAddress: '00:1A:79:00:00:01' },
  { _id: 'none', filename: 'old.m3u', importDate: '2026-04-01T00:00:00Z' },
];
const ALL: SourceType[] = ['m3u', 'xtream', 'stalker'];

it.each<[SourceType[], string, SourceSortMode, string]>([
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

it('keeps the order over a restart, and ignores one that it does not know', () => {
  writeSourcesSortMode('name-desc');
  expect(readSourcesSortMode()).toBe('name-desc');
  localStorage.setItem('sources-sort-mode', 'toString');
  expect(readSourcesSortMode()).toBe('custom');
});
