import { spawn } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import type { Readable, Writable } from 'node:stream';
import { findBrowser } from '../../setup/find-browser.ts';
import { prepareBrowserPreferences } from './browser-preferences.ts';
import { DevToolsPipe } from './devtools-pipe.ts';

export interface BrowserOptions {
  /** Where Chromium keeps the settings of the pages. */
  profile: string;
  /** Without a window, for tests. */
  headless: boolean;
  /** Lets tests in besides the host; Chromium writes the port into the profile. */
  debuggingPort?: string;
}

export interface Browser {
  process: ChildProcess;
  devTools: DevToolsPipe;
  exited: Promise<unknown>;
}

/** Names the browser to use. Throws with one line for the user when no window can open. */
export function requireBrowser(headless: boolean): string {
  const { DISPLAY, WAYLAND_DISPLAY, TIVOX_BROWSER } = process.env;
  if (process.platform === 'linux' && !headless && !DISPLAY && !WAYLAND_DISPLAY) {
    throw new Error('There is no display to open a window on');
  }
  const program = findBrowser();
  if (!program) {
    throw new Error(
      TIVOX_BROWSER
        ? `TIVOX_BROWSER names no program: ${TIVOX_BROWSER}`
        : 'No Chromium or Chrome was found. Install one, or name the program in TIVOX_BROWSER.',
    );
  }
  return program;
}

/** Starts Chromium with one window that shows `address` and nothing around it. It ends itself when the host dies. */
export function launchBrowser(
  program: string,
  address: string,
  { profile, headless, debuggingPort }: BrowserOptions,
): Browser {
  const isNew = !existsSync(profile);
  prepareBrowserPreferences(profile, address);
  const args = [
    `--app=${address}`,
    `--user-data-dir=${profile}`,
    '--remote-debugging-pipe',
    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    // It tells how to leave the full screen, and need not name the page's address.
    '--disable-features=FullscreenBubbleShowOrigin',
    '--disable-sync',
    // Else the system may ask for the password of its keyring, in which the pages keep nothing.
    '--password-store=basic',
    '--use-mock-keychain',
    // Started by an administrator, it would hand over to another process and end.
    '--do-not-de-elevate',
    // A channel may play as soon as the program starts.
    '--autoplay-policy=no-user-gesture-required',
    ...(process.platform === 'linux' ? ['--ozone-platform-hint=auto'] : []),
    ...(isNew || headless ? ['--window-size=1440,900'] : []),
    ...(headless ? ['--headless', '--disable-gpu'] : []),
    ...(debuggingPort === undefined ? [] : [`--remote-debugging-port=${debuggingPort}`]),
    // Chromium refuses to start as root with it.
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ];
  const child = spawn(program, args, { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] });
  const exited = once(child, 'exit').catch(() => undefined);
  const [, , , commands, messages] = child.stdio;
  return { process: child, devTools: new DevToolsPipe(commands as Writable, messages as Readable), exited };
}
