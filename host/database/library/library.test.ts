/*
 * Runs the library operations against a new library for each test and checks what the reading
 * operations give back after the writing ones. Titles are saved first, because favourites and
 * recent items are added by the catalogue's own id, which `idOf` looks up from a source and a
 * title's number. Tests that depend on the order of dates or on an exact date replace the clock.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { PlaybackPosition } from '../../../common/players/player-records.ts';
import { addXtream, category, film, idOf, newLibrary, SERVER } from '../test-library.ts';

/**
 * Stops `Date` at the start of 2024 and returns a function that moves it on by one second. Lists
 * are sorted by stored dates, so two entries made without a tick between them would tie. Only
 * `Date` is faked, so timers keep running; the real clock returns when the calling test ends.
 */
function clock() {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2024, 0, 1) });
  onTestFinished(() => void vi.useRealTimers());
  return () => vi.setSystemTime(Date.now() + 1000);
}

describe('favourites and recent items', () => {
  it('are listed in the order of the user, then newest first, each once', () => {
    const tick = clock();
    const library = newLibrary();
    addXtream(library, 'a');
    addXtream(library, 'b', 'Other');
    library.saveTitles('a', [film(1, 'One', { tv_archive: '1' }), film(2, 'Two'), film(3, 'Three')], 'movie');
    library.saveTitles('b', [film(1, 'Foreign')], 'movie');
    const id = (number: number) => idOf(library, 'a', number);
    // One is added twice, at seconds 1 and 4. The second favourite meets `ON CONFLICT DO NOTHING`
    // and keeps second 1, while the recent item takes the new date. Hence recent items read One,
    // Three, Two.
    for (const number of [1, 2, 3, 1]) {
      tick();
      library.dbAddFavorite(id(number), 'a');
      library.dbAddRecentItem(id(number), 'a');
    }
    tick();
    library.dbAddFavorite(idOf(library, 'b', 1), 'b');
    // Gives the places 0, 1 and 2 to One, Three and Two. Without places, newest first would have
    // given Three, Two, One.
    library.dbReorderGlobalFavorites([1, 3, 2].map((number) => ({ contentId: id(number), playlistId: 'a' })));

    const titles = (list: { title: string }[]) => list.map(({ title }) => title);
    const favorites = library.dbGetFavorites('a');
    expect(titles(favorites)).toEqual(['One', 'Three', 'Two']);
    expect(favorites[0]).toMatchObject({ position: 0, added_at: '2024-01-01T00:00:01.000Z', tv_archive: 1 });
    expect(library.dbGetFavorites('b')).toMatchObject([{ title: 'Foreign', playlist_name: 'Other' }]);
    expect(titles(library.dbGetRecentItems('a'))).toEqual(['One', 'Three', 'Two']);

    library.dbRemoveFavorite(id(1), 'a');
    expect(library.dbIsFavorite(id(1), 'a')).toBe(false);
    expect(library.dbIsFavorite(id(2), 'a')).toBe(true);
    // The second pair names a title of `a` under source `b`. Both ids must match the same title,
    // so nothing is removed for it and Two stays in the list.
    library.dbRemoveRecentItemsBatch([
      { contentId: id(1), playlistId: 'a' },
      { contentId: id(2), playlistId: 'b' },
    ]);
    expect(titles(library.dbGetRecentItems('a'))).toEqual(['Three', 'Two']);
    // No title with this id is found in the source, so `findItem` throws before anything is
    // inserted.
    expect(() => library.dbAddFavorite(5, 'a')).toThrow('no longer in the catalogue');
  });

  it('keep their places while they are locked and others are put in order', () => {
    const tick = clock();
    const library = newLibrary();
    addXtream(library, 'a');
    const films = [film(1, 'One'), film(2, 'Locked', { category_id: '2' }), film(3, 'Three')];
    library.importXtream('a', [category(1), category(2)], films, SERVER, 'movie');
    // Added in reverse, so that newest first gives One, Locked, Three while no favourite has a
    // place yet.
    for (const number of [3, 2, 1]) {
      tick();
      library.dbAddFavorite(idOf(library, 'a', number), 'a');
    }
    const titles = () => library.dbGetFavorites('a').map(({ title }) => title);
    expect(titles()).toEqual(['One', 'Locked', 'Three']);
    const locks = { version: 1, playlists: { a: { xtream: { movies: [2] } } } } as const;
    library.dbSetParentalLockState({ active: true, locks: structuredClone(locks) as never });
    // Only One and Three are visible now, so the new order sent is Three, One. The reordering
    // reads the favourites with locked ones included and changes just the two named: One, Locked,
    // Three becomes Three, Locked, One, with Locked still at place 1.
    const shown = library.dbGetFavorites('a').map(({ id }) => ({ contentId: id, playlistId: 'a' }));
    library.dbReorderGlobalFavorites(shown.reverse());
    expect(titles()).toEqual(['Three', 'One']);
    // Without `locks` only the active flag is written. The stored locks stay, and Locked shows
    // again between the other two.
    library.dbSetParentalLockState({ active: false });
    expect(titles()).toEqual(['Three', 'Locked', 'One']);
  });
});

