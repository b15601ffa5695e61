/*
 * Passes playlist work to the desktop host through `askDesktopHost` for answers and `changeInHost`
 * for writes. Long content crosses the bridge in pieces: channels by a counted offset, export text
 * by a position that the host returns. An edit reads the record without its content, applies the
 * change here and sends back only the differences. Importing and refreshing happen wholly in the
 * host, apart from decoding a chosen file that has no path.
 */
import { Injectable } from '@angular/core';
import type { EpgTrustOptions } from '~common/bridge/bridge-records';
import { unpackChannel } from '~common/playlists/packed-channel';
import type { M3uChannel, M3uSource, Playlist, PlaylistMeta } from '~common/playlists/playlist';
import { decodeText } from '~common/text/decode-text';
import { readAhead } from '~/core/async/read-ahead';
import { askDesktopHost, changeInHost } from '~/core/bridge/bridge-access';
import { playlistChanges } from '../records/playlist-patch';
import {
  type FavoriteChannel,
  type NewM3uSource,
  type PlaylistReadOptions,
  type PlaylistRefresh,
  PlaylistStorage,
} from './playlist-storage';

/** Half a megabyte. Chromium takes more time for the same in longer messages. */
const CHANNELS_IN_A_PART = 2000;

/**
 * Records in the desktop database. A write sends only the fields that it changed: the host writes the same records,
 * for example when it reads an M3U list again.
 */
@Injectable({ providedIn: 'root' })
export class DesktopPlaylistStorage extends PlaylistStorage {
  list(): Promise<PlaylistMeta[]> {
    return askDesktopHost('dbGetAppPlaylists');
  }

  async read(id: string, { raw = true }: PlaylistReadOptions = {}): Promise<Playlist | undefined> {
    if (raw) return (await askDesktopHost('dbGetAppPlaylist', id)) ?? undefined;
    // Both requests start together. If the record turns out to be missing, the channels are
    // dropped.
    const [playlist, items] = await Promise.all([
      askDesktopHost('dbGetAppPlaylist', id, { content: false }),
      this.readChannels(id),
    ]);
    // The record was asked for without content, so a blank header completes the shape that callers
    // expect.
    return playlist ? { ...playlist, playlist: { header: { attrs: {}, raw: '' }, items } } : undefined;
  }

  private async readChannels(id: string): Promise<M3uChannel[]> {
    const channels: M3uChannel[] = [];
    // Starts one part below zero because the callback adds before it asks: the offsets are 0,
    // 2000, 4000 and so on. The callback moves the offset itself, so it does not depend on how far
    // the loop below has come.
    let after = -CHANNELS_IN_A_PART;
    const parts = readAhead(() => {
      after += CHANNELS_IN_A_PART;
      return askDesktopHost('dbGetAppPlaylistChannels', id, { after, most: CHANNELS_IN_A_PART });
    });
    for await (const part of parts) {
      for (const channel of part) channels.push(unpackChannel(channel));
      // A short part is the last one. 4500 channels come as 2000, 2000 and 500; exactly 4000 need
      // a third, empty part to end the loop.
      if (part.length < CHANNELS_IN_A_PART) break;
    }
    return channels;
  }

  favoriteChannels(id: string): Promise<FavoriteChannel[]> {
    return askDesktopHost('dbGetAppPlaylistFavoriteChannels', id);
  }

  async exportM3u(id: string): Promise<Blob[]> {
    const pieces: Blob[] = [];
    let piece = await askDesktopHost('dbGetAppPlaylistText', id);
    // `end` is both the place to go on from and the sign to stop. A piece without it is not added,
    // so a list that yields none gives an empty array.
    while (piece.end) {
      pieces.push(new Blob([piece.text]));
      piece = await askDesktopHost('dbGetAppPlaylistText', id, piece.end);
    }
    return pieces;
  }

  add(source: PlaylistMeta): Promise<void> {
    return changeInHost('dbUpsertAppPlaylist', source);
  }

  async change(
    id: string,
    transform: (stored: PlaylistMeta) => PlaylistMeta | null,
  ): Promise<PlaylistMeta | null> {
    // Reading and writing are two separate requests here, so the host may write in between. Fields
    // that `transform` left alone are not sent and keep what the host wrote.
    const stored = await askDesktopHost('dbGetAppPlaylist', id, { content: false });
    const changed = stored && transform(stored);
    const changes = changed && playlistChanges(stored, changed);
    if (changes) await changeInHost('dbUpsertAppPlaylist', changes);
    return changed;
  }

  delete(id: string): Promise<void> {
    return changeInHost('dbDeletePlaylist', id);
  }

  deleteAll(): Promise<void> {
    return changeInHost('dbDeleteAllPlaylists');
  }

  async importM3u(source: NewM3uSource, trust: EpgTrustOptions): Promise<PlaylistMeta> {
    // Only a `File` needs preparing; the other kinds of source go to the host as they are.
    return askDesktopHost('importPlaylist', 'file' in source ? await readFile(source) : source, trust);
  }

  refreshM3u(playlists: PlaylistMeta[], trust: EpgTrustOptions): Promise<PlaylistRefresh> {
    return askDesktopHost('autoUpdatePlaylists', playlists, trust);
  }
}

/** The host reads the file itself where it finds it, and then also when the list is refreshed. */
async function readFile({ file, title }: { file: File; title: string }): Promise<M3uSource> {
  const filePath = await askDesktopHost('getPathForFile', file);
  if (filePath) return { filePath, title };
  return { text: decodeText(new Uint8Array(await file.arrayBuffer())), title };
}
