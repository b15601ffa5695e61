import { execFile, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { chromium, type Page } from '@playwright/test';
import type { DesktopBridge } from '../../common/bridge/desktop-bridge.ts';
import { BETWEEN_ACTIONS_MS } from './pace.ts';
import { pagesFolder, root, startProgram } from './start-servers.ts';
import { test as base } from './test.ts';

declare global {
  interface Window {
    tivoxDesktop: DesktopBridge;
  }
}

/** The desktop version with a folder of its own. It can be ended and started again. */
export class Desktop {
  host!: ChildProcess;
  /** The page in its window. */
  page!: Page;
  /** Where the browser of the window lets tests in. */
  browserAddress!: string;
  readonly #folder: string;
  /** Of the first start: the pages keep their settings for one address. */
  #port = '0';

  constructor(folder: string) {
    this.#folder = folder;
  }

  get #environment(): NodeJS.ProcessEnv {
    return { ...process.env, TIVOX_DATA: this.#folder, TIVOX_PORT: this.#port };
  }

  async start(pages = pagesFolder): Promise<void> {
    const portFile = join(this.#folder, 'browser', 'DevToolsActivePort');
    await rm(portFile, { force: true });
    const args = [...argumentsFor(pages), '--remote-debugging-port=0'];
    this.host = (await startProgram(args, this.#environment, /is open/)).process;
    const [port] = (await readFile(portFile, 'utf8')).split('\n');
    this.browserAddress = `http://127.0.0.1:${port}`;
    const browser = await chromium.connectOverCDP(this.browserAddress, { slowMo: BETWEEN_ACTIONS_MS });
    [this.page] = browser.contexts()[0].pages();
    await this.page.waitForURL('http://127.0.0.1:*/**');
    // Until then it makes its storage, and gives the host its own settings.
    await this.page.locator('#initial-splash').waitFor({ state: 'detached' });
    this.#port = new URL(this.page.url()).port;
  }

  /** A second start while the first one runs; resolves with what it says. */
  async startAgain(pages = pagesFolder): Promise<string> {
    const { stdout } = await promisify(execFile)(process.execPath, argumentsFor(pages), {
      cwd: root,
      env: this.#environment,
    });
    return stdout;
  }

  /** Resolves with the exit code. */
  async ended(): Promise<number | null> {
    if (this.host.exitCode === null && this.host.signalCode === null) await once(this.host, 'exit');
    return this.host.exitCode;
  }
}

const argumentsFor = (pages: string): string[] => [
  'host/main.ts',
  '--desktop',
  '--headless',
  '--pages',
  pages,
];

export const test = base.extend<{ desktop: Desktop }>({
  desktop: async ({}, use) => {
    const folder = await mkdtemp(join(tmpdir(), 'tivox-desktop-'));
    const desktop = new Desktop(folder);
    await desktop.start();
    await use(desktop);
    desktop.host.kill();
    await desktop.ended();
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  },
});

export { expect } from '@playwright/test';
