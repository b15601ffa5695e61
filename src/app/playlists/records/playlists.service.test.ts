/*
 * Runs PlaylistsService on a storage in memory that reads a record first and writes it back 5 ms
 * later. Two overlapping changes of one source would start from the same record, and the later
 * write would undo the earlier one, so the cases depend on the service queueing them. Each case
 * starts with the M3U list a, the portal b and two cleanups, of which the first fails.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import { PlaylistStorage } from '../storage/playlist-storage';
import { type DeleteCleanup, PLAYLIST_DELETE_CLEANUP } from './delete-cleanup';
import { PlaylistsService } from './playlists.service';

/** Takes a moment for everything, as a real one does. */
class SlowStorage implements Partial<PlaylistStorage> {
  readonly records = new Map<string, PlaylistMeta>();
  /**
   * Makes change and delete reject; reading and deleteAll go on working.
   */
  isFull = false;

  async list(): Promise<PlaylistMeta[]> {
    return [...this.records.values()];
  }

  async read(id: string): Promise<PlaylistMeta | undefined> {
    return this.records.get(id);
  }

  async change(
    id: string,
    transform: (stored: PlaylistMeta) => PlaylistMeta | null,
  ): Promise<PlaylistMeta | null> {
    // Taken before the wait, so a second change let in meanwhile would work on an outdated record.
    const stored = this.records.get(id);
    await new Promise((resolve) => setTimeout(resolve, 5));
    if (this.isFull) throw new Error('full');
    // An unknown id gives null without a call of transform, and a null from transform stores
    // nothing, so neither can create a record.
    const changed = stored ? transform(stored) : null;
    if (changed) this.records.set(id, changed);
    return changed;
  }

  async delete(id: string): Promise<void> {
    if (this.isFull) throw new Error('full');
    this.records.delete(id);
  }

  async deleteAll(): Promise<void> {
    this.records.clear();
  }

  async favoriteChannels(id: string): Promise<{ favoriteId: string; channel: M3uChannel }[]> {
    // Built from the id, so the expected URLs show which lists were asked.
    const url = `http://${id}/news`;
    return [{ favoriteId: url, channel: { url } as M3uChannel }];
  }
}

describe('PlaylistsService', () => {
  let storage: SlowStorage;
  let service: PlaylistsService;
  let cleanups: ReturnType<typeof vi.fn<DeleteCleanup>>[];
  beforeEach(() => {
    storage = new SlowStorage();
    storage.records.set('a', { _id: 'a', favorites: ['x'] });
    storage.records.set('b', { _id: 'b', macAddress: '00:1A:79:00:00:00', favorites: [{ id: 1 }] });
    // The failing one comes first: the second is reached only if one failure does not stop the
    // rest.
    cleanups = [vi.fn().mockRejectedValue(new Error('locked')), vi.fn().mockResolvedValue(undefined)];
    TestBed.configureTestingModule({
      providers: [
        { provide: PlaylistStorage, useValue: storage },
        ...cleanups.map((useValue) => ({ provide: PLAYLIST_DELETE_CLEANUP, useValue, multi: true })),
      ],
    });
    service = TestBed.inject(PlaylistsService);
    vi.spyOn(console, 'error').mockReturnValue();
  });

  it('makes every change once and on the record of that moment, also after a failed one', async () => {
    // The refused change must not block the later ones of b, nor be made again: entry 2 may not
    // turn up below.
    storage.isFull = true;
    await expect(service.addPortalRecentlyViewed('b', { id: 2 })).rejects.toThrow('full');
    storage.isFull = false;

    // Not awaited, so the next call comes while this one is under way; the last record must hold
    // the results of both.
    void service.updatePlaylistMeta({ _id: 'b', title: 'New' });
    const last = await service.addPortalRecentlyViewed('b', { id: 4 });
    expect(last).toMatchObject({ title: 'New', recentlyViewed: [{ id: 4 }] });
  });

  it('reads a source as it is after the changes asked for before', async () => {
    // getPlaylist takes the read lock of the same id and so waits for this change, which
    // getPlaylistById would not.
    void service.updatePlaylistMeta({ _id: 'a', title: 'New' });
    expect(await service.getPlaylist('a')).toMatchObject({ title: 'New' });
  });

  it('orders favourites as another window has left them', async () => {
    storage.records.set('a', { _id: 'a', favorites: ['x', 'y', 'added there'] });
    // 'removed there' is not stored and drops out. The remaining y and x trade their places, and
    // 'added there' keeps the third.
    const ordered = await service.setFavorites('a', ['y', 'removed there', 'x']);
    expect(ordered?.favorites).toEqual(['y', 'x', 'added there']);
  });

  it('changes a portal only while it is the expected one, and brings back no deleted source', async () => {
    const patch = { _id: 'b', title: 'Changed' };
    // A refused patch and an unknown id both give null, so the answer alone does not tell them
    // apart.
    expect(await service.updatePlaylistMetaIfCurrent(patch, () => false)).toBeNull();
    expect(await service.setFavorites('deleted', [])).toBeNull();
    expect([...storage.records.keys()]).toEqual(['a', 'b']);
    expect(storage.records.get('b')).not.toHaveProperty('title');
  });

  it('changes nothing without an id', async () => {
    await expect(service.clearPlaylistRecentlyViewed('')).rejects.toThrow('Playlist ID is required');
  });

  it('lets others remove what they keep for a source, when it is really gone', async () => {
    storage.isFull = true;
    // The cleanups run after the awaited delete, so its rejection skips them.
    await expect(service.deletePlaylist('a')).rejects.toThrow('full');
    expect(cleanups[1]).not.toHaveBeenCalled();
    storage.isFull = false;
    expect(await service.deletePlaylist('a')).toEqual({ cleanupWarnings: 1 });

    storage.records.set('c', { _id: 'c' });
    await service.removeAll();
    // The single deletion accounts for a. removeAll lists the sources before it deletes them, as
    // it needs the ids of b and c afterwards.
    expect(cleanups[1].mock.calls).toEqual([['a'], ['b'], ['c']]);
  });

  it('gives the favourite channels of all M3U lists as a list', async () => {
    // An empty list of favourites leaves c out, and b is left out as a portal although it has one.
    // That leaves a and d.
    storage.records.set('c', { _id: 'c', favorites: [] });
    storage.records.set('d', { _id: 'd', favorites: ['y'] });
    expect(await service.getPlaylist('global-favorites')).toMatchObject({
      _id: 'global-favorites',
      count: 2,
      favorites: ['http://a/news', 'http://d/news'],
    });
  });
});
