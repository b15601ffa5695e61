/*
 * Checks which channel is watched, what the player gets for it and where it plays, with a small
 * list run through the live page fixture. The tests choose channels by name or step through them,
 * then read the signals of the watched channel. The parental lock, the player setting and the list
 * record are signals that a test sets directly.
 */
import { TestBed } from '@angular/core/testing';
import { describe, expect, it } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import type { VideoPlayer } from '~common/settings/app-settings';
import { ChannelActions } from '~/playlists/store/playlist.actions';
import { M3uChannelSwitch } from './channel-switch';
import { openLivePage } from './live-page-fixture';

/**
 * The order counts, since channels are also chosen by number: One is 1, Two is 2, Three is 3. Two
 * is the only entry in the group "Locked". Three is the DASH entry, with a user agent and a key of
 * its own but no referrer.
 */
const LIST = `#EXTM3U
#EXTINF:-1 group-title="News",One
http://tv/1.m3u8
#EXTINF:-1 group-title="Locked",Two
http://tv/2.m3u8
#EXTINF:-1 group-title="News" tvg-logo="http://tv/3.png",Three
#EXTVLCOPT:http-user-agent=Own
#KODIPROP:inputstream.adaptive.license_key=${'a'.repeat(32)}:${'b'.repeat(32)}
http://tv/3.mpd
#EXTINF:-1,A Film
http://tv/movie/4.mp4
#EXTINF:-1 radio="true",Radio
http://tv/5.mp3`;

it('plays a channel as its entry says, and what that leaves open as its list says', async () => {
  const { live, playlist, watch } = openLivePage(LIST);
  playlist.set({ _id: 'home', userAgent: 'Of the list', referrer: 'http://list/' });
  await watch('One');
  expect(live.playback()).toMatchObject({ isLive: true, userAgent: 'Of the list', referer: 'http://list/' });
  await watch('Three');
  // Headers are settled one by one: Three brings its own user agent, yet still gets the referrer
  // of the list.
  expect(live.playback()).toMatchObject({
    streamUrl: 'http://tv/3.mpd',
    title: 'Three',
    thumbnail: 'http://tv/3.png',
    userAgent: 'Own',
    referer: 'http://list/',
    drm: { supported: true },
  });
  await watch('A Film');
  expect(live.playback()?.isLive).toBe(false);
});

it('goes on when it is chosen again, also after its list has another name, and at a new address', async () => {
  const { live, channels, playlist, watch } = openLivePage(LIST);
  await watch('One');
  // Both are compared by identity below. The same playback object means that the stream was not
  // built anew, while a new request tells the player to start again.
  const [playback, request] = [live.playback(), live.request()];
  playlist.update((record) => ({ ...record, title: 'Another name', recentlyViewed: [] }));
  await watch('One');
  expect(live.playback()).toBe(playback);
  expect(live.request(), 'one that failed or has ended starts again').not.toBe(request);
  // The id is the same but the address is not, and that alone makes the running playback outdated.
  await live.play({ ...channels[0], url: 'http://tv/new' });
  expect(live.playback()?.streamUrl).toBe('http://tv/new');
});

it('plays a past programme where there is an archive', async () => {
  const { live, channels } = openLivePage(LIST);
  // The start is in seconds and appears unchanged as utc in the archive address.
  const program = { title: 'Yesterday', startTimestamp: 1_767_261_600 } as EpgProgram;
  await live.play({ ...channels[0], timeshift: '7' });
  await live.playProgram(program);
  expect(live.playback()).toMatchObject({ title: 'One - Yesterday', isLive: false });
  // The check ends before the value of lutc, which the test does not fix.
  expect(live.playback()?.streamUrl).toContain('http://tv/1.m3u8?utc=1767261600&lutc=');
  await live.returnToLive();
  expect([live.playback()?.streamUrl, live.program()]).toEqual(['http://tv/1.m3u8', null]);
});

// The last column is the player that replaces the chosen one, or null for no replacement. Three
// needs a player that can handle DASH: videojs and mpv give way to html5 in the page, while
// artplayer is named itself. The movie and the radio channel keep their own places even with VLC
// chosen.
it.each<[VideoPlayer, string, string, VideoPlayer | null]>([
  ['videojs', 'One', 'inline', null],
  ['videojs', 'Three', 'inline', 'html5'],
  ['artplayer', 'Three', 'inline', 'artplayer'],
  ['mpv', 'One', 'external', null],
  ['mpv', 'Three', 'inline', 'html5'],
  ['vlc', 'A Film', 'movie', null],
  ['vlc', 'Radio', 'radio', null],
])('with %s "%s" plays at the place %s, in %s', async (name, channel, place, override) => {
  const { live, player, watch } = openLivePage(LIST);
  player.set(name);
  await watch(channel);
  expect([live.place(), live.playerOverride()]).toEqual([place, override]);
});

it('goes on past entries that share an address', async () => {
  const entries = ['One', 'One again', 'Two'].map(
    (name) => `#EXTINF:-1,${name}\nhttp://tv/${name.slice(0, 3)}`,
  );
  const { live, watch } = openLivePage(entries.join('\n'));
  const channels = TestBed.inject(M3uChannelSwitch);
  await watch('One');
  // Stepping wraps at both ends: the third step down goes from Two back to One, and the step up
  // from there lands on Two.
  const names = ['down', 'down', 'down', 'up'].map((direction) => {
    channels.step(direction as 'up' | 'down');
    return live.channel()?.name;
  });
  expect(names).toEqual(['One again', 'Two', 'One', 'Two']);
});

describe('while the parental lock is active', () => {
  it('no key, number or choice leads to a locked channel', async () => {
    const { live, isLocked, watch } = openLivePage(LIST);
    const channels = TestBed.inject(M3uChannelSwitch);
    const name = (): string | undefined => live.channel()?.name;
    isLocked.set(true);
    await watch('One');
    // The step passes over Two, which is locked, and goes from One straight to Three.
    channels.step('down');
    expect(name()).toBe('Three');
    channels.step('up');
    expect(name()).toBe('One');
    // Numbers still count the whole list under the lock: 2 stays with Two and does nothing, and 3
    // means Three instead of moving up a place.
    channels.select(2);
    expect(name()).toBe('One');
    channels.select(3);
    expect(name()).toBe('Three');
    // Choosing a locked channel outright also ends what was playing, here Three.
    await watch('Two');
    expect(live.playback()).toBeNull();
    isLocked.set(false);
    channels.select(2);
    expect(name()).toBe('Two');
  });

  it('a locked channel that plays is stopped, and does not come back with the PIN', async () => {
    const { live, isLocked, watch } = openLivePage(LIST);
    await watch('Two');
    isLocked.set(true);
    // Lets pending effects run while the lock is on. Without this the lock would be off again
    // before they could see it.
    TestBed.tick();
    isLocked.set(false);
    expect(live.channel()).toBeNull();
  });
});

it('has no channels until those of the new source are read', () => {
  const { live, store } = openLivePage(LIST);
  // The store still holds the channels of the list; the loading flag alone is enough to hide them.
  store.dispatch(ChannelActions.setChannelsLoading({ loading: true }));
  expect(live.channels()).toEqual([]);
});
