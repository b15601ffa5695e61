/*
 * Sets up the page that a benchmark visits, either in a launched browser or in the desktop
 * program. Both ways start the servers first and answer the same `Visit`, whose `end` closes the
 * page's program before the servers. `endVisit` serves as the `tearDown` of the measurements.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from '@playwright/test';
import { Desktop } from '../../e2e/support/desktop.ts';
import startServers from '../../e2e/support/start-servers.ts';
import config from '../../playwright.config.ts';

/** A page under test and the provider it may use. */
export interface Visit {
  page: Page;
  /** Where the demo provider answers. */
  demo: string;
  end(): Promise<void>;
}

export async function visitWeb(path = '/'): Promise<Visit> {
  const endServers = await startServers();
  const browser = await chromium.launch(config.use?.launchOptions);
  // `baseURL` stands after the spread, so it wins over one in the config. It lets callers go to
  // plain paths such as `/dev/guide`.
  const page = await browser.newPage({ ...config.use, baseURL: process.env['TIVOX_URL'], bypassCSP: true });
  await page.goto(path);
  const end = async (): Promise<void> => {
    await browser.close();
    endServers();
  };
  return { page, demo: process.env['DEMO_URL'] ?? '', end };
}

/** Its folder can be filled before the program starts. */
export async function visitDesktop(fill?: (folder: string) => Promise<void>): Promise<Visit> {
  const endServers = await startServers();
  const folder = await mkdtemp(join(tmpdir(), 'tivox-bench-'));
  await fill?.(folder);
  const desktop = new Desktop(folder);
  await desktop.start();
  const end = async (): Promise<void> => {
    desktop.host.kill();
    // The folder may only go once the program has ended, since it could still be writing there.
    // The removal is tried again if files are still held.
    await desktop.ended();
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
    endServers();
  };
  return { page: desktop.page, demo: process.env['DEMO_URL'] ?? '', end };
}

export const endVisit = ({ end }: Visit): Promise<void> => end();
