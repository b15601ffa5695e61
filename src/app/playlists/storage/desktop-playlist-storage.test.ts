/*
 * Checks the desktop storage against a bridge of mock functions, looking at the exact messages
 * that reach the host and at what comes back. The bridge is built anew for each test, so call
 * counts start at zero, and single tests add or change host methods on that same object.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DesktopBridge } from '~common/bridge/desktop-bridge';
import type { Playlist } from '~common/playlists/playlist';
import { DesktopPlaylistStorage } from './desktop-playlist-storage';
import { standInHost } from '../../../testing/desktop-host';

describe('DesktopPlaylistStorage', () => {
  const trust = { trustedPrivateNetworkEpgUrls: [], trustedInsecureTlsHosts: [] };
  const stored: Playlist = { _id: 'a', title: 'Home', favorites: ['x'], userAgent: 'box' };
  const storage = new DesktopPlaylistStorage();
  let bridge: Partial<Record<keyof DesktopBridge, ReturnType<typeof vi.fn>>>;
  beforeEach(() => {
    bridge = {
      dbGetAppPlaylist: vi.fn().mockResolvedValue(stored),
      dbUpsertAppPlaylist: vi.fn().mockResolvedValue({ success: true }),
      importPlaylist: vi.fn().mockResolvedValue(stored),
    };
    standInHost(bridge);
  });
  afterEach(() => vi.unstubAllGlobals());

  it('sends only what a change changes', async () => {
    // `title` stays the same and is not sent. The removed `userAgent` goes out as null, so that
    // the message still names the field to clear.
    await storage.change('a', (record) => ({ ...record, favorites: ['x', 'y'], userAgent: undefined }));
    expect(bridge.dbUpsertAppPlaylist).toHaveBeenCalledExactlyOnceWith({
      _id: 'a',
      favorites: ['x', 'y'],
      userAgent: null,
    });
    expect(bridge.dbGetAppPlaylist).toHaveBeenCalledWith('a', { content: false });

    // A new array with the same contents is no change, so the count of writes stays at one.
    expect(await storage.change('a', (record) => ({ ...record, favorites: ['x'] }))).toEqual(stored);
    expect(bridge.dbUpsertAppPlaylist).toHaveBeenCalledOnce();
  });

  it('reads channels without their lines where those are not needed', async () => {
    // One channel is less than a full part, so reading stops after it. The packed channel lacks
    // `url`, `raw` and the logo, which come back as empty strings.
    bridge.dbGetAppPlaylistChannels = vi.fn().mockResolvedValue([{ name: 'One', tvg: { id: 'one' } }]);
    const playlist = await storage.read('a', { raw: false });
    expect(playlist).toMatchObject({ ...stored, playlist: { items: [{ name: 'One', url: '', raw: '' }] } });
    expect(playlist?.playlist?.items[0].tvg).toMatchObject({ id: 'one', logo: '' });
    expect(bridge.dbGetAppPlaylist).toHaveBeenCalledExactlyOnceWith('a', { content: false });
  });

  it('reports a change that the host refuses', async () => {
    bridge.dbUpsertAppPlaylist?.mockResolvedValue({ success: false, error: 'disk full' });
    await expect(storage.change('a', (record) => ({ ...record, count: 1 }))).rejects.toThrow('disk full');
  });

  it('lets the host read a chosen file where it finds it, and sends its text otherwise', async () => {
    // The byte 0xe9 alone is not valid UTF-8, so the expected `é` shows that the text is decoded
    // with a single-byte encoding instead.
    const file = new File([new Uint8Array([0x23, 0xe9])], 'tv.m3u');
    await storage.importM3u({ file, title: 'tv' }, trust);
    expect(bridge.importPlaylist).toHaveBeenLastCalledWith({ text: '#é', title: 'tv' }, trust);
    // Once the host can name a path, the path is sent in place of the text.
    bridge.getPathForFile = vi.fn().mockResolvedValue('/home/tv.m3u');
    await storage.importM3u({ file, title: 'tv' }, trust);
    expect(bridge.importPlaylist).toHaveBeenLastCalledWith({ filePath: '/home/tv.m3u', title: 'tv' }, trust);
  });
});
