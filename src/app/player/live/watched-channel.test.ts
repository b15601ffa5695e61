/*
 * Drives a small subclass of the watched channel against stubs for the settings, the parental
 * lock, the player and the notices. The signals below stand for what the user or the app changes
 * from outside, and `state()` sums up in one word or address what the channel has come to.
 * Addresses carry a running number, so an expected `link=3` also proves how many were asked for
 * before. Before each test the signals and the counter are put back and a new instance is
 * injected, since the signals live outside the tests and would carry over.
 */
import { Injectable, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { HistoryGate } from '~/library/history/history-gate';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import { ExternalPlaybackService } from '../external/external-playback.service';
import { type ChannelForm, WatchedChannel } from './watched-channel';

interface Channel {
  id: number;
  form?: ChannelForm;
}
const [one, two]: Channel[] = [{ id: 1 }, { id: 2 }];

/**
 * Part of the session key: another value here makes the key differ from the one at the choice,
 * which counts as leaving the source.
 */
const source = signal('home');
/**
 * `lockedId` is the id of the one channel that is locked; 0 means that the lock is open.
 */
const [playsInPage, opensOnDoubleClick, lockedId] = [signal(true), signal(false), signal(0)];
const windows = signal<{ streamUrl: string }[]>([]);
const openResolvedPlayback = vi.fn(async (_playback: ResolvedPlayback, _hidesNotice: boolean) => undefined);
const notify = vi.fn();
const record = vi.fn();
/** How many addresses were asked for; each is good once. */
let links = 0;
const findStream = vi.fn<(channel: Channel) => Promise<string>>();
const findProgram = vi.fn<(onSearch: () => void) => Promise<string | null>>();

@Injectable()
class TestChannel extends WatchedChannel<Channel> {
  /**
   * Reads the `source` signal, so what depends on the key is computed again when it changes.
   */
  protected sessionKeyOf({ id }: Channel): string {
    return `${source()} ${id}`;
  }
  protected formOf({ form = 'other' }: Channel): ChannelForm {
    return form;
  }
  protected async findStream(channel: Channel): Promise<ResolvedPlayback> {
    // The group bears the channel's id, so the stubbed lock can tell by `place` whether this very
    // channel is locked.
    const place = { source: 'm3u', playlistId: 'home', groupTitle: `${channel.id}` } as const;
    return { streamUrl: await findStream(channel), title: `${channel.id}`, place, portalLink: { cmd: '' } };
  }
  protected findProgram(
    _channel: Channel,
    _program: object,
    { onSearch }: { onSearch: () => void },
  ): Promise<string | null> {
    return findProgram(onSearch);
  }
  protected recorderOf({ id }: Channel): () => Promise<void> {
    // Only hands out the function: `record` stays uncalled until the history confirms that the
    // channel has played.
    return async () => record(id);
  }
  protected lastWatched(): null {
    return null;
  }
}

let live: TestChannel;
/**
 * The order matters: a failure hides the rest, and 'chosen' is left for a channel that waits for a
 * double click, with neither an address nor a search for one.
 */
const state = (): string => {
  if (live.failure()) return `failed: ${live.failure()?.key}`;
  if (live.isStarting()) return 'starting';
  return live.playback()?.streamUrl ?? (live.channel() ? 'chosen' : 'nothing');
};

beforeEach(() => {
  vi.clearAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  links = 0;
  // Counts when it is called, not when it is answered. A call that a test lets reject takes no
  // number.
  findStream.mockImplementation(async ({ id }) => `${id}?link=${++links}`);
  source.set('home');
  playsInPage.set(true);
  opensOnDoubleClick.set(false);
  lockedId.set(0);
  windows.set([]);
  // Any id above 0 makes the lock active, but only the group with that id is locked. So the tests
  // can tell "the lock is closed" from "this channel is withheld".
  const lock = {
    active: () => lockedId() > 0,
    withholdsEverything: () => false,
    isM3uGroupLocked: (_playlistId: string, title: string) => Number(title) === lockedId(),
  };
  TestBed.configureTestingModule({
    providers: [
      TestChannel,
      {
        provide: SettingsStore,
        useValue: { player: signal('videojs'), openStreamOnDoubleClick: opensOnDoubleClick },
      },
      { provide: ParentalLockService, useValue: lock },
      { provide: PORTAL_PLAYER, useValue: { isEmbeddedPlayer: playsInPage, openResolvedPlayback } },
      { provide: ExternalPlaybackService, useValue: { runningSessions: windows } },
      { provide: NoticesService, useValue: { show: notify } },
    ],
  });
  live = TestBed.inject(TestChannel);
});

it('shows the choice at once, ends what played, and plays what was chosen last', async () => {
  await live.play(one);
  // Not awaited, so the second channel is still looked for when the first is chosen again. The
  // calls take links 1, 2 and 3 in turn, and the answer to link 2 comes too late to count.
  const late = live.play(two);
  expect([live.channel(), state()]).toEqual([two, 'starting']);
  await Promise.all([late, live.play(one)]);
  expect([live.channel(), state()]).toEqual([one, '1?link=3']);
});

it('lets a channel play on that is chosen again, and asks again after a refusal', async () => {
  await live.play(one);
  const [playback, request] = [live.playback(), live.request()];
  // A copy with the same id has the same session key, so no new address is asked for. The playback
  // stays the same object, while the request is a new record.
  await live.play({ ...one });
  expect(live.playback()).toBe(playback);
  expect(live.request(), 'what has ended starts again').not.toBe(request);
  // Asks for another address without touching what plays, hence link 2.
  expect((await live.renew()).streamUrl).toBe('1?link=2');

  findStream.mockRejectedValueOnce(new Error('nothing_to_play'));
  await live.play(two);
  expect([live.channel(), state()]).toEqual([two, 'failed: PORTALS.CONTENT_NOT_AVAILABLE']);
  // A failed choice has no live address to go on with, so it starts from the beginning. The
  // refusal took no number, which makes this link 3.
  await live.play(two);
  expect(state()).toBe('2?link=3');
});

it('begins by itself when the network is back, but not what was refused', async () => {
  findStream.mockRejectedValueOnce(new Error('Failed to fetch'));
  await live.play(one);
  expect(state()).toMatch('failed');
  // Only a failure without an answer from the server is tried again. The rejected call was not
  // counted, so the retry gets link 1.
  dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(state()).toBe('1?link=1'));
  findStream.mockRejectedValueOnce(new Error('access_denied'));
  await live.play(two);
  dispatchEvent(new Event('online'));
  // A retry would have replaced the failure with 'starting'.
  expect(state()).toBe('failed: PORTALS.NOT_IN_SUBSCRIPTION');
});

