import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { FavoritesActions } from '~/playlists/store/playlist.actions';
import { standInHost } from '../../../testing/desktop-host';
import { openLivePage } from './live-page-fixture';
import { M3uEpgGuideSource } from './m3u-epg-guide-source';

/**
 * Each entry brings a case: three share the tvg-id 'one', ' Sport ' has blanks around it, the
 * first and the fourth have the same address, the radio and the film don't play beside the guide,
 * and 'Night TV' is locked and has no tvg-id.
 */
const LIST = `#EXTM3U
#EXTINF:-1 tvg-id="one" group-title="News",One
http://tv/1.m3u8
#EXTINF:-1 tvg-id="one" group-title=" Sport ",One HD
http://tv/2.m3u8
#EXTINF:-1 tvg-id="secret" group-title="Locked",Secret
http://tv/3.m3u8
#EXTINF:-1 group-title="Sport",Unnamed in the guide
http://tv/1.m3u8
#EXTINF:-1 radio="true",Radio
http://tv/5.mp3
#EXTINF:-1,A Film
http://tv/movie/6.mp4
#EXTINF:-1 tvg-id="one" group-title="Locked",One again
http://tv/7.m3u8
#EXTINF:-1 group-title="Locked",Night TV
http://tv/8.m3u8`;

const programs = { one: [{ title: 'News' }] };
const bridge = {
  getEpgProgramsForChannels: vi.fn().mockResolvedValue(programs),
  getEpgChannelMetadata: vi.fn().mockResolvedValue({ one: { iconUrl: 'http://logos/one.png' }, other: null }),
  getEpgProgramCoverage: vi.fn().mockResolvedValue(['one']),
  searchEpgPrograms: vi.fn().mockResolvedValue([
    { title: 'News', channel: 'ONE.tv', channelKeys: ['elsewhere', 'one'] },
    { title: 'Elsewhere', channel: 'other', channelName: 'Other', channelKeys: [] },
  ]),
};

function open() {
  standInHost(bridge);
  const page = openLivePage(LIST, [M3uEpgGuideSource, provideTranslateService()]);
  const source = TestBed.inject(M3uEpgGuideSource);
  // `names` is a function so that it reads the rows anew after each change.
  return { ...page, source, names: () => source.channels().map(({ name }) => name) };
}

it('shows the channels that play beside it, in the parts that the list has', () => {
  const { source, names, isLocked, store } = open();
  expect(names()).toEqual(['One', 'One HD', 'Secret', 'Unnamed in the guide', 'One again', 'Night TV']);
  // The lock takes away the three rows of the group 'Locked', and with them its scope.
  isLocked.set(true);
  expect(names()).toEqual(['One', 'One HD', 'Unnamed in the guide']);
  expect(source.scopes().map(({ id }) => id)).toEqual(['all', 'favorites', 'group:News', 'group:Sport']);

  source.setScope('group:Sport');
  expect(names()).toEqual(['One HD', 'Unnamed in the guide']);
  // A locked group is no scope, so the call is ignored and the earlier choice stays.
  source.setScope('group:Locked');
  expect(source.scopeId()).toBe('group:Sport');
  // This favorite is kept by address; the guide accepts an id as well.
  store.dispatch(FavoritesActions.setFavorites({ channelIds: ['http://tv/2.m3u8'] }));
  source.setScope('favorites');
  expect(names()).toEqual(['One HD']);
});

// The watched channel 'One' is in 'News', which is therefore the fallback when the group beside
// the player is gone or was never chosen.
it.each([
  ['all', 'Sport', 'all'],
  ['favorites', 'Sport', 'favorites'],
  ['groups', 'Sport', 'group:Sport'],
  ['groups', 'Gone', 'group:News'],
  ['groups', undefined, 'group:News'],
] as const)('begins beside the list %s, group %s, with %s', async (view, group, scope) => {
  const { source, watch } = open();
  await watch('One');
  source.applyInitialScope(view, group);
  expect(source.scopeId()).toBe(scope);
});

it('marks one row, also where entries share an address', async () => {
  const { source, watch } = open();
  await watch('Unnamed in the guide');
  // Row 0 has the same address, but the id tells them apart: index 3, channel id 4.
  expect(source.activeChannelId()).toBe('3:4');
  source.activate('0:1');
  expect(source.activeChannelId()).toBe('0:1');
});

it('asks once for channels with the same programmes, and for none of locked ones', async () => {
  const { source, isLocked, playlist } = open();
  isLocked.set(true);
  playlist.update((list) => ({ ...list, epgUrls: ['http://tv/guide.xml'] }));
  // Taken under the lock, so the rows are '0:1', '1:2' and '2:4'.
  const request = { channels: source.channels(), fromMs: 1, toMs: 2 };
  const answer = await source.loadPrograms(request);
  // The first two rows share the key 'one', which is sent once. The third has no tvg-id and is
  // asked for by its name.
  expect(bridge.getEpgProgramsForChannels).toHaveBeenCalledWith({
    channelIds: ['one', 'Unnamed in the guide'],
    fromMs: 1,
    toMs: 2,
    sourceUrls: ['http://tv/guide.xml'],
  });
  // The answer is spread over the rows again: both rows with 'one' get the programmes, and the row
  // the host knows nothing about gets an empty list.
  expect(Object.fromEntries(answer)).toEqual({ '0:1': programs.one, '1:2': programs.one, '2:4': [] });
  expect([...(await source.loadCoverage(request))]).toEqual(['0:1', '1:2']);
  // The logos were fetched on the side by `loadPrograms`; nothing here asks for them directly.
  expect(source.channels().map((channel) => source.guideLogoOf(channel))).toEqual([
    'http://logos/one.png',
    'http://logos/one.png',
    null,
  ]);

  const hits = await source.searchPrograms('e');
  // The search also covers the radio and the film, which have no row in the guide, but not the
  // keys 'secret' and 'Night TV' of locked entries.
  expect(bridge.searchEpgPrograms).toHaveBeenCalledWith('e', 20, {
    channelKeys: ['one', 'Unnamed in the guide', 'Radio', 'A Film'],
    sourceUrls: ['http://tv/guide.xml'],
  });
  // The first hit finds its row through the second of its keys, and takes the name from that row.
  // The other matches no row, so it has no channel id and keeps the name that the host gave.
  expect(hits.map(({ program, channelId, channelName }) => [program.title, channelId, channelName])).toEqual([
    ['News', '0:1', 'One'],
    ['Elsewhere', null, 'Other'],
  ]);
});
