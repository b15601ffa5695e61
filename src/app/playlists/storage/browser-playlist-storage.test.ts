/*
 * Adds and refreshes lists through M3uIntake, and reads, changes, exports and deletes them through
 * BrowserPlaylistStorage. The two use separate connections to the same stored data, so the tests
 * also show that one side sees what the other has written. `answerWith` sets what the backend
 * replies to the next reads of an address. Storage is emptied before each test, and the tests run
 * the real database code with only `fetch` replaced.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createM3uPlaylistRecord } from '~common/playlists/m3u-playlist-record';
import { parseM3u } from '~common/playlists/parse-m3u';
import type { Playlist, PlaylistMeta } from '~common/playlists/playlist';
import { BrowserDatabase, BrowserStorageError } from '~/core/storage/browser-database';
import { PlaylistWriteLocks } from '../records/playlist-locks';
import { BrowserPlaylistStorage } from './browser-playlist-storage';
import { M3uIntake } from './m3u-intake';
import { toError, toFailureRecord } from './worker-answer';

const m3u = (...names: string[]): string =>
  ['#EXTM3U', ...names.flatMap((name) => [`#EXTINF:-1,${name}`, `http://tv/${name}`])].join('\n');

/** The page and its worker, each with a connection of its own. */
describe('BrowserPlaylistStorage', () => {
  let page: BrowserPlaylistStorage;
  let workerDatabase: BrowserDatabase;
  let worker: M3uIntake;
  beforeEach(async () => {
    page = TestBed.inject(BrowserPlaylistStorage);
    workerDatabase = new BrowserDatabase();
    worker = new M3uIntake(workerDatabase, new PlaylistWriteLocks(undefined), 'http://backend/api');
    // The stored data outlives the objects made here, so the lists of the test before have to go
    // first.
    await page.deleteAll();
  });
  afterEach(() => {
    workerDatabase.close();
    vi.unstubAllGlobals();
  });

  // With 200 the reply is a finished record, as the backend parses the list. With another status
  // it is an error whose code is ENOTFOUND, whatever the status.
  function answerWith(text: string, status = 200): void {
    const body =
      status === 200
        ? createM3uPlaylistRecord('tv', parseM3u(text), 'http://tv/list.m3u', 'URL')
        : { status, message: text, code: 'ENOTFOUND' };
    // The Response is made anew at each call, as its body can be read only once; a refresh may ask
    // for the same list again.
    vi.stubGlobal('fetch', () => Promise.resolve(new Response(JSON.stringify(body), { status })));
  }

  // Undefined where the record or its channels are missing, which differs from a list with no
  // channels in it.
  const namesOf = (playlist?: Playlist): string[] | undefined =>
    playlist?.playlist?.items.map(({ name }) => name);

  it('gives back a long list whole and in order, and nothing of it to those who want no channels', async () => {
    // The number in each name shows a channel that is lost or out of place. The second list beside
    // it must not mix with the first.
    const names = Array.from({ length: 6001 }, (_, at) => `Channel ${at}`);
    const { _id } = await worker.add({ text: m3u(...names), title: 'Long' });
    await worker.add({ text: m3u('Other'), title: 'Other' });
    expect(namesOf(await page.read(_id))).toEqual(names);
    const file = await new Blob(await page.exportM3u(_id)).text();
    expect(parseM3u(file).items.map(({ name }) => name)).toEqual(names);
    // Looks for the property itself: a record in the overview must not even have an empty
    // `playlist`.
    expect((await page.list()).map(({ title, ...record }) => [title, 'playlist' in record])).toEqual([
      ['Long', false],
      ['Other', false],
    ]);
  });

  it.each(['as it is stored now', 'as earlier versions stored it'])(
    'reads, exports and refreshes a list %s',
    async (form) => {
      // One plain channel, and one with known attributes, an unknown one and option lines. The
      // export has to give back this text to the letter, with its last line break.
      const list = `#EXTM3U
#EXTINF:-1,Plain
http://tv/plain
#EXTINF:-1 tvg-id="two" tvg-rec="3" group-title="News" catchup="shift" radio="true" my-own="kept",Full
#KODIPROP:inputstream.adaptive.license_type=com.widevine.alpha
#EXTVLCOPT:http-user-agent=TV
http://tv/full
`;
      answerWith(list);
      const added = await worker.add({ url: 'http://tv/list.m3u' });
      // Parses the same text once more to know what to expect, apart from the storage.
      const { playlist } = createM3uPlaylistRecord('tv', parseM3u(list), '', 'URL');
      const stored = await page.read(added._id);
      // Takes over the stored ids, since those of a separate parse need not be the same.
      const items = playlist?.items.map((channel, at) => ({
        ...channel,
        id: stored?.playlist?.items[at].id ?? '',
      }));
      if (playlist && items && form !== 'as it is stored now') {
        // Puts header and channels as one piece under the key [id, 0], in place of what the worker
        // stored. Only the content changes; the record of the list stays.
        await workerDatabase.change(['playlist-content'], async ({ store }) => {
          await store.clear();
          await store.put({ header: playlist.header, items }, [added._id, 0]);
        });
      }

      expect((await page.read(added._id))?.playlist).toEqual({ header: playlist?.header, items });
      // Asks for the channels without their source lines and expects the other fields as before.
      const withoutLines = await page.read(added._id, { raw: false });
      expect(withoutLines?.playlist?.items).toMatchObject(items?.map(({ raw: _raw, ...rest }) => rest) ?? []);
      expect(await new Blob(await page.exportM3u(added._id)).text()).toBe(list);
      // The backend still replies with the same list, so a refresh may change neither the ids nor
      // the exported text, whichever form it started from.
      await worker.refresh([added]);
      expect((await page.read(added._id))?.playlist?.items).toEqual(items);
      expect(await new Blob(await page.exportM3u(added._id)).text()).toBe(list);
    },
  );

  it('deletes a source with its channels, and no other', async () => {
    const [first, second] = [
      await worker.add({ text: m3u('One'), title: 'First' }),
      await worker.add({ text: m3u('Two'), title: 'Second' }),
    ];
    await page.delete(first._id);
    // Adds the bare record again under its old id. Channels left behind by the delete would turn
    // up with it.
    await page.add(first);
    expect(namesOf(await page.read(first._id))).toBeUndefined();
    expect(namesOf(await page.read(second._id))).toEqual(['Two']);
  });

  it('names a list from an address as the user wishes, and keeps the header it was asked with', async () => {
    answerWith(m3u('One'));
    const url = 'http://tv/list.m3u';
    // The blanks around the title are cut off, and the result serves as the filename too.
    expect(await worker.add({ url, title: ' Mine ', userAgent: 'box' })).toMatchObject({
      title: 'Mine',
      filename: 'Mine',
      url,
      userAgent: 'box',
    });
    // A title of blanks counts as none, and the name from the backend's record is used.
    expect(await worker.add({ url, title: ' ' })).toMatchObject({ title: 'tv', filename: 'tv' });
  });

  it('takes in new channels without undoing what the user changes meanwhile', async () => {
    answerWith(m3u('One', 'Two'));
    const added = await worker.add({ url: 'http://tv/list.m3u' });
    // Kept to compare the id of 'Two', the channel that is in both lists.
    const before = await page.read(added._id);
    answerWith(m3u('Three', 'Two'));
    // Both writes run at once and touch the same record. Whichever ends first, the new channels
    // and the favorite must both be there afterwards.
    const [{ outcomes, playlists }] = await Promise.all([
      worker.refresh([added]),
      page.change(added._id, (stored) => ({ ...stored, favorites: ['http://tv/Two'] })),
    ]);
    expect(outcomes).toEqual([{ playlistId: added._id, title: 'tv', status: 'updated' }]);
    // The records handed back for the page come without channels.
    expect(playlists).toEqual([expect.not.objectContaining({ playlist: expect.anything() })]);

    const after = await page.read(added._id);
    expect(after?.favorites).toEqual(['http://tv/Two']);
    expect(namesOf(after)).toEqual(['Three', 'Two']);
    // 'Two' is second in both lists and keeps its id, although the new list was parsed afresh.
    expect(after?.playlist?.items[1].id).toBe(before?.playlist?.items[1].id);
    // The favorite is stored as an address and still finds its channel in the refreshed list.
    expect(await page.favoriteChannels(added._id)).toMatchObject([
      { favoriteId: 'http://tv/Two', channel: { name: 'Two' } },
    ]);
  });

  it('keeps what was there when a list cannot be read, and brings back no deleted one', async () => {
    answerWith(m3u('One'));
    const added = await worker.add({ url: 'http://tv/list.m3u' });
    // Stands for a list that was removed while the page still held its record. The other one in
    // the call has nothing but an id.
    const deleted: PlaylistMeta = { ...added, _id: 'deleted' };
    const { outcomes } = await worker.refresh([deleted, { _id: 'text' }]);
    expect(outcomes.map(({ status }) => status)).toEqual(['skipped', 'skipped']);

    answerWith('No such list', 404);
    expect((await worker.refresh([added])).outcomes).toMatchObject([
      { status: 'failed', failure: { status: 404, code: 'ENOTFOUND' } },
    ]);
    // The failed read must leave the stored channels alone.
    expect(namesOf(await page.read(added._id))).toEqual(['One']);
    // Only the list that was added: neither skipped record was written.
    expect(await page.list()).toHaveLength(1);
  });

  it.each([
    [
      'a text without channels',
      { status: 422 },
      (): Promise<unknown> => worker.add({ text: '<html>', title: '' }),
    ],
    [
      'a provider that refuses',
      { status: 403, code: 'ENOTFOUND' },
      () => {
        // Set inside the function, which runs within the test. The table itself is built before
        // the hooks, where the stub would come too early.
        answerWith('Forbidden', 403);
        return worker.add({ url: 'http://tv/list.m3u' });
      },
    ],
    ['full storage', { code: 'storage-full' }, () => Promise.reject(new BrowserStorageError('full'))],
  ])('tells the page of %s', async (_, expected, fail) => {
    // Takes the error the way it goes from worker to page: made a plain record, copied as a
    // message would be, and turned back into an error. Only what survives the copy reaches the
    // page.
    const error = await fail().catch((reason: unknown) => toError(structuredClone(toFailureRecord(reason))));
    // A call that succeeded would give a record here and fail the test.
    expect(error).toBeInstanceOf(Error);
    expect(error).toMatchObject(expected);
    // None of these failures may leave a list behind.
    expect(await page.list()).toEqual([]);
  });
});
