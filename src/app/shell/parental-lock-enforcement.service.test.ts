import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngrx/store';
import { beforeEach, expect, it, vi } from 'vitest';
import type { M3uChannel } from '~common/playlists/playlist';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';
import { ChannelActions, PlaylistActions } from '~/playlists/store/playlist.actions';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import { selectActiveChannel } from '~/playlists/store/playlist.selectors';
import { ParentalLockEnforcementService } from './parental-lock-enforcement.service';

const version = signal(0);
const closeSession = vi.fn(() => Promise.resolve());
const activeSession = signal({ id: 'mpv', streamUrl: 'http://tv/a' });
let isActive: boolean;
let isBusy: () => boolean;

/** Whether a channel of the group still plays after the lock has closed over "Films" of the playlist `home`. */
function playsOnAfterLocking(group: string): boolean {
  const store = TestBed.inject(Store);
  const playing = store.selectSignal(selectActiveChannel);
  const channel = { id: 'a', url: 'http://tv/a', group: { title: group } } as M3uChannel;
  store.dispatch(PlaylistActions.setActivePlaylist({ playlistId: 'home' }));
  store.dispatch(ChannelActions.setActiveChannelSuccess({ channel }));
  TestBed.tick();
  expect(playing()).not.toBeNull();
  isActive = true;
  version.update((number) => number + 1);
  TestBed.tick();
  return playing() !== null;
}

beforeEach(() => {
  isActive = false;
  closeSession.mockClear();
  const lock = {
    version,
    registerBusyProbe: (probe: () => boolean) => (isBusy = probe),
    isM3uGroupLocked: (id: string, title: string) => isActive && id === 'home' && title === 'Films',
  };
  TestBed.configureTestingModule({
    providers: [
      provideStore({ playlistState: playlistReducer }),
      { provide: ParentalLockService, useValue: lock },
      { provide: ExternalPlaybackService, useValue: { activeSession, closeSession } },
    ],
  });
  TestBed.inject(ParentalLockEnforcementService).start();
});

it('ends the channel of a group that is locked now, and no other', () => {
  expect(playsOnAfterLocking('Films')).toBe(false);
  isActive = false;
  expect(playsOnAfterLocking('News')).toBe(true);
});

it('closes the window in which mpv or VLC play a locked channel, and no other', () => {
  playsOnAfterLocking('Films');
  expect(closeSession).toHaveBeenCalledTimes(1);
  activeSession.set({ id: 'mpv', streamUrl: 'http://elsewhere/film' });
  isActive = false;
  playsOnAfterLocking('Films');
  expect(closeSession).toHaveBeenCalledTimes(1);
});

it('keeps the lock open while something is heard', () => {
  expect(isBusy()).toBe(false);
  const radio = document.body.appendChild(document.createElement('audio'));
  Object.defineProperty(radio, 'paused', { value: false });
  expect(isBusy()).toBe(true);
  radio.remove();
});
