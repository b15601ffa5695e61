// The programs besides Node.js that the tests use: a browser, and mpv with its library.
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { chromium } from '@playwright/test';
import { findBrowser } from '../host/setup/find-browser.ts';
import { findProgram } from '../host/setup/find-program.ts';

const root = join(import.meta.dirname, '..');
/** Is there after Playwright's browser could not be fetched. */
const refusal = join(root, '.tivox/no-test-browser');
const DAY = 86_400_000;
const SHELL = 'chromium-headless-shell';

/** Playwright's own browser, so that everybody tests with the same; where it can't be fetched, the machine's. */
export function findTestBrowser(): string | undefined {
  return hasOwnBrowser() ? chromium.executablePath() : findBrowser();
}

/**
 * For tests that need no window: a Chromium that can't open one, which takes less than half the processor time.
 * Undefined for Playwright's own, which it finds itself.
 */
export function findPageBrowser(): string | undefined {
  if (hasOwnBrowser()) return undefined;
  return process.env['TIVOX_BROWSER'] ? findBrowser() : (findProgram([SHELL]) ?? findBrowser());
}

/** Installs what is missing, where that is possible without asking anybody. */
export function installTestPrograms(): void {
  const isRefused = existsSync(refusal) && Date.now() - statSync(refusal).mtimeMs < DAY;
  if (!process.env['TIVOX_BROWSER'] && !isRefused) fetchBrowser();
  const missing = [
    ...(findTestBrowser() ? [] : ['chromium']),
    ...(hasOwnBrowser() || process.env['TIVOX_BROWSER'] || findProgram([SHELL]) ? [] : [SHELL]),
    ...(hasMpv() ? [] : ['mpv']),
    ...(hasLibmpv() ? [] : ['libmpv2']),
  ];
  installPackages(missing);
  if (!hasMpv() || !hasLibmpv()) {
    console.log('Tivox: without mpv and libmpv on this machine, the tests that play in them are skipped');
  }
}

const hasOwnBrowser = (): boolean => !process.env['TIVOX_BROWSER'] && existsSync(chromium.executablePath());

/** Does nothing when it is there already. */
function fetchBrowser(): void {
  const isNew = !hasOwnBrowser();
  if (isNew) console.log('Tivox: fetching a browser for the tests');
  if (playwright('install', 'chromium')) {
    if (isNew && canInstallPackages()) playwright('install-deps', 'chromium');
    return;
  }
  console.log('Tivox: it could not be fetched today, so a Chromium of this machine stands in');
  mkdirSync(dirname(refusal), { recursive: true });
  writeFileSync(refusal, '');
}

function playwright(...args: string[]): boolean {
  const cli = join(root, 'node_modules/@playwright/test/cli.js');
  const env = { ...process.env, PLAYWRIGHT_DOWNLOAD_CONNECTION_TIMEOUT: '5000' };
  return spawnSync(process.execPath, [cli, ...args], { env, stdio: 'ignore' }).status === 0;
}

function canInstallPackages(): boolean {
  return process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');
}

/** Not every system has each of them: what is missing then, is said where it is needed. */
function installPackages(names: string[]): void {
  if (names.length === 0 || !canInstallPackages()) return;
  console.log(`Tivox: installing ${names.join(', ')} with the package manager`);
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  const installs = names.map((name) => ['install', '-y', '--no-install-recommends', name]);
  for (const args of [['update'], ...installs]) {
    const { status, stderr } = spawnSync('apt-get', args, { env, encoding: 'utf8' });
    if (status !== 0) console.error(stderr);
  }
}

export const hasMpv = (): boolean => spawnSync('mpv', ['--version']).status === 0;

/** The library, with which the desktop window plays in its page. */
export function hasLibmpv(): boolean {
  const probe = join(root, 'host/desktop/embedded-mpv/probe-libmpv.ts');
  return spawnSync(process.execPath, [probe]).status === 0;
}
