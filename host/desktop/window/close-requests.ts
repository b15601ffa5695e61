import type { WindowOperations } from '../../../common/bridge/shell-operations.ts';
import type { HostOperations, Push } from '../bridge/host-operation.ts';
import type { AppWindow } from './app-window.ts';

type Operations = Pick<WindowOperations, 'setWindowCloseGuard' | 'confirmWindowClose' | 'cancelWindowClose'>;

/** Until Chromium asks. A download sets out too, and never gets there. */
const LONGEST_DEPARTURE_MS = 2000;

/**
 * Leaves the question about what would be lost to the page. Chromium would ask about unsaved changes too, before the
 * window is closed and before the page is loaded anew; only the first is a request to close.
 */
export class CloseRequests {
  readonly operations: HostOperations<Operations>;
  readonly #push: Push;
  #isArmed = false;
  #requests = 0;
  /** When the page last set out for another document, or for itself anew. */
  #departure = -Infinity;
  /** Another version of the program waits for the answer. */
  #replacement: PromiseWithResolvers<boolean> | undefined;

  constructor(window: AppWindow, push: Push) {
    this.#push = push;
    this.operations = {
      setWindowCloseGuard: (armed) => void (this.#isArmed = armed),
      confirmWindowClose: () => {
        this.#replacement?.resolve(true);
        void window.close();
      },
      cancelWindowClose: () => {
        this.#replacement?.resolve(false);
        this.#replacement = undefined;
      },
    };
    const { page } = window;
    const depart = () => void (this.#departure = performance.now());
    const stay = () => void (this.#departure = -Infinity);
    page.on('Page.frameRequestedNavigation', depart);
    page.on('Page.frameStartedNavigating', depart);
    page.on('Page.frameNavigated', stay);
    page.on('Page.navigatedWithinDocument', stay);
    page.on('Page.javascriptDialogClosed', stay);
    page.on('Page.javascriptDialogOpening', ({ type }: { type: string }) => {
      if (type !== 'beforeunload' || (!this.#isArmed && !window.isClosing)) return;
      page.send('Page.handleJavaScriptDialog', { accept: window.isClosing }).catch(() => {});
      const isDeparture = performance.now() - this.#departure < LONGEST_DEPARTURE_MS;
      if (!window.isClosing && !isDeparture) push('onWindowCloseRequested', ++this.#requests);
    });
  }

  /** Another version of the program was started. True when the user lets this one end. */
  makeWay(): Promise<boolean> {
    this.#replacement ??= Promise.withResolvers();
    this.#push('onReplacementRequested', ++this.#requests);
    return this.#replacement.promise;
  }
}