it.each([
  ['the lock closes over it', () => lockedId.set(1), () => lockedId.set(0)],
  ['its source is left', () => source.set('other'), () => source.set('home')],
])('ends when %s, and does not come back', async (_what, end, goBack) => {
  await live.play(one);
  // Locks another group first: an active lock alone must not end a channel whose own group is
  // open.
  lockedId.set(2);
  expect(state()).toBe('1?link=1');
  end();
  expect(state()).toBe('nothing');
  // Lets the effect run that drops the choice for good. Until then the channel is only hidden, and
  // going back would bring it up again.
  TestBed.tick();
  goBack();
  expect(state()).toBe('nothing');
});

it('starts nothing that the lock withholds, also when it closes meanwhile', async () => {
  playsInPage.set(false);
  const starting = live.play(one);
  // No address is known yet, so there is no group to check. An active lock that was open at the
  // choice is then enough to withhold the channel.
  lockedId.set(2);
  expect(state()).toBe('nothing');
  TestBed.tick();
  await starting;
  // Now the lock is closed already at the choice, so the search goes ahead. Its answer names the
  // locked group, and the channel is withheld before a window opens.
  lockedId.set(1);
  await live.play(one);
  expect([state(), openResolvedPlayback.mock.calls]).toEqual(['nothing', []]);
});

