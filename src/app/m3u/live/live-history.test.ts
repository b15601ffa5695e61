/*
 * Checks when a watched channel enters the history. Choosing one isn't enough: the `HistoryGate`
 * has to confirm that it plays. The playlists service is replaced by a mock that collects the
 * recorded titles in order.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import type { M3uRecentEntry } from '~common/playlists/playlist';
import { readLastWatchedChannel } from '~/core/startup/last-watched-channel';
import { HistoryGate } from '~/library/history/history-gate';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { openLivePage } from './live-page-fixture';

const LIST = `#EXTM3U
#EXTINF:-1 tvg-id="one" group-title="News",One
http://tv/1.m3u8
#EXTINF:-1,Two
http://tv/2.m3u8
#EXTINF:-1 radio="true",Radio
http://tv/3.mp3
#EXTINF:-1,A Film
http://tv/movie/4.mp4`;

it('keeps what has really played, once for each time that it was chosen', async () => {
  const recorded: string[] = [];
  const addM3uRecentlyViewed = vi.fn((_id: string, entry: M3uRecentEntry) => {
    recorded.push(entry.title);
    return Promise.resolve({ _id: 'home', recentlyViewed: [entry] });
  });
  const { live, player, watch } = openLivePage(LIST, [
    { provide: PlaylistsService, useValue: { addM3uRecentlyViewed } },
  ]);
  // Confirms by the session key of the current playback, as a player within the page can.
  const playOn = (): void =>
    TestBed.inject(HistoryGate).confirm({ sessionKey: live.sessionKey(), streamUrls: [] });

  await watch('One');
  expect(recorded).toEqual([]);
  playOn();
  // Choosing the channel that plays already adds no second entry; One is recorded again only after
  // Radio came between.
  await watch('One');
  playOn();
  await watch('Radio');
  playOn();
  // Radio has just been recorded, yet the channel watched last is still One.
  expect(readLastWatchedChannel()).toEqual({ provider: 'playlists', sourceId: 'home', contentId: '1' });
  await watch('One');
  playOn();
  expect(recorded).toEqual(['One', 'Radio', 'One']);

  // A window of mpv has no page that would tell.
  player.set('mpv');
  await watch('Two');
  expect(recorded).toHaveLength(3);
  // Without a session key, the stream's address is what ties the confirmation to Two.
  TestBed.inject(HistoryGate).confirm({ streamUrls: [live.playback()?.streamUrl] });
  expect(recorded.slice(3)).toEqual(['Two']);
});
