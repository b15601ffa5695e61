/*
 * Runs the real enforcement service against a fake lock and a fake player service, both built on
 * the signals below. The tests change these signals and call TestBed.tick(), which lets the
 * service's effect run, then look at the calls of closeSession. A second test asks the busy probe
 * that the service hands to the lock.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { ContentPlace } from '~common/content-place';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { ExternalPlaybackService } from '~/player/external/external-playback.service';
import { ParentalLockEnforcementService } from './parental-lock-enforcement.service';

const version = signal(0);
const closeSession = vi.fn((_session: ExternalPlayerSession) => Promise.resolve());
const runningSessions = signal<ExternalPlayerSession[]>([]);
const isActive = signal(false);
/**
 * Caught when start() registers its probe, which gives the tests a way to the private check.
 */
let isBusy: () => boolean;

/**
 * Effects don't run when a signal is set; without the tick the expectations would come too early.
 */
function closeLock(): void {
  isActive.set(true);
  version.update((number) => number + 1);
  TestBed.tick();
}

/**
 * Counts as playing unless the status is replaced. Without a place nothing tells what it plays, as
 * with 'address' below.
 */
const session = (id: string, place?: ContentPlace): ExternalPlayerSession => ({
  ...{ id, place, player: 'mpv', status: 'playing', canClose: true },
  ...{ streamUrl: `http://tv/${id}`, updatedAt: '' },
});
const groupOf = (playlistId: string, groupTitle: string): ContentPlace => ({
  source: 'm3u',
  playlistId,
  groupTitle,
});

beforeEach(() => {
  isActive.set(false);
  runningSessions.set([]);
  closeSession.mockClear();
  // Locks just the group 'Films' of playlist 'home' and movie category 7, and these only while
  // isActive is true.
  const lock = {
    version,
    active: isActive,
    withholdsEverything: () => false,
    registerBusyProbe: (probe: () => boolean) => (isBusy = probe),
    isM3uGroupLocked: (id: string, title: string) => isActive() && id === 'home' && title === 'Films',
    // Places say 'movie' but this compares 'movies', so the test also covers the translation
    // between the two.
    isXtreamCategoryLocked: (_id: string, type: string, category: number) =>
      isActive() && type === 'movies' && category === 7,
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: ParentalLockService, useValue: lock },
      { provide: ExternalPlaybackService, useValue: { runningSessions, closeSession } },
    ],
  });
  // Comes after the providers are set, since the service takes them when it is created.
  TestBed.inject(ParentalLockEnforcementService).start();
});

it('closes every mpv and VLC that plays something locked, and no other', () => {
  const film = { source: 'xtream', playlistId: 'account', type: 'movie' } as const;
  runningSessions.set([
    session('channel', groupOf('home', 'Films')),
    session('film', { ...film, providerCategoryId: 7 }),
    session('other film', { ...film, providerCategoryId: 8 }),
    session('news', groupOf('home', 'News')),
    session('address'),
  ]);
  const closed = (): string[] => closeSession.mock.calls.map(([{ id }]) => id);
  TestBed.tick();
  // The effect has run once by now, with the lock open, and closed nothing.
  expect(closed()).toEqual([]);
  closeLock();
  expect(closed()).toEqual(['channel', 'film']);
  // The lock is already closed here, so the change of sessions alone must wake the effect. Earlier
  // calls stay recorded, hence three ids.
  runningSessions.set([session('late', groupOf('home', 'Films'))]);
  TestBed.tick();
  expect(closed()).toEqual(['channel', 'film', 'late']);
});

it('keeps the lock open while something plays, in the page or outside', () => {
  expect(isBusy()).toBe(false);
  const radio = document.body.appendChild(document.createElement('audio'));
  // Nothing really plays in the test page, so an own property hides the inherited 'paused', which
  // would be true.
  Object.defineProperty(radio, 'paused', { value: false });
  expect(isBusy()).toBe(true);
  radio.remove();
  runningSessions.set([session('film')]);
  expect(isBusy()).toBe(true);
  // A player that failed still has a session but no longer keeps the lock open.
  runningSessions.set([{ ...session('film'), status: 'error' }]);
  expect(isBusy()).toBe(false);
});