// The columns are the form, whether a double click is needed, whether the user asked for the
// window, and how many windows open. Radio and DASH play in the page whatever the other two say.
it.each<[ChannelForm, boolean, boolean, number]>([
  ['other', true, false, 0],
  ['other', true, true, 1],
  ['other', false, false, 1],
  ['radio', false, true, 0],
  ['dash', false, true, 0],
])(
  'with %s, by double click %s, asked for %s it opens %i windows',
  async (form, isDouble, isAsked, opened) => {
    playsInPage.set(false);
    opensOnDoubleClick.set(isDouble);
    const channel = { id: 1, form };
    await live.play(channel, isAsked);
    expect(openResolvedPlayback).toHaveBeenCalledTimes(opened);
    expect(live.channel()).toBe(channel);
    // Portals count what they are asked for.
    expect(links).toBe(form === 'other' ? opened : 1);
  },
);

it('opens a window once for a double click, again when it was closed, and whenever a key asks for it', async () => {
  playsInPage.set(false);
  // The second and third call find the first still starting and return, even the one that asks for
  // a window.
  await Promise.all([live.play(one), live.play(one), live.play(one, true)]);
  expect(openResolvedPlayback).toHaveBeenCalledTimes(1);
  // The running window has the address that was opened last, so a plain choice leaves it alone.
  windows.set([{ streamUrl: '1?link=1' }]);
  await live.play(one);
  expect(openResolvedPlayback).toHaveBeenCalledTimes(1);
  await live.play(one, true);
  // The first address was used up by the first window, so a new one is fetched.
  expect(openResolvedPlayback.mock.lastCall?.[0].streamUrl).toBe('1?link=2');
  windows.set([]);
  await live.play(one);
  expect(openResolvedPlayback).toHaveBeenCalledTimes(3);
});

it('gets into the history once it has played, whatever is open by then', async () => {
  await live.play(one);
  const { sessionKey } = live;
  // Must be read before the source changes: afterwards nothing is current and the signal gives an
  // empty text.
  const key = sessionKey();
  source.set('other');
  TestBed.tick();
  expect(record).not.toHaveBeenCalled();
  // The recorder was fetched at the choice and waits under this key, so it still records channel 1
  // although the watching has ended.
  TestBed.inject(HistoryGate).confirm({ sessionKey: key, streamUrls: [] });
  expect(record.mock.calls).toEqual([[1]]);
});

it('plays an earlier programme, then the channel again, and drops one that is found too late', async () => {
  const program = { title: 'News' } as never;
  await live.play(one);
  findProgram.mockImplementationOnce(async (onSearch) => {
    onSearch();
    // `onSearch` has cleared the playback by now. Were this to fail, the error would be caught as
    // a programme not found, and the expectations after the call would fail instead.
    expect(state()).toBe('starting');
    return 'archive';
  });
  await live.playProgram(program);
  expect(live.playback()).toMatchObject({ streamUrl: 'archive', title: '1 - News', isLive: false });
  await live.returnToLive();
  // The live address was kept while the programme played, so it is still link 1.
  expect([state(), live.program()]).toEqual(['1?link=1', null]);

  // `onSearch` is not called this time, so the channel is never interrupted and just a notice
  // appears.
  findProgram.mockResolvedValueOnce(null);
  await live.playProgram(program);
  expect([notify.mock.lastCall?.[0], state()]).toEqual(['EPG.TIMELINE.CATCHUP_FAILED', '1?link=1']);

  let answer!: (url: string) => void;
  findProgram.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const late = live.playProgram(program);
  // Choosing another channel makes the pending search outdated; its answer is then dropped.
  await live.play(two);
  answer('archive');
  await late;
  expect(state()).toBe('2?link=2');
});
