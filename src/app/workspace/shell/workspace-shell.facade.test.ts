/*
 * Checks the facade's parental lock switch and its dealings with the external player, with fakes
 * for the services around it. open() starts the frame at /workspace/sources and takes the facade
 * from the same injector, so a navigation by the facade shows in the router that open() returns.
 * The session and lock signals live outside the tests and keep what the last test set; between
 * tests the recorded mock calls are cleared, not the signals.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_EXTERNAL_PLAYBACK } from '~/library/portal-tokens';
import { WORKSPACE_SHELL_ACTIONS } from '~/navigation/workspace-frame';
import { openFrame } from '../../../testing/workspace-frame';
import { WorkspaceHeaderService } from '../header/workspace-header.service';
import { XtreamImportStateService } from '../imports/xtream-import-state.service';
import { CommandPaletteService } from '../palette/command-palette.service';
import { WorkspaceSearchService } from '../search/workspace-search.service';
import { WorkspaceShellFacade } from './workspace-shell.facade';

/**
 * Serves as both visibleSession and activeSession, so a test sets what plays in one place.
 */
const session = signal<ExternalPlayerSession | null>(null);
const playback = { visibleSession: session, activeSession: session, closeSession: vi.fn() };
const lock = { enabled: signal(false), unlocked: signal(false), lock: vi.fn(), requestUnlock: vi.fn() };

async function open() {
  const provide = (token: unknown, useValue: unknown) => ({ provide: token, useValue });
  // Empty objects are enough for services that the facade merely stores while it is built. Their
  // members are read later, by methods and computed values that these tests don't call.
  const frame = await openFrame('/workspace/sources', {
    providers: [
      WorkspaceShellFacade,
      provide(WorkspaceSearchService, {}),
      provide(WorkspaceHeaderService, {}),
      provide(XtreamImportStateService, {}),
      provide(CommandPaletteService, {}),
      provide(WORKSPACE_SHELL_ACTIONS, {}),
      provide(ParentalLockService, lock),
      provide(PORTAL_EXTERNAL_PLAYBACK, playback),
    ],
  });
  return { ...frame, facade: TestBed.inject(WorkspaceShellFacade) };
}

beforeEach(() => vi.clearAllMocks());
// Puts console.warn back after the test that silences it.
afterEach(() => vi.restoreAllMocks());

it('locks at once and asks before it unlocks', async () => {
  const { facade } = await open();
  expect(facade.parentalLockState()).toBe('off');
  lock.enabled.set(true);
  expect(facade.parentalLockState()).toBe('locked');
  facade.toggleParentalLock();
  // Counts are [requestUnlock, lock]. The fake request changes nothing, so the test itself sets
  // unlocked next.
  expect([lock.requestUnlock.mock.calls.length, lock.lock.mock.calls.length]).toEqual([1, 0]);
  lock.unlocked.set(true);
  expect(facade.parentalLockState()).toBe('unlocked');
  facade.toggleParentalLock();
  expect([lock.requestUnlock.mock.calls.length, lock.lock.mock.calls.length]).toEqual([1, 1]);
});

describe('the player in the other window', () => {
  const sessionOf = (playlistId: string): ExternalPlayerSession =>
    ({
      id: '1',
      contentInfo: { playlistId, contentXtreamId: 1, contentType: 'vod' },
    }) as ExternalPlayerSession;

  // The first three ids lead to three kinds of provider. The last matches no source, so the
  // address stays where open() began.
  it.each([
    ['x', '/workspace/xtreams/x'],
    ['s', '/workspace/stalker/s'],
    ['m', '/workspace/playlists/m'],
    ['deleted', '/workspace/sources'],
  ])('leads to its source %s', async (id, url) => {
    const { facade, router } = await open();
    session.set(sessionOf(id));
    facade.openActiveExternalSessionTarget();
    // The facade doesn't hand out the promise of the navigation, so the address is polled.
    await vi.waitFor(() => expect(router.url).toBe(url));
  });

  it('may fail to close', async () => {
    const { facade } = await open();
    vi.spyOn(console, 'warn').mockReturnValue();
    // The rejection has to end inside the facade, and the caller still gets a promise that
    // resolves.
    playback.closeSession.mockRejectedValue(new Error('gone'));
    await expect(facade.closeActiveExternalSession()).resolves.toBeUndefined();
  });
});