describe('newly added titles', () => {
  it('leaves out hidden ones, those without a date and those from the future', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    library.saveCategories('a', [category(1), category(2)], 'movies', [2]);
    // Sources give dates in seconds, while the query compares milliseconds and allows one day
    // ahead. 200,000 seconds is more than two days, so Made up falls outside the range, as does
    // the title with an empty date.
    const seconds = Math.floor(Date.now() / 1000);
    library.saveTitles(
      'a',
      [
        film(1, 'Old', { added: 1_600_000_000 }),
        film(2, 'New', { added: String(seconds) }),
        film(3, 'Undated', { added: '' }),
        film(4, 'Made up', { added: seconds + 200_000 }),
        film(5, 'Hidden', { added: seconds, category_id: '2' }),
      ],
      'movie',
    );
    // For a series `last_modified` decides, not `added`: nine seconds before now puts it between
    // New and Old, where second 1 would have put it last.
    const series = { series_id: 1, name: 'Changed', added: '1', last_modified: String(seconds - 9) };
    library.saveTitles('a', [series], 'series');
    const newest = (kind: 'all' | 'movie', limit: number) =>
      library.dbGetGlobalRecentlyAdded(kind, limit).map(({ title }) => title);
    expect(newest('all', 9)).toEqual(['New', 'Changed', 'Old']);
    expect(newest('movie', 1)).toEqual(['New']);
  });
});

describe('playback positions', () => {
  const position = (id: number, more: Partial<PlaybackPosition> = {}): PlaybackPosition => ({
    contentXtreamId: id,
    contentType: 'vod',
    positionSeconds: id,
    ...more,
  });

  it('keeps one for each title, newest first, and a batch whole or not at all', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    const old = '2020-01-01T00:00:00.000Z';
    // A position is kept by content type and number together, so film 1 and episode 1 are two
    // entries. The one without `updatedAt` gets the current time and therefore comes first.
    library.dbSavePlaybackPositionsBatch('a', [
      position(1, { updatedAt: old }),
      position(2),
      position(1, { contentType: 'episode', seriesXtreamId: 7, updatedAt: old }),
    ]);
    // Replaces the entry of film 1, so the count stays at three.
    library.dbSavePlaybackPosition('a', position(1, { positionSeconds: 99, updatedAt: old }));
    const all = library.dbGetAllPlaybackPositions('a');
    expect(all).toHaveLength(3);
    expect(all[0]).toMatchObject({ playlistId: 'a', contentXtreamId: 2, updatedAt: expect.any(String) });
    expect(library.dbGetSeriesPlaybackPositions('a', 7)).toHaveLength(1);
    expect(library.dbGetPlaybackPosition('a', 1, 'vod')).toMatchObject({
      positionSeconds: 99,
    });

    // The number may not be null, so the second entry fails and the transaction takes back
    // position 4, which was written before it.
    const broken = { ...position(3), contentXtreamId: null as unknown as number };
    expect(() => library.dbSavePlaybackPositionsBatch('a', [position(4), broken])).toThrow();
    expect(library.dbGetPlaybackPosition('a', 4, 'vod')).toBeNull();
    // `position(1)` is a film by default, so episode 1 remains beside film 2.
    library.dbClearPlaybackPositionsBatch('a', [position(1)]);
    expect(library.dbGetAllPlaybackPositions('a')).toHaveLength(2);
  });
});

describe('pinned copies', () => {
  it('are found under every key, and moved by a new pin', () => {
    clock();
    const library = newLibrary();
    addXtream(library, 'a');
    addXtream(library, 'b');
    const pin = (matchKey: string, playlistId: string) =>
      ({ matchKey, playlistId, contentId: 1, portalType: 'xtream' }) as const;
    const sourceOf = (...keys: string[]) => library.dbGetVodSourcePin(keys)?.playlistId;
    library.dbSetVodSourcePin(pin('title:x:', 'a'), [], []);
    // Drops the stale key and stores the pin under `tmdb:1` and its alias `title:x:2000`.
    library.dbSetVodSourcePin(pin('tmdb:1', 'a'), ['title:x:'], ['title:x:2000']);
    // `none` has no pin, so the next key in the list answers, and `matchKey` tells which one it
    // was.
    expect(library.dbGetVodSourcePin(['none', 'title:x:2000', 'tmdb:1'])).toEqual({
      ...pin('title:x:2000', 'a'),
      updatedAt: '2024-01-01T00:00:00.000Z',
    });
    expect(sourceOf('title:x:')).toBeUndefined();

    // Given without aliases, the new pin moves `tmdb:1` alone; the row under `title:x:2000` still
    // points to `a`.
    library.dbSetVodSourcePin(pin('tmdb:1', 'b'), [], []);
    expect([sourceOf('tmdb:1'), sourceOf('title:x:2000')]).toEqual(['b', 'a']);
    library.dbClearVodSourcePin(['tmdb:1', 'title:x:2000']);
    expect(sourceOf('tmdb:1', 'title:x:2000')).toBeUndefined();
  });
});

describe('the cache of film metadata', () => {
  it('counts the bytes of its texts', () => {
    const library = newLibrary();
    library.dbSetTmdbMetadata('a', '{"x":1}');
    library.dbSetTmdbMetadata('a', '"é"');
    library.dbSetTmdbMetadata('b', '1');
    // The second text under `a` replaced the first. Its two quotes take one byte each and `é` two,
    // which with the single byte of `b` makes 5; counting characters would give 4.
    expect(library.dbGetTmdbCacheStats()).toEqual({ entries: 2, bytes: 5 });
    expect(library.dbGetTmdbMetadata('a')).toEqual({
      payload: '"é"',
      updatedAt: expect.any(Number),
    });
    expect(library.dbClearTmdbMetadata()).toEqual({ deleted: 2 });
  });
});
