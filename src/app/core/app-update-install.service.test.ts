import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import type { AppUpdateState } from '~common/bridge/bridge-records';
import { AppUpdateInstallService } from './app-update-install.service';
import { standInHost } from '../../testing/desktop-host';

/**
 * Set when the service subscribes in its constructor, so it can be called only after openPage.
 */
let report: (status: { status: AppUpdateState }) => void;
let isGuarded: boolean;

function openPage(installAppUpdate?: () => Promise<object>): AppUpdateInstallService {
  standInHost({
    installAppUpdate,
    onAppUpdateStatusChange: (listener: typeof report) => {
      report = listener;
      return () => undefined;
    },
  });
  // The host has to stand before this, because the constructor subscribes through the bridge just
  // once.
  const updates = TestBed.inject(AppUpdateInstallService);
  updates.registerUnloadGuard({
    suspendForAppQuit: () => (isGuarded = false),
    resumeAfterAbortedAppQuit: () => (isGuarded = true),
  });
  return updates;
}

beforeEach(() => void (isGuarded = true));

it('lets the program end, and guards again when the host could not install after all', async () => {
  const updates = openPage(() => Promise.resolve({ status: 'downloaded' }));
  await updates.installAppUpdate();
  expect(isGuarded).toBe(false);
  // Only an error ends the pending quit; other reports leave the guard suspended.
  report({ status: 'downloading' });
  expect(isGuarded).toBe(false);
  report({ status: 'error' });
  expect(isGuarded).toBe(true);
});

it('guards again when the installation does not begin', async () => {
  const updates = openPage(() => Promise.resolve({ status: 'idle' }));
  expect(await updates.installAppUpdate()).toEqual({ status: 'idle' });
  expect(isGuarded).toBe(true);
});

it('guards again after a failure, and passes it on', async () => {
  await expect(openPage(() => Promise.reject(new Error('denied'))).installAppUpdate()).rejects.toThrow(
    'denied',
  );
  expect(isGuarded).toBe(true);
});

it('touches nothing where nothing can be installed', async () => {
  expect(await openPage().installAppUpdate()).toBeNull();
  expect(isGuarded).toBe(true);
});
