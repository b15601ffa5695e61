/*
 * Checks the channel that a collection page watches, with its resolver, archive, player and
 * history replaced by fakes. Each test starts channels through the real class and reads its
 * signals afterwards. They cover quick changes of channel, failures, the history, which waits for
 * a confirmed playback, and past programmes. Shared mocks and signals are set back before each
 * test, ahead of the injection.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { RecentDataService } from '~/library/collections/recent-data.service';
import { HistoryGate } from '~/library/history/history-gate';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';
import { StreamResolver } from '../resolver/stream-resolver.service';
import { CollectionArchive } from './collection-archive';
import { CollectionChannel } from './collection-channel';

/**
 * The id serves as the category too, so locking category 2 would lock just the second channel.
 */
const item = (id: number): UnifiedCollectionItem => ({
  ...{ uid: `xtream::home::${id}`, sourceType: 'xtream', contentType: 'live', playlistId: 'home' },
  ...{ playlistName: 'Home', name: `Channel ${id}`, xtreamId: id, categoryId: id },
});
const [one, two] = [1, 2].map(item);
/**
 * A different address per channel, so the address that plays tells which one won.
 */
const addressOf = ({ xtreamId }: UnifiedCollectionItem) => `http://tv.example/${xtreamId}`;

const resolveLiveDetail = vi.fn();
const openResolvedPlayback = vi.fn(async (_playback: ResolvedPlayback) => undefined);
/**
 * Gives back the same item, which is why the history test can expect exactly that one.
 */
const recordLivePlayback = vi.fn(async (watched: UnifiedCollectionItem) => watched);
const notify = vi.fn();
const find = vi.fn();
/**
 * These stand at module level because the providers below hold on to the signals themselves; a
 * test could change them while the channel is in use.
 */
const [playsInPage, opensOnDoubleClick, lockedId] = [signal(true), signal(false), signal(0)];
const windows = signal<{ streamUrl: string }[]>([]);
let live: CollectionChannel;

beforeEach(() => {
  // Empties the recorded calls but leaves implementations in place, so the resolver's answer is
  // set again below.
  vi.clearAllMocks();
  playsInPage.set(true);
  opensOnDoubleClick.set(false);
  lockedId.set(0);
  windows.set([]);
  resolveLiveDetail.mockImplementation(async (wanted: UnifiedCollectionItem) => ({
    channel: null,
    playback: {
      streamUrl: addressOf(wanted),
      title: wanted.name,
      place: { source: 'xtream', playlistId: 'home', type: 'live', providerCategoryId: wanted.categoryId },
    },
  }));
  // No channel has category 0, so a lockedId of 0 means that nothing is locked.
  const lock = {
    active: () => lockedId() > 0,
    withholdsEverything: () => false,
    isXtreamCategoryLocked: (_playlistId: string, _type: string, id: number) => id === lockedId(),
  };
  TestBed.configureTestingModule({
    providers: [
      CollectionChannel,
      { provide: CollectionArchive, useValue: { find } },
      { provide: StreamResolver, useValue: { resolveLiveDetail } },
      {
        provide: SettingsStore,
        useValue: { player: signal('videojs'), openStreamOnDoubleClick: opensOnDoubleClick },
      },
      { provide: ParentalLockService, useValue: lock },
      { provide: PORTAL_PLAYER, useValue: { isEmbeddedPlayer: playsInPage, openResolvedPlayback } },
      { provide: ExternalPlaybackService, useValue: { runningSessions: windows } },
      { provide: RecentDataService, useValue: { recordLivePlayback } },
      { provide: NoticesService, useValue: { show: notify } },
    ],
  });
  // Comes last, so the channel starts with the signals already set back.
  live = TestBed.inject(CollectionChannel);
});

it('plays what was chosen last, and says why a channel does not play', async () => {
  // Keeps the errors that are logged on purpose out of the test's output.
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // The second play starts before the first has its address, so both lookups are under way at
  // once. The first one must not take over when it ends.
  await Promise.all([live.play(one), live.play(two)]);
  expect(live.playback()?.streamUrl).toBe(addressOf(two));

  // Fails one lookup only; the next goes to the usual answer again. The channel stays chosen, so
  // the page can show the reason beside it.
  resolveLiveDetail.mockRejectedValueOnce(new Error('nothing_to_play'));
  await live.play(one);
  expect([live.uid(), live.failure()?.key]).toEqual([one.uid, 'PORTALS.CONTENT_NOT_AVAILABLE']);
  // Of that the user hears from whoever takes the source off the list.
  resolveLiveDetail.mockRejectedValueOnce(new Error('source_removed'));
  // For this message findStream stops the channel before it throws again, so neither a channel nor
  // a failure is left.
  await live.play(two);
  expect([live.uid(), live.failure()]).toEqual([null, null]);
});

it('records a channel once it has played', async () => {
  const recorded = vi.fn();
  live.recorded$.subscribe(recorded);
  await live.play(one);
  // Finding the address is not enough to enter the history.
  expect(recordLivePlayback).not.toHaveBeenCalled();
  // Stands in for the player's report that the stream runs. The key has to be that of the current
  // session.
  TestBed.inject(HistoryGate).confirm({ sessionKey: live.sessionKey(), streamUrls: [] });
  // The item is sent out only after recordLivePlayback has resolved, which takes a few turns,
  // hence the wait.
  await vi.waitFor(() => expect(recorded).toHaveBeenCalledWith(one));
});

it('plays an earlier programme, then the channel again, and drops one that is found too late', async () => {
  // The archive is a fake that doesn't look into the programme, so a title is enough.
  const program = { title: 'News' } as never;
  await live.play(one);
  find.mockResolvedValueOnce('http://tv.example/archive');
  await live.playProgram(program);
  expect(live.playback()).toMatchObject({ streamUrl: 'http://tv.example/archive', isLive: false });
  // Must bring back the live address and clear the programme, or the page would still show the
  // earlier one as playing.
  await live.returnToLive();
  expect([live.playback()?.streamUrl, live.program()]).toEqual([addressOf(one), null]);

  // Takes the resolve function out of the promise, so the test itself decides when the search
  // ends.
  let answer!: (url: string) => void;
  find.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  // Not awaited here: the search stays open while the channel changes.
  const late = live.playProgram(program);
  await live.play(two);
  // The address for the first channel arrives when the second already plays, so it has to be
  // dropped.
  answer('http://tv.example/archive');
  await late;
  expect(live.playback()?.streamUrl).toBe(addressOf(two));
});
