/*
 * Fills a folder with a large library by asking the host's own database operations, so that a
 * desktop version can then start with it. Half of the sources are Xtream accounts, whose films,
 * favourites and recent items are stored one step after another. The other half are M3U lists,
 * which carry their favourites and recent items within the record.
 */
import { createM3uPlaylistRecord } from '../common/playlists/m3u-playlist-record.ts';
import { parseM3u } from '../common/playlists/parse-m3u.ts';
import { addAccount, films, saveFilms, startTestHost, toJson } from './library-data.ts';

const ACCOUNTS = 5;
const LISTS = 5;
const FILMS = 60_000;
/** Of each source. */
const FAVORITES = 300;
const RECENT = 200;

/**
 * One minute for each number, so that 90 gives half past one and no two items have the same time.
 */
const dayAt = (number: number): string => new Date(Date.UTC(2026, 0, 1) + number * 60_000).toISOString();
const firstOf = <Item>(count: number, make: (at: number) => Item): Item[] =>
  Array.from({ length: count }, (_, at) => make(at));

/** Ten sources with 300,000 films, 3,000 favourites and 2,000 recent items, in the folder of a desktop version. */
export async function fillLargeLibrary(folder: string): Promise<void> {
  const host = await startTestHost(folder);
  const { threads } = host;
  for (let account = 1; account <= ACCOUNTS; account++) {
    const id = `account ${account}`;
    await addAccount(host, id);
    // Each account gets its own range of numbers: the first has films 60,000 to 119,999, the
    // second starts at 120,000.
    await saveFilms(host, id, films(FILMS, account * FILMS));
    for (let at = 0; at < FAVORITES; at++) {
      // Takes each seventh film, up to 299 * 7 = 2,093 after the first. Favourites are kept by the
      // database's own id, so the film has to be looked up by its Xtream number first.
      const film = await threads.ask('dbGetContentByXtreamId', account * FILMS + at * 7, id, 'movie');
      if (!film) throw new Error('A film is missing');
      await threads.ask('dbAddFavorite', film.id, id);
      // The first 200 favourites are thus the recent items too.
      if (at < RECENT) await threads.ask('dbAddRecentItem', film.id, id);
    }
  }
  for (let list = 1; list <= LISTS; list++) {
    const channels = firstOf(5000, (at) => `#EXTINF:-1,Channel ${at}\nhttp://tv.example.com/${list}/${at}`);
    const parsed = parseM3u(channels.join('\n'));
    const record = createM3uPlaylistRecord(`List ${list}`, parsed, 'http://tv.example.com/list.m3u', 'URL');
    // The channels that are favourites and recent are known by their address, so this must match
    // the addresses written above. The last, 2,093, is still within the 5,000.
    const address = (at: number): string => `http://tv.example.com/${list}/${at * 7}`;
    record.favorites = firstOf(FAVORITES, address);
    record.recentlyViewed = firstOf(RECENT, (at) => ({
      source: 'm3u',
      id: address(at),
      url: address(at),
      channel_id: '',
      category_id: 'live',
      title: `Channel ${at * 7}`,
      added_at: dayAt(at),
    }));
    await threads.ask('storeM3uPlaylist', toJson(record));
  }
  // Only the threads end here: endTestHost would also delete the folder that has just been filled.
  await threads.end();
}
