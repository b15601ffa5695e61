/*
 * Builds the service directly against different hosts and compares three of its flags.
 */
import { expect, it } from 'vitest';
import { RuntimeService } from './runtime.service';
import { standInHost } from '../../../testing/desktop-host';

// The expected flags stand in the order desktop shell, custom window controls, macOS.
it.each([
  ['the web version', undefined, [false, false, false]],
  ['a window with a title bar', { platform: 'linux' }, [true, false, false]],
  ['a window without one', { platform: 'win32', getWindowState: () => undefined }, [true, true, false]],
  ['a Mac', { platform: 'darwin', getWindowState: () => undefined }, [true, false, true]],
])('knows %s', (_name, bridge, expected) => {
  // Must come before the constructor, whose field initialisers read the bridge once.
  if (bridge) standInHost(bridge);
  const { isDesktopShell, usesCustomWindowControls, isMacOS } = new RuntimeService();
  expect([isDesktopShell, usesCustomWindowControls, isMacOS]).toEqual(expected);
});
