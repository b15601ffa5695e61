import { defineConfig } from 'vitest/config';

/** Tests of the code that runs on Node.js; those of the pages run through `ng test`. */
export default defineConfig({
  test: {
    include: ['common/**/*.test.ts', 'host/**/*.test.ts', 'demo/**/*.test.ts'],
    // Busy machines need their time.
    testTimeout: 60_000,
    expect: { poll: { timeout: 10_000 } },
  },
});
