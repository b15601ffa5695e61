import { describe, expect, it } from 'vitest';
import type { M3uChannel, Playlist } from '../../../common/playlists/playlist.ts';
import { createM3uPlaylistRecord } from '../../../common/playlists/m3u-playlist-record.ts';
import { parseM3u } from '../../../common/playlists/parse-m3u.ts';
import { addXtream, category, film, idOf, newLibrary } from '../test-library.ts';
import type { TestLibrary } from '../test-library.ts';

const bytes = (value: unknown) => new TextEncoder().encode(JSON.stringify(value));

function listOf(...names: string[]): Playlist {
  const entries = names.map((name) => `#EXTINF:-1 group-title="News",${name}\nhttp://tv.example/${name}`);
  return createM3uPlaylistRecord('List', parseM3u(entries.join('\n')), 'http://tv.example/list.m3u', 'URL');
}

const channelsOf = (library: TestLibrary, id: string): M3uChannel[] =>
  library.dbGetAppPlaylist(id)?.playlist?.items ?? [];

describe('source records', () => {
  it('writes only the fields that changed into the record as it stands', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    const account = { serverUrl: 'http://portal.example', username: 'user', password: 'secret' };
    library.dbUpsertAppPlaylist({ _id: 'a', serverTimezone: 'Europe/Berlin' });
    library.dbUpsertAppPlaylist({ _id: 'a', userAgent: 'TV', title: null });
    expect(library.dbGetAppPlaylist('a')).toEqual({
      _id: 'a',
      ...account,
      serverTimezone: 'Europe/Berlin',
      userAgent: 'TV',
    });

    library.dbUpsertAppPlaylist({ _id: 'a', password: 'new', updateDate: Date.UTC(2024, 4, 1) });
    const changed = library.dbGetAppPlaylist('a');
    expect(changed).toMatchObject({ password: 'new', updateDate: Date.UTC(2024, 4, 1) });
    expect(changed?.serverTimezone).toBeUndefined();
  });

  it('does not bring a deleted source back by a late change', () => {
    const library = newLibrary();
    expect(() => library.dbUpsertAppPlaylist({ _id: 'gone', favorites: ['x'] })).toThrow('no longer exists');
    expect(library.dbGetAppPlaylists()).toEqual([]);
  });

  it('gives a long list as text, and no mixture with a newer one', () => {
    const library = newLibrary();
    const names = Array.from({ length: 20_001 }, (_, at) => `Channel ${at}`);
    const list = listOf(...names);
    library.storeM3uPlaylist(bytes(listOf('Other')));
    library.storeM3uPlaylist(bytes(list));
    const first = library.dbGetAppPlaylistText(list._id);
    let text = '';
    for (let piece = first; piece.end; piece = library.dbGetAppPlaylistText(list._id, piece.end))
      text += piece.text;
    expect(parseM3u(text).items.map(({ name }) => name)).toEqual(names);

    library.refreshM3uPlaylist(list._id, bytes(listOf('New')));
    expect(() => library.dbGetAppPlaylistText(list._id, first.end ?? undefined)).toThrow('meanwhile');
  });

  it('keeps favourites, ids and changes of the user when a list is read again', () => {
    const library = newLibrary();
    const list = listOf('One', 'Two', 'Three');
    const id = list._id;
    const meta = library.storeM3uPlaylist(bytes(list));
    expect(meta).not.toHaveProperty('playlist');
    expect(library.dbGetAppPlaylist(id)).toEqual(list);
    const part = library.dbGetAppPlaylistChannels(id, { after: 1, most: 10 });
    expect(part.map(({ name }) => name)).toEqual(['Two', 'Three']);

    const [one, two] = channelsOf(library, id);
    library.dbUpsertAppPlaylist({ _id: id, title: 'My list', favorites: [two.id, one.url] });
    const refreshed = library.refreshM3uPlaylist(id, bytes(listOf('New', 'Two', 'One')));
    expect(refreshed).toMatchObject({ _id: id, title: 'My list', count: 3 });
    expect(channelsOf(library, id).map(({ name }) => name)).toEqual(['New', 'Two', 'One']);
    expect(channelsOf(library, id)[1].id).toBe(two.id);
    const favorites = library.dbGetAppPlaylistFavoriteChannels(id);
    expect(favorites.map(({ favoriteId, channel }) => [favoriteId, channel.name])).toEqual([
      [two.id, 'Two'],
      [one.url, 'One'],
    ]);
    expect(library.refreshM3uPlaylist('gone', bytes(list))).toBeNull();
  });

  it('reads channels that an earlier version has stored', () => {
    const library = newLibrary();
    const list = listOf('One');
    library.storeM3uPlaylist(bytes(list));
    library.database.run`UPDATE m3u_channels SET channel = ${list.playlist?.items[0]}, raw = NULL`;
    expect(library.dbGetAppPlaylist(list._id)).toEqual(list);
  });

  it('deletes a source with all that hangs on it, and nothing of others', () => {
    const library = newLibrary();
    const fill = (id: string, key: string) => {
      addXtream(library, id);
      library.saveCategories(id, [category(1)], 'movies', [1], [1]);
      library.saveTitles(id, [film(1)], 'movie');
      library.dbAddFavorite(idOf(library, id, 1), id);
      library.dbAddRecentItem(idOf(library, id, 1), id);
      library.dbSavePlaybackPosition(id, {
        contentXtreamId: 1,
        contentType: 'vod',
        positionSeconds: 5,
      });
      library.dbSetVodSourcePin(
        { matchKey: key, playlistId: id, contentId: 1, portalType: 'xtream' },
        [],
        [],
      );
    };
    const counts = () => {
      const tables = library.database.all<{ name: string }>`
        SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'`;
      return tables.map(({ name }) => {
        const query = [`SELECT * FROM ${name}`] as unknown as TemplateStringsArray;
        return [name, library.database.all(query).length];
      });
    };
    fill('a', 'tmdb:1');
    const before = counts();
    fill('b', 'tmdb:2');
    library.dbDeletePlaylist('b');
    expect(counts()).toEqual(before);
    expect(before.filter(([, rows]) => rows !== 0).length).toBe(10);
    library.dbDeleteAllPlaylists();
    expect(counts().filter(([, rows]) => rows !== 0)).toEqual([]);
  });
});
