import type { DevTools } from './devtools-pipe.ts';
import { launchBrowser, requireBrowser } from './launch-browser.ts';
import type { Browser, BrowserOptions } from './launch-browser.ts';

type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

interface TargetEvent {
  targetInfo: { type: string; targetId: string; url: string };
}

/** The program's window, which shows one page. When it is closed, Chromium ends. */
export class AppWindow {
  /** The page in it. */
  readonly page: DevTools;
  /** Resolves when Chromium has written its profile and is gone. */
  readonly closed: Promise<unknown>;
  /** Nothing holds the window back any more. */
  isClosing = false;
  readonly #browser: DevTools;
  readonly #targetId: string;
  #stateBeforeFullScreen: WindowState = 'normal';

  /** Resolves while the page is still loading, so that it can be prepared. */
  static async open(address: string, options: BrowserOptions): Promise<AppWindow> {
    const program = requireBrowser(options.headless);
    const browser = launchBrowser(program, address, options);
    const targetId = await firstPage(browser);
    if (!targetId) throw new Error(`${program} opens no window`);
    const attached = await browser.devTools
      .session()
      .send<{ sessionId: string }>('Target.attachToTarget', { targetId, flatten: true });
    return new AppWindow(browser, targetId, browser.devTools.session(attached.sessionId), address);
  }

  private constructor({ devTools, exited }: Browser, targetId: string, page: DevTools, address: string) {
    this.page = page;
    this.closed = exited;
    this.#browser = devTools.session();
    this.#targetId = targetId;
    this.#browser.on('Target.targetDestroyed', (destroyed: { targetId: string }) => {
      if (destroyed.targetId !== targetId) return;
      this.isClosing = true;
      // Chromium would stay for windows that were opened from the page, and on macOS without any.
      this.#browser.send('Browser.close').catch(() => {});
    });
    page.on('Page.frameNavigated', ({ frame }: { frame: { parentId?: string; url: string } }) => {
      const hasLeft = !frame.parentId && /^https?:/.test(frame.url) && !frame.url.startsWith(address);
      if (hasLeft) page.send('Page.navigate', { url: address }).catch(() => {});
    });
    // Links lead to other sites in windows of their own. One of ours there would have no bridge.
    const closeSecond = ({ targetInfo: { type, targetId: id, url } }: TargetEvent) => {
      if (type !== 'page' || id === targetId || !url.startsWith(address)) return;
      this.#browser.send('Target.closeTarget', { targetId: id }).catch(() => {});
    };
    this.#browser.on('Target.targetCreated', closeSecond);
    this.#browser.on('Target.targetInfoChanged', closeSecond);
  }

  /** The function runs in every page that the window loads, before the page's own scripts. */
  async runInPages<Args extends unknown[]>(run: (...args: Args) => void, ...args: Args): Promise<void> {
    await this.page.send('Page.enable');
    await this.page.send('Page.addScriptToEvaluateOnNewDocument', {
      source: `(${run})(${args.map((arg) => JSON.stringify(arg)).join()})`,
    });
  }

  async bringToFront(): Promise<void> {
    const { windowState } = await this.#bounds();
    if (windowState === 'minimized') await this.setState('normal');
    await this.page.send('Page.bringToFront');
  }

  async toggleFullScreen(): Promise<void> {
    const { windowState } = await this.#bounds();
    if (windowState === 'fullscreen') return this.setState(this.#stateBeforeFullScreen);
    this.#stateBeforeFullScreen = windowState;
    return this.setState('fullscreen');
  }

  async setState(windowState: WindowState): Promise<void> {
    const { windowId, windowState: previous } = await this.#bounds();
    const set = (state: WindowState) =>
      this.#browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: state } });
    // Chromium knows no way from one of the others to the next.
    if (previous !== 'normal' && windowState !== 'normal') await set('normal');
    await set(windowState);
  }

  /** The page gets the time to save. */
  async close(): Promise<void> {
    this.isClosing = true;
    await this.page.send('Page.close').catch(() => {});
    await this.closed;
  }

  async #bounds(): Promise<{ windowId: number; windowState: WindowState }> {
    const { windowId, bounds } = await this.#browser.send<{
      windowId: number;
      bounds: { windowState?: WindowState };
    }>('Browser.getWindowForTarget', { targetId: this.#targetId });
    return { windowId, windowState: bounds.windowState ?? 'normal' };
  }
}

/** Nothing when Chromium ends without opening one. */
async function firstPage({ devTools, exited }: Browser): Promise<string | undefined> {
  const found = Promise.withResolvers<string>();
  const browser = devTools.session();
  browser.on('Target.targetCreated', ({ targetInfo }: TargetEvent) => {
    if (targetInfo.type === 'page') found.resolve(targetInfo.targetId);
  });
  browser.send('Target.setDiscoverTargets', { discover: true }).catch(() => {});
  return Promise.race([found.promise, exited.then(() => undefined)]);
}
