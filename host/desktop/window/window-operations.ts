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

/**
 * Leaves the question about unsaved changes to the page. Chromium would ask too, before the window is
 * closed and before the page is loaded anew; only the first is a request to close.
 */
class CloseGuard {
  isArmed = false;
  #isNavigating = false;
  #requests = 0;

  constructor(window: AppWindow, push: Push) {
    const { page } = window;
    const navigation = (isNavigating: boolean) => () => void (this.#isNavigating = isNavigating);
    page.on('Page.frameRequestedNavigation', navigation(true));
    page.on('Page.frameStartedNavigating', navigation(true));
    page.on('Page.frameStoppedLoading', navigation(false));
    page.on('Page.navigatedWithinDocument', navigation(false));
    page.on('Page.javascriptDialogClosed', navigation(false));
    page.on('Page.javascriptDialogOpening', ({ type }: { type: string }) => {
      if (type !== 'beforeunload' || (!this.isArmed && !window.isClosing)) return;
      const isCloseRequest = !window.isClosing && !this.#isNavigating;
      page.send('Page.handleJavaScriptDialog', { accept: window.isClosing }).catch(() => {});
      if (isCloseRequest) push('onWindowCloseRequested', ++this.#requests);
    });
  }
}
