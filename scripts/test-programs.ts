// The programs besides Node.js that the tests use: a browser, and mpv.
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { chromium } from '@playwright/test';
import { findBrowser } from '../host/setup/find-browser.ts';

const root = join(import.meta.dirname, '..');
/** Is there after Playwright's browser could not be fetched. */
const refusal = join(root, '.tivox/no-test-browser');
const DAY = 86_400_000;

/** Playwright's own browser, so that everybody tests with the same; where it can't be fetched, the machine's. */
export function findTestBrowser(): string | undefined {
  const own = chromium.executablePath();
  return !process.env['TIVOX_BROWSER'] && existsSync(own) ? own : findBrowser();
}

/** Installs what is missing, where that is possible without asking anybody. */
export function installTestPrograms(): void {
  const isRefused = existsSync(refusal) && Date.now() - statSync(refusal).mtimeMs < DAY;
  if (!process.env['TIVOX_BROWSER'] && !existsSync(chromium.executablePath()) && !isRefused) fetchBrowser();
  if (!findTestBrowser()) installPackage('chromium');
  if (!hasMpv()) installPackage('mpv');
  if (!hasMpv()) console.log('Tivox: without mpv on this machine, the tests that play in it are skipped');
}

function fetchBrowser(): void {
  console.log('Tivox: fetching a browser for the tests');
  if (playwright('install', '--no-shell', 'chromium')) {
    if (canInstallPackages()) playwright('install-deps', 'chromium');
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

function installPackage(name: string): void {
  if (!canInstallPackages()) return;
  console.log(`Tivox: installing ${name} with the package manager`);
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  for (const args of [['update'], ['install', '-y', '--no-install-recommends', name]]) {
    const { status, stderr } = spawnSync('apt-get', args, { env, encoding: 'utf8' });
    if (status !== 0) return console.error(stderr);
  }
}

export const hasMpv = (): boolean => spawnSync('mpv', ['--version']).status === 0;
