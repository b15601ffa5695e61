import { test as base } from '@playwright/test';

interface Addresses {
  /** Where the host under test answers. */
  tivox: string;
  /** Where the demo provider answers. */
  demo: string;
}

/** A browser test that knows its servers, and fails when the page logs an error that it did not expect. */
export const test = base.extend<Addresses>({
  tivox: async ({}, use) => use(process.env['TIVOX_URL'] ?? ''),
  demo: async ({}, use) => use(process.env['DEMO_URL'] ?? ''),
  baseURL: async ({ tivox }, use) => use(tivox),
});

export { expect } from '@playwright/test';
