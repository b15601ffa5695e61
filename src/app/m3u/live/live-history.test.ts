import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import type { M3uRecentEntry } from '~common/playlists/playlist';
import { readLastWatchedChannel } from '~/core/startup/last-watched-channel';
import { HistoryGate } from '~/library/history/history-gate';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { M3uLiveHistory } from './live-history';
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

it('keeps what has really played, once for each time that it was chosen', () => {
  const recorded: string[] = [];
  const addM3uRecentlyViewed = vi.fn((_id: string, entry: M3uRecentEntry) => {
    recorded.push(entry.title);
    return of({ _id: 'home', recentlyViewed: [entry] });
  });
  const { live, player, watch } = openLivePage(LIST, [
    M3uLiveHistory,
    { provide: PlaylistsService, useValue: { addM3uRecentlyViewed } },
  ]);
  TestBed.inject(M3uLiveHistory);
  const choose = (name: string): void => {
    watch(name);
    TestBed.tick();
  };
  const playOn = (): void =>
    TestBed.inject(HistoryGate).confirm({ sessionKey: live.sessionKey(), streamUrls: [] });

  choose('One');
  expect(recorded).toEqual([]);
  playOn();
  choose('One');
  playOn();
  choose('Radio');
  playOn();
  expect(readLastWatchedChannel()).toEqual({ provider: 'playlists', sourceId: 'home', contentId: '1' });
  choose('One');
  playOn();
  expect(recorded).toEqual(['One', 'Radio', 'One']);

  player.set('mpv');
  choose('Two');
  choose('A Film');
  expect(recorded.slice(3)).toEqual(['Two', 'A Film']);
  choose('Radio');
  expect(recorded).toHaveLength(5);
});
