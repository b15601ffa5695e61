/*
 * Drives the remote control from both ends: a fake desktop bridge catches the listeners that the
 * service registers, and the tests call these as a remote device would. The status that the
 * service sends back lands in `status`, and the volume is read from the stored preference.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { RemoteControlCommand, RemoteControlStatus } from '~common/bridge/bridge-records';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';
import { readStoredVolume, storeVolume } from '~/player/controller/player-preferences';
import { openLivePage } from './live-page-fixture';
import { M3uLiveProgrammes } from './live-programmes';
import { M3uLiveRemoteControl } from './live-remote-control';

const LIST = `#EXTM3U
#EXTINF:-1,One
http://tv/1.m3u8
#EXTINF:-1,Two
http://tv/2.m3u8`;

const page = window as { tivoxDesktop?: object };
const program = { title: 'News', start: '20:00', stop: '21:00' };
let press: (command: RemoteControlCommand) => void;
let change: (change: { direction: string }) => void;
let status: Partial<RemoteControlStatus>;

// The stored volume outlives a test, so each one begins at 0.5. The bridge has to be in place
// before `open`, as the service connects in its constructor.
beforeEach(() => {
  storeVolume(0.5);
  page.tivoxDesktop = {
    onChannelChange: (listener: typeof change) => ((change = listener), vi.fn()),
    onRemoteControlCommand: (listener: typeof press) => ((press = listener), vi.fn()),
    updateRemoteControlStatus: (next: RemoteControlStatus) => Promise.resolve(void (status = next)),
  };
});
afterEach(() => {
  // Comes before the bridge is removed: destroying the service sends a last status, which needs
  // the bridge.
  TestBed.resetTestingModule();
  delete page.tivoxDesktop;
});

function open() {
  const opened = openLivePage(LIST, [
    M3uLiveRemoteControl,
    { provide: M3uLiveProgrammes, useValue: { onAir: signal(program) } },
    { provide: ExternalPlaybackService, useValue: { activeSession: signal(null) } },
  ]);
  // Nothing else asks for the service, so it has to be injected to exist. The tick runs the
  // effects, which brings the first status.
  TestBed.inject(M3uLiveRemoteControl);
  TestBed.tick();
  return opened;
}

it('tells the remote control what plays, until the page is left', () => {
  const { watch } = open();
  expect(status.isLiveView).toBe(false);
  watch('Two');
  TestBed.tick();
  // 'Two' is at index 1 of the list, hence number 2.
  expect(status).toMatchObject({
    channelName: 'Two',
    channelNumber: 2,
    epgTitle: 'News',
    supportsVolume: true,
  });
  TestBed.resetTestingModule();
  expect(status.isLiveView).toBe(false);
});

it('changes channel and volume, beginning with the volume that the player has', () => {
  const { live, player, watch } = open();
  // Without a watched channel there is nothing to step from, so none starts.
  change({ direction: 'down' });
  expect(live.channel()).toBeNull();
  watch('One');
  change({ direction: 'down' });
  expect(live.channel()?.name).toBe('Two');
  press({ type: 'channel-select-number', number: 1 });
  expect(live.channel()?.name).toBe('One');

  // Changes the volume past the service, as a player would. From 0.95, one step up would be 1.05
  // and stops at 1; one step down gives 0.9; mute stores 0, and the second toggle brings back 0.9.
  storeVolume(0.95);
  TestBed.tick();
  expect(status.volume).toBe(0.95);
  press({ type: 'volume-up' });
  expect(readStoredVolume()).toBe(1);
  press({ type: 'volume-down' });
  press({ type: 'volume-toggle-mute' });
  expect(readStoredVolume()).toBe(0);
  press({ type: 'volume-toggle-mute' });
  expect(readStoredVolume()).toBe(0.9);
  // An external player takes its volume from elsewhere, so the command leaves the stored 0.9 as it
  // is.
  player.set('mpv');
  press({ type: 'volume-down' });
  expect(readStoredVolume()).toBe(0.9);
});
