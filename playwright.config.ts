import { defineConfig } from '@playwright/test';

/** Browser tests run against the test build, the real host and the demo provider; see e2e/support. */
export default defineConfig({
  testDir: 'e2e',
  timeout: 60_000,
  expect: { timeout: 10_000 },
  fullyParallel: true,
  workers: 4,
  forbidOnly: Boolean(process.env['CI']),
  // Many tests play real streams; a second try tells a busy machine from a fault, and the report says 'flaky'.
  retries: process.env['CI'] ? 2 : 0,
  reporter: [['list']],
  globalSetup: './e2e/support/start-servers.ts',
  use: {
    viewport: { width: 1440, height: 900 },
    launchOptions: {
      executablePath: process.env['TIVOX_BROWSER'],
      args: [
        '--autoplay-policy=no-user-gesture-required',
        '--disable-background-networking',
        '--disable-quic',
      ],
    },
    trace: 'retain-on-failure',
  },
});
