/*
 * Runs PlaylistEffects together with the real reducer and selectors, while the storage service,
 * notices and settings are mocks. An action goes through the store, the effects call the mocked
 * storage, and the tests compare what was stored with what the store shows. The variable `stored`
 * plays the record of source a in the storage; changing it directly stands for a write by another
 * window. Updating and deleting fail by default, so most tests follow the path after a failure.
 */
import { TestBed } from '@angular/core/testing';
import { provideEffects } from '@ngrx/effects';
import { type Action, provideStore, Store } from '@ngrx/store';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { M3uChannel, Playlist, PlaylistMeta } from '~common/playlists/playlist';
import { NoticesService } from '~/core/dialogs/notices.service';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { BrowserStorageError } from '~/core/storage/browser-database';
import { PlaylistsService } from '../records/playlists.service';
import { FavoritesActions, PlaylistActions } from './playlist.actions';
import { PlaylistEffects } from './playlist.effects';
import { playlistReducer } from './playlist.reducer';
import {
  selectActivePlaylistFavorites,
  selectAllPlaylists,
  selectAllPlaylistsLoaded,
  selectChannels,
  selectPlaylistsLoadFailure,
} from './playlist.selectors';

/**
 * The id differs from the address on purpose: a favourite saved by id instead of address would
 * fail the tests.
 */
const channel = (url: string): M3uChannel => ({ id: `id of ${url}`, url }) as M3uChannel;
const listOf = (_id: string, ...urls: string[]): Playlist => ({
  _id,
  playlist: { header: { attrs: {}, raw: '' }, items: urls.map(channel) },
});

