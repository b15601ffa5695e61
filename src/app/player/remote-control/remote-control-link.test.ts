import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { ChannelChange, RemoteControlCommand, RemoteControlStatus } from '~common/bridge/bridge-records';
import { testProgram } from '~/core/epg/test-program';
import { SettingsStore } from '~/core/settings/settings.store';
import { readStoredVolume, storeVolume } from '../controller/player-preferences';
import { ExternalPlaybackService } from '../external/external-playback.service';
import { connectRemoteControl } from './remote-control-link';
import { standInHost } from '../../../testing/desktop-host';

let press: (command: RemoteControlCommand) => void;
let change: (change: ChannelChange) => void;
let status: RemoteControlStatus;

beforeEach(() => {
  // The stored volume outlasts a test, so each begins from the same one.
  storeVolume(0.5);
  standInHost({
    onChannelChange: (listener: typeof change) => ((change = listener), vi.fn()),
    onRemoteControlCommand: (listener: typeof press) => ((press = listener), vi.fn()),
    updateRemoteControlStatus: (next: RemoteControlStatus) => Promise.resolve(void (status = next)),
  });
});

function connect() {
  const [portal, playsInPage] = [signal<'m3u' | undefined>(undefined), signal(true)];
  const [step, select] = [vi.fn(), vi.fn()];
  TestBed.configureTestingModule({
    providers: [
      { provide: SettingsStore, useValue: { resolvedEpgOffsetMinutes: signal(60) } },
      { provide: ExternalPlaybackService, useValue: { activeSession: signal(null) } },
    ],
  });
  // The programme starts at 20:00 UTC; with the offset of 60 minutes set above, the status has to
  // say 21:00.
  const programmes = {
    channelName: signal('Two'),
    playing: signal(testProgram('2027-01-01T20:00:00Z', '2027-01-01T21:00:00Z')),
  };
  TestBed.runInInjectionContext(() =>
    connectRemoteControl({ portal, number: () => 2, programmes, playsInPage, step, select }),
  );
  // Runs the effect that reports, without which status would still be unset.
  TestBed.tick();
  return { portal, playsInPage, step, select };
}

it('tells the remote control what plays, as the page shows it, until the page is left', () => {
  const { portal } = connect();
  expect(status.isLiveView).toBe(false);
  portal.set('m3u');
  TestBed.tick();
  expect(status).toMatchObject({
    ...{ channelName: 'Two', channelNumber: 2, supportsVolume: true },
    ...{ epgTitle: 'News', epgStart: '2027-01-01T21:00:00.000Z', epgEnd: '2027-01-01T22:00:00.000Z' },
  });
  // Destroys the injector that the link was made in, and its onDestroy callback reports the idle
  // status.
  TestBed.resetTestingModule();
  expect(status.isLiveView).toBe(false);
});

it('changes channel and volume, beginning with the volume that the player has', () => {
  const { portal, playsInPage, step, select } = connect();
  change({ direction: 'down' });
  expect(step).toHaveBeenCalledExactlyOnceWith('down');
  // Works although no portal is set yet: a channel number is handled before the check that volume
  // is supported.
  press({ type: 'channel-select-number', number: 7 });
  expect(select).toHaveBeenCalledExactlyOnceWith(7);

  portal.set('m3u');
  storeVolume(0.95);
  TestBed.tick();
  expect(status.volume).toBe(0.95);
  // 0.95 and a step of 0.1 make 1.05, which is cut to 1. The next step down gives 0.9, the volume
  // that unmuting has to bring back.
  press({ type: 'volume-up' });
  expect(readStoredVolume()).toBe(1);
  press({ type: 'volume-down' });
  press({ type: 'volume-toggle-mute' });
  expect(readStoredVolume()).toBe(0);
  press({ type: 'volume-toggle-mute' });
  expect(readStoredVolume()).toBe(0.9);
  playsInPage.set(false);
  // Needs no tick, as the command reads the computed status itself and finds the volume
  // unsupported.
  press({ type: 'volume-down' });
  expect(readStoredVolume()).toBe(0.9);
});
