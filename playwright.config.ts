import { defineConfig } from '@playwright/test';
import { BETWEEN_ACTIONS_MS } from './e2e/support/pace.ts';
import { findPageBrowser, findTestBrowser } from './scripts/test-programs.ts';

/** Is settled once: each process that runs tests reads this file again, and TIVOX_BROWSER is set by then. */
const PAGE_BROWSER = 'TIVOX_PAGE_BROWSER';
process.env[PAGE_BROWSER] ??= findPageBrowser() ?? '';

const browser = findTestBrowser();
if (!browser)
  throw new Error('No Chromium was found for the tests. Install one, or name it in TIVOX_BROWSER.');
// The desktop version opens its window in it too.
process.env['TIVOX_BROWSER'] = browser;

/** Browser tests run against the test build, the real host and the demo provider; see e2e/support. */
export default defineConfig({
  testDir: 'e2e',
  // Slow and busy machines need their time.
  timeout: 180_000,
  expect: { timeout: 30_000 },
  fullyParallel: true,
  workers: '50%',
  forbidOnly: Boolean(process.env['CI']),
  reporter: [['list']],
  globalSetup: './e2e/support/start-servers.ts',
  use: {
    viewport: { width: 1440, height: 900 },
    // Each test would install the whole program; those about that allow it.
    serviceWorkers: 'block',
    launchOptions: {
      slowMo: BETWEEN_ACTIONS_MS,
      executablePath: process.env[PAGE_BROWSER] || undefined,
      args: [
        '--autoplay-policy=no-user-gesture-required',
        '--disable-background-networking',
        '--disable-quic',
        // There is none on such a machine, and imitating one takes as much time as the pages.
        '--disable-gpu',
      ],
    },
    // A trace of each test would double their time: `--trace on` records one.
    screenshot: 'only-on-failure',
  },
});