describe('PlaylistEffects', () => {
  // A write that rejects, as with a storage that has no room left.
  const full = async (): Promise<never> => {
    throw new Error('full');
  };
  // A timer callback runs after the promise callbacks that are already queued, so chains of
  // resolved mocks have finished by then.
  const settled = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));
  let store: Store;
  let show: ReturnType<typeof vi.fn>;
  let stored: PlaylistMeta;
  let service: {
    [Method in keyof PlaylistsService]?: ReturnType<typeof vi.fn>;
  };
  beforeEach(() => {
    stored = { _id: 'a', favorites: ['from another window'] };
    show = vi.fn();
    // The list is built on each call, so a second read sees what `stored` holds by then. The
    // transform writes its result back to `stored` and answers with it, like a successful write.
    service = {
      getAllPlaylists: vi.fn(() => Promise.resolve([stored, { _id: 'b' }])),
      getPlaylist: vi.fn(),
      transformPlaylistMeta: vi.fn((_, transform) => Promise.resolve((stored = transform(stored)))),
      updatePlaylistMeta: vi.fn(full),
      deletePlaylist: vi.fn(full),
    };
    // The failures are provoked, so their log output is kept out of the test run.
    vi.spyOn(console, 'error').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [
        provideStore({ playlistState: playlistReducer }),
        provideEffects(PlaylistEffects),
        { provide: PlaylistsService, useValue: service },
        { provide: NoticesService, useValue: { show } },
        { provide: SettingsStore, useValue: { loadSettings: () => Promise.resolve() } },
        { provide: EpgSourcesService, useValue: { retryFailedReconciliation: () => Promise.resolve() } },
      ],
    });
    store = TestBed.inject(Store);
  });

  const channels = (): string[] =>
    store
      .selectSignal(selectChannels)()
      .map(({ url }) => url);

  /** Waits for what follows. */
  async function dispatch(action: Action): Promise<void> {
    store.dispatch(action);
    await settled();
  }

  // Loading has to settle first, so that the record is in the list when the tests go on.
  // Activating needs no wait, as the reducer handles it at once.
  async function open(playlistId: string): Promise<void> {
    await dispatch(PlaylistActions.loadPlaylists());
    store.dispatch(PlaylistActions.setActivePlaylist({ playlistId }));
  }

  it('loads the sources at the second try', async () => {
    // Only the first read fails. The second succeeds only if the effect is still listening after
    // the error.
    service.getAllPlaylists?.mockRejectedValueOnce(new BrowserStorageError('outdated'));
    await dispatch(PlaylistActions.loadPlaylists());
    expect(store.selectSignal(selectPlaylistsLoadFailure)()).toBe('STORAGE.OUTDATED');
    await dispatch(PlaylistActions.loadPlaylists());
    expect(store.selectSignal(selectPlaylistsLoadFailure)()).toBeNull();
    expect(store.selectSignal(selectAllPlaylistsLoaded)()).toBe(true);
  });

  it('stores a favourite beside those that another window added', async () => {
    await open('a');
    // The store is not told of this change, so the page goes on showing one favourite while the
    // storage has two.
    stored = { ...stored, favorites: ['from another window', 'and one more'] };
    await dispatch(FavoritesActions.updateFavorites({ channel: channel('news') }));
    // The star is added to the stored two, which gives three, whereas the page adds it to its own
    // one and shows two.
    expect(stored.favorites).toEqual(['from another window', 'and one more', 'news']);
    expect(store.selectSignal(selectActivePlaylistFavorites)()).toEqual(['from another window', 'news']);
    await dispatch(FavoritesActions.updateFavorites({ channel: channel('news') }));
    // The second toggle takes out news alone; the favourite of the other window stays.
    expect(stored.favorites).toEqual(['from another window', 'and one more']);
  });

  it('says when a change could not be stored, and goes on', async () => {
    await open('a');
    // Two failures in a row show that the first has not ended the effect.
    for (const title of ['One', 'Two']) {
      await dispatch(PlaylistActions.updatePlaylistMeta({ playlist: { _id: 'a', title } }));
    }
    await dispatch(
      PlaylistActions.updatePlaylistMeta({ playlist: { _id: 'a', title: 'Kept' }, persist: false }),
    );
    // Three changes were sent, but the one with `persist: false` never reaches the storage.
    expect(service.updatePlaylistMeta).toHaveBeenCalledTimes(2);
    expect(show.mock.calls.map(([key]) => key)).toEqual([
      'HOME.PLAYLISTS.UPDATE_FAILED',
      'HOME.PLAYLISTS.UPDATE_FAILED',
    ]);
  });

  it('takes a star back that could not be stored', async () => {
    await open('a');
    service.transformPlaylistMeta?.mockImplementation(full);
    await dispatch(FavoritesActions.updateFavorites({ channel: channel('news') }));
    // The reducer had added news at once; reading the record again replaced it with the stored
    // one.
    expect(store.selectSignal(selectActivePlaylistFavorites)()).toEqual(['from another window']);
  });

  it('lists a source again that could not be deleted', async () => {
    await open('a');
    await dispatch(PlaylistActions.removePlaylist({ playlistId: 'a' }));
    expect(show).toHaveBeenCalledWith('HOME.PLAYLISTS.REMOVE_DIALOG.FAILED', expect.anything());
    // The source was taken off the list before the deletion failed. It comes back through
    // playlistAdded, which appends an unknown id, hence b before a.
    expect(
      store
        .selectSignal(selectAllPlaylists)()
        .map(({ _id }) => _id),
    ).toEqual(['b', 'a']);
  });

  it('shows the new channels of the open list, and those of no other', async () => {
    await open('a');
    // Channels must be on show already, because the effect ignores a refresh while there are none.
    const playlist = listOf('temporary', 'old');
    store.dispatch(PlaylistActions.handleAddingPlaylistByUrl({ playlist, isTemporary: true }));
    service.getPlaylist?.mockImplementation((id) => Promise.resolve(listOf(id, `new in ${id}`)));

    // Source b is not the open one, so its refresh must not even cause a read.
    store.dispatch(PlaylistActions.updateManyPlaylists({ playlists: [{ _id: 'b' }] }));
    expect(service.getPlaylist).not.toHaveBeenCalled();
    store.dispatch(PlaylistActions.updateManyPlaylists({ playlists: [{ _id: 'b' }, { _id: 'a' }] }));
    await expect.poll(channels).toEqual(['new in a']);

    // The read for a starts here, but b is active before it answers. Its late result must be
    // dropped, which leaves the channels set in between.
    store.dispatch(PlaylistActions.updateManyPlaylists({ playlists: [{ _id: 'a' }] }));
    store.dispatch(PlaylistActions.handleAddingPlaylistByUrl({ playlist, isTemporary: true }));
    store.dispatch(PlaylistActions.setActivePlaylist({ playlistId: 'b' }));
    await new Promise((resolve) => setTimeout(resolve));
    expect(channels()).toEqual(['old']);
  });
});
