// Everything that `npm test` checks, cheapest first. `npm test -- unit` runs only the steps whose names match.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { programOf } from './run-tool.mjs';
import { installTestPrograms } from './test-programs.ts';

/**
 * Each entry is a title, the name that `programOf` resolves, and the arguments for it. A name that
 * ends in `.mjs` is a script below the root; another is a package in `node_modules`.
 */
const steps = [
  ['formatting', 'prettier', '--check', '--log-level', 'warn', '.'],
  ['lint', 'eslint', '.'],
  ['folders', 'dependency-cruiser', 'src', 'common', 'host', 'demo'],
  ['texts', 'scripts/check-texts.mjs'],
  ['older browsers', 'scripts/check-browsers.mjs'],
  ['types of the host', 'typescript', '-p', 'tsconfig.host.json'],
  ['unit tests of common code and host', 'vitest', 'run'],
  ['unit tests of the pages', '@angular/cli', 'test', '--watch=false'],
  ['browser tests', '@playwright/test', 'test'],
];

const wanted = process.argv.slice(2);
/**
 * Words are matched as parts of the titles, and one match is enough: `unit` picks both steps with
 * unit tests. Without words every step runs.
 */
const chosen = steps.filter(([name]) => wanted.length === 0 || wanted.some((word) => name.includes(word)));
// The title decides here: a step that needs the browser or mpv must have `tests` in it.
if (chosen.some(([name]) => name.includes('tests'))) installTestPrograms();

const root = join(import.meta.dirname, '..');
const failed = [];
for (const [name, ...tool] of chosen) {
  const started = Date.now();
  console.log(`\n== ${name}`);
  const { isPassed, end } = await run(...tool);
  // A failure doesn't stop the loop, so one run tells about all chosen steps.
  if (!isPassed) failed.push({ name, end });
  console.log(
    `== ${name}: ${isPassed ? 'passed' : 'FAILED'} after ${((Date.now() - started) / 1000).toFixed(1)} s`,
  );
}
for (const { name, end } of failed) console.error(`\n== ${name} FAILED, as said above:\n${end}`);
process.exitCode = failed.length > 0 ? 1 : 0;

/** With the end of what the tool says: there it tells what failed, and the steps after it would bury that. */
async function run(name, ...args) {
  // Tools often drop colours when they write into a pipe, as here. A `FORCE_COLOR` from outside
  // comes later in the object and wins.
  const env = process.stdout.isTTY ? { FORCE_COLOR: '1', ...process.env } : process.env;
  const tool = spawn(process.execPath, [programOf(name), ...args], {
    cwd: root,
    env,
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  let end = '';
  for (const output of ['stdout', 'stderr']) {
    tool[output].on('data', (part) => {
      process[output].write(part);
      end = (end + part).slice(-5000);
    });
  }
  // `close` comes after both pipes have ended, so `end` is complete. A tool ended by a signal has
  // the code null and counts as failed.
  const [code] = await once(tool, 'close');
  return { isPassed: code === 0, end };
}
