import { configDefaults, defineConfig } from 'vitest/config';

/** Tests of the code that runs on Node.js; those of the pages run through `ng test`. */
export default defineConfig({
  test: {
    include: ['common/**/*.test.ts', 'host/**/*.test.ts', 'demo/**/*.test.ts'],
    // Their players are shell scripts.
    exclude: [
      ...configDefaults.exclude,
      ...(process.platform === 'win32' ? ['host/desktop/players/{player,vlc}-process.test.ts'] : []),
    ],
    // Busy machines need their time.
    testTimeout: 180_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 60_000 } },
    // Where threads start and end all the time, V8 may crash while it optimises the WebAssembly that strips types.
    execArgv: ['--wasm-wrapper-tiering-budget=1000000000'],
  },
});
