import { beforeEach, expect, it, vi } from 'vitest';
import type { ChannelChange, RemoteControlCommand, RemoteControlStatus } from '~common/bridge/bridge-records';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { openLivePage } from './live-page-fixture';
import { standInHost } from '../../../testing/desktop-host';

const updateRemoteControlStatus = vi.fn<(status: RemoteControlStatus) => Promise<void>>(
  async () => undefined,
);
let step: (change: ChannelChange) => void;
let run: (command: RemoteControlCommand) => void;

beforeEach(() => {
  standInHost({
    updateRemoteControlStatus,
    // Keeps the page's listener, so that a test can send a channel change itself.
    onChannelChange: (listener: typeof step) => {
      step = listener;
      return () => undefined;
    },
    onRemoteControlCommand: (listener: typeof run) => {
      run = listener;
      return () => undefined;
    },
  });
});

it('lets a remote control walk the list in which the last channel was chosen', async () => {
  const { live, store, switcher, channels, lockedIds } = await openLivePage();
  const watched = async (): Promise<string | undefined> => {
    // A timer runs after the promises already due, so a channel just started can settle before it
    // is read.
    await new Promise((resolve) => setTimeout(resolve));
    return live.channel()?.title;
  };
  store.setSelectedCategory(1);
  switcher.play(channels[0]);
  await watched();
  // The list shown meanwhile doesn't matter.
  store.setSelectedCategory(2);
  expect(switcher.canReveal()).toBe(true);
  step({ direction: 'down' });
  expect(await watched()).toBe('Channel 2');
  // Runs pending effects, so that the status has reached the host.
  TestBed.tick();
  expect(updateRemoteControlStatus.mock.lastCall?.[0]).toMatchObject({
    channelName: 'Channel 2',
    channelNumber: 2,
  });
  step({ direction: 'down' });
  expect(await watched()).toBe('Channel 10');
  for (const number of [2, 3, 0]) run({ type: 'channel-select-number', number });
  expect(await watched()).toBe('Channel 2');

  // With a channel of the grid comes the list of its category.
  store.setSelectedCategory(null);
  switcher.play(channels[0]);
  await watched();
  // The same order as in category 1, although no category was selected when playback began.
  for (const next of ['Channel 2', 'Channel 10']) {
    step({ direction: 'down' });
    expect(await watched()).toBe(next);
  }

  switcher.play(channels[2], channels);
  await watched();
  // What is hidden or locked by now is passed over.
  lockedIds.set([10]);
  // Channel id 10 was locked after the list had been captured, so the step lands on Channel 3.
  step({ direction: 'down' });
  expect(await watched()).toBe('Channel 3');
});

it('leaves the results of a search as they are, and leads from there to the channel that plays', async () => {
  const { live, store, switcher, channels } = await openLivePage();
  await TestBed.inject(Router).navigateByUrl('/?q=channel');
  switcher.play(channels[0]);
  await vi.waitFor(() => expect(live.channel()).toBe(channels[0]));
  expect(store.selectedCategoryId()).toBeNull();
  // The second time its address is there already.
  for (const elsewhere of [2, 2]) {
    store.setSelectedCategory(elsewhere);
    // The first call takes the search out of the address. The second finds the address unchanged
    // and must still bring category 1 back.
    await switcher.reveal();
    expect(store.selectedCategoryId()).toBe(1);
  }
});
