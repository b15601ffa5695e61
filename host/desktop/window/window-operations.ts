import type { PlaylistFileOperations } from '../../../common/bridge/portal-operations.ts';
import type { WindowOperations } from '../../../common/bridge/shell-operations.ts';
import type { HostOperations, Push } from '../bridge/host-operation.ts';
import { CHOSEN_FILES } from '../bridge/page-bridge.ts';
import type { AppWindow } from './app-window.ts';

type Operations = Omit<WindowOperations, 'adjustZoomLevel'> & Pick<PlaylistFileOperations, 'getPathForFile'>;

export function windowOperations(window: AppWindow, push: Push): HostOperations<Operations> {
  const guard = new CloseGuard(window, push);
  return {
    toggleFullScreenWindow: () => window.toggleFullScreen(),
    setWindowCloseGuard: (armed) => void (guard.isArmed = armed),
    confirmWindowClose: () => void window.close(),
    // The window has stayed open anyway.
    cancelWindowClose: () => {},
    getPathForFile: (file) => pathOfFile(window, file),
  };
}

/** A page names a file by a number, and DevTools knows where it lies. */
async function pathOfFile({ page }: AppWindow, file: unknown): Promise<string | null> {
  const { result } = await page.send<{ result: { objectId?: string } }>('Runtime.evaluate', {
    expression: `window[Symbol.for(${JSON.stringify(CHOSEN_FILES)})].get(${Number(file)})`,
  });
  if (!result.objectId) return null;
  const { path } = await page.send<{ path: string }>('DOM.getFileInfo', { objectId: result.objectId });
  return path || null;
}

/** Until Chromium asks. A download sets out too, and never gets there. */
const LONGEST_DEPARTURE_MS = 2000;

/**
 * Leaves the question about unsaved changes to the page. Chromium would ask too, before the window is
 * closed and before the page is loaded anew; only the first is a request to close.
 */
class CloseGuard {
  isArmed = false;
  #requests = 0;
  /** When the page last set out for another document, or for itself anew. */
  #departure = -Infinity;

  constructor(window: AppWindow, push: Push) {
    const { page } = window;
    const depart = () => void (this.#departure = performance.now());
    const stay = () => void (this.#departure = -Infinity);
    page.on('Page.frameRequestedNavigation', depart);
    page.on('Page.frameStartedNavigating', depart);
    page.on('Page.frameNavigated', stay);
    page.on('Page.navigatedWithinDocument', stay);
    page.on('Page.javascriptDialogClosed', stay);
    page.on('Page.javascriptDialogOpening', ({ type }: { type: string }) => {
      if (type !== 'beforeunload' || (!this.isArmed && !window.isClosing)) return;
      page.send('Page.handleJavaScriptDialog', { accept: window.isClosing }).catch(() => {});
      const isDeparture = performance.now() - this.#departure < LONGEST_DEPARTURE_MS;
      if (!window.isClosing && !isDeparture) push('onWindowCloseRequested', ++this.#requests);
    });
  }
}
