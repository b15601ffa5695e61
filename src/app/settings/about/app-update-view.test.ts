/*
 * Checks what the update view offers for typical states, each given as a few changes to one
 * installed program that is up to date.
 */
import { expect, it } from 'vitest';
import type { AppUpdateStatus } from '~common/bridge/bridge-records';
import { appUpdateView } from './app-update-view';

const installed: AppUpdateStatus = {
  status: 'not-available',
  channel: 'stable',
  currentVersion: '1.2.0',
  supportedSelfUpdate: true,
};

// Each row gives a name, the changed fields, the chosen channel and the expected part of the view.
// In the last row channel and choice are both 'stable' while the verdict is from 'nightly', so
// nothing is pending but the other channel's result is retained.
it.each<[string, Partial<AppUpdateStatus>, 'stable' | 'nightly', object]>([
  ['nothing to do', {}, 'stable', { canCheck: false, canDownload: false, canShowNotes: true }],
  ['another channel chosen', {}, 'nightly', { isChannelPending: true, canCheck: true }],
  [
    'a newer version',
    { status: 'available', latestVersion: '1.3.0' },
    'stable',
    { canDownload: true, version: '1.3.0' },
  ],
  [
    'one that it can only name',
    { status: 'available', supportedSelfUpdate: false },
    'stable',
    { canDownload: false },
  ],
  ['on its way', { status: 'downloading' }, 'nightly', { canCheck: false, isBusy: true }],
  ['ready', { status: 'downloaded' }, 'stable', { canInstall: true, canDownload: false }],
  ['found on the channel before', { verdictChannel: 'nightly' }, 'stable', { isOtherChannelRetained: true }],
])('shows %s', (_, update, chosen, expected) => {
  expect(appUpdateView({ ...installed, ...update }, chosen)).toMatchObject(expected);
});
