/*
 * Checks which streams leave the page, what is sent along with them and when the notice appears.
 * The service runs with a settings signal, a spy for the bridge and a spy for the dialogs, so each
 * test sets the player first and then reads the recorded calls. No window or dialog is really
 * opened.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import { beforeEach, expect, it, vi } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import type { VideoPlayer } from '~common/settings/app-settings';
import { DataService } from '~/core/data/data.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { ExternalPlayerInfoDialogComponent } from './external-player-info-dialog.component';
import { PortalPlayerService } from './portal-player.service';

const player = signal<VideoPlayer>('videojs');
const sendIpcEvent = vi.fn();
const open = vi.fn();
const playback: ResolvedPlayback = {
  streamUrl: 'http://tv.example/7',
  title: 'Seven',
  userAgent: 'Box',
  startTime: 60,
  isLive: false,
  drm: { licenseType: 'com.widevine.alpha', supported: true },
};

let service: PortalPlayerService;
beforeEach(() => {
  // Also drops return values set by a test, such as the resolved session below, and empties
  // `open.mock.calls`, which decides whether a notice counts as open.
  vi.resetAllMocks();
  TestBed.configureTestingModule({
    providers: [
      { provide: DataService, useValue: { sendIpcEvent } },
      { provide: SettingsStore, useValue: { player } },
      { provide: MatDialog, useValue: { open, getDialogById: () => open.mock.calls[0] } },
    ],
  });
  service = TestBed.inject(PortalPlayerService);
});

it.each<[VideoPlayer, boolean, string | undefined]>([
  ['videojs', true, undefined],
  ['embedded-mpv', true, undefined],
  ['mpv', false, 'OPEN_MPV_PLAYER'],
  ['vlc', false, 'OPEN_VLC_PLAYER'],
])('with %s chosen, streams play in the page: %s', async (chosen, isEmbedded, event) => {
  player.set(chosen);
  expect(service.isEmbeddedPlayer()).toBe(isEmbedded);
  await service.openResolvedPlayback(playback);
  // Compares the whole list of events, so an empty list proves that nothing was sent for players
  // inside the page.
  expect(sendIpcEvent.mock.calls.map(([type]) => type as string)).toEqual(event ? [event] : []);
  expect(open).not.toHaveBeenCalled();
});

it('opens the player that was asked for with what it needs, and nothing of protected streams', async () => {
  // The setting differs from the requested player on purpose: the argument decides, not the
  // setting.
  player.set('html5');
  sendIpcEvent.mockResolvedValue({ id: '1' });
  expect(await service.openExternalPlayback(playback, 'vlc')).toEqual({ id: '1' });
  // `toEqual` ignores keys that are undefined, such as the thumbnail, but would fail if `drm` or
  // `isLive` were passed on.
  expect(sendIpcEvent.mock.calls).toEqual([
    ['OPEN_VLC_PLAYER', { url: 'http://tv.example/7', title: 'Seven', 'user-agent': 'Box', startTime: 60 }],
  ]);
});

it('does not wait for the notice, which comes once', async () => {
  player.set('mpv');
  const launch = service.openResolvedPlayback(playback, false);
  // Read before anything is awaited: the launch has gone out already, while the notice still waits
  // for its import.
  expect([sendIpcEvent.mock.calls.length, open.mock.calls.length]).toEqual([1, 0]);
  await launch;
  await vi.waitFor(() => expect(open).toHaveBeenCalledOnce());
  expect(open.mock.lastCall?.[0]).toBe(ExternalPlayerInfoDialogComponent);
  // The faked `getDialogById` now returns the recorded first call, which is truthy, so the notice
  // counts as open.
  await service.openResolvedPlayback(playback, false);
  // The notice comes after the launch.
  await new Promise((resolve) => setTimeout(resolve));
  expect(open).toHaveBeenCalledOnce();
});
