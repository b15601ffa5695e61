import { afterEach, describe, expect, it } from 'vitest';
import { RuntimeService } from './runtime.service';

const page = window as { tivoxDesktop?: Record<string, unknown> };
const WINDOW_OPERATIONS = [
  'getWindowState',
  'onWindowStateChange',
  'minimizeWindow',
  'toggleMaximizeWindow',
  'closeWindow',
];

function host(platform: string, operations: string[]): void {
  page.tivoxDesktop = { platform, ...Object.fromEntries(operations.map((name) => [name, () => undefined])) };
}

describe('RuntimeService', () => {
  const runtime = new RuntimeService();
  afterEach(() => delete page.tivoxDesktop);

  it('knows the web version by the missing bridge', () => {
    expect(runtime.isDesktopShell).toBe(false);
    expect(runtime.supportsEpgImport).toBe(false);
    expect(runtime.supportsXtreamSectionNavigation).toBe(true);
  });

  it('answers anew when the bridge appears, and needs every operation of a feature', () => {
    host('linux', ['openInMpv']);
    expect(runtime.isDesktopShell).toBe(true);
    expect(runtime.supportsManagedExternalPlayers).toBe(false);
    host('linux', ['openInMpv', 'openInVlc']);
    expect(runtime.supportsManagedExternalPlayers).toBe(true);
  });

  it.each([
    ['linux', WINDOW_OPERATIONS, true],
    ['win32', WINDOW_OPERATIONS, true],
    ['darwin', WINDOW_OPERATIONS, false],
    ['linux', WINDOW_OPERATIONS.slice(1), false],
  ])('draws its own window buttons on %s with %j: %s', (platform, operations, expected) => {
    host(platform, operations);
    expect(runtime.usesCustomWindowControls).toBe(expected);
  });

  it.each([
    [[], false],
    [['xtreamRequest'], true],
  ])('opens sections of an Xtream account on a host with %j: %s', (operations, expected) => {
    host('linux', operations);
    expect(runtime.supportsXtreamSectionNavigation).toBe(expected);
  });
});
