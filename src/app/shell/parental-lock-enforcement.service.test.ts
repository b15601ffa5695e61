import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngrx/store';
import { beforeEach, expect, it } from 'vitest';
import type { M3uChannel } from '~common/playlists/playlist';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { ChannelActions, PlaylistActions } from '~/playlists/store/playlist.actions';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import { selectActiveChannel } from '~/playlists/store/playlist.selectors';
import { ParentalLockEnforcementService } from './parental-lock-enforcement.service';

const version = signal(0);
let isActive: boolean;
let isBusy: () => boolean;

/** Whether a channel of the group still plays after the lock has closed over "Films" of the playlist `home`. */
function playsOnAfterLocking(group: string): boolean {
  const store = TestBed.inject(Store);
  const playing = store.selectSignal(selectActiveChannel);
  const channel = { id: 'a', group: { title: group } } as M3uChannel;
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
  const lock = {
    version,
    registerBusyProbe: (probe: () => boolean) => (isBusy = probe),
    isM3uGroupLocked: (id: string, title: string) => isActive && id === 'home' && title === 'Films',
  };
  TestBed.configureTestingModule({
    providers: [
      provideStore({ playlistState: playlistReducer }),
      { provide: ParentalLockService, useValue: lock },
    ],
  });
  TestBed.inject(ParentalLockEnforcementService).start();
});

it('ends the channel of a group that is locked now, and no other', () => {
  expect(playsOnAfterLocking('Films')).toBe(false);
  isActive = false;
  expect(playsOnAfterLocking('News')).toBe(true);
});

it('keeps the lock open while something is heard', () => {
  expect(isBusy()).toBe(false);
  const radio = document.body.appendChild(document.createElement('audio'));
  Object.defineProperty(radio, 'paused', { value: false });
  expect(isBusy()).toBe(true);
  radio.remove();
});
