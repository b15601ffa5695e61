/*
 * Puts a fake desktop bridge on `window` and takes it away again.
 */
import type { DesktopBridge, LeftOut } from '~common/bridge/desktop-bridge';

const page = window as { tivoxDesktop?: unknown };
/**
 * As a `Record` over `LeftOut`, this fails to compile when a name is missing.
 */
const LEFT_OUT: Record<LeftOut, true> = {
  checkForAppUpdate: true,
  downloadAppUpdate: true,
  installAppUpdate: true,
  getAppUpdateReleaseNotes: true,
  getWindowState: true,
  minimizeWindow: true,
  toggleMaximizeWindow: true,
  closeWindow: true,
  onWindowStateChange: true,
  adjustZoomLevel: true,
  setPlaybackKeepAwake: true,
};

/** Lets the page run in the desktop window until the test ends. What is not given answers nothing. */
export function standInHost(given: Partial<Record<keyof DesktopBridge, unknown>> = {}): void {
  const nothing = () => Promise.resolve();
  const subscribe = () => () => undefined;
  page.tivoxDesktop = new Proxy(given, {
    get: (_, name: keyof DesktopBridge) => {
      // Names that are left out read as undefined unless given, so the page can find them absent.
      // Other names starting with `on` return an unsubscribe function, the rest a promise.
      if (name in given || name in LEFT_OUT) return given[name];
      return name.startsWith('on') ? subscribe : nothing;
    },
  });
}

export function removeHost(): void {
  delete page.tivoxDesktop;
}
