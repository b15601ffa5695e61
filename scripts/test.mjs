// Everything that `npm test` checks, cheapest first. `npm test -- unit` runs only the steps whose names match.
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { installTestPrograms } from './test-programs.ts';

const root = join(import.meta.dirname, '..');
const bin = (name) => join(root, 'node_modules/.bin', name);
const steps = [
  ['formatting', 'prettier', '--check', '--log-level', 'warn', '.'],
  ['lint', 'eslint', '.'],
  ['folders', 'depcruise', 'src', 'common', 'host', 'demo'],
  ['texts', 'node', 'scripts/check-texts.mjs'],
  ['older browsers', 'node', 'scripts/check-browsers.mjs'],
  ['types of the host', 'tsc', '-p', 'tsconfig.host.json'],
  ['unit tests of common code and host', 'vitest', 'run'],
  ['unit tests of the pages', 'ng', 'test', '--watch=false'],
  ['browser tests', 'playwright', 'test'],
];

const wanted = process.argv.slice(2);
const chosen = steps.filter(([name]) => wanted.length === 0 || wanted.some((word) => name.includes(word)));
if (chosen.some(([name]) => name.includes('tests'))) installTestPrograms();

const failed = [];
for (const [name, command, ...args] of chosen) {
  const started = Date.now();
  console.log(`\n== ${name}`);
  const { status } = spawnSync(bin(command), args, { cwd: root, stdio: 'inherit' });
  if (status !== 0) failed.push(name);
  console.log(
    `== ${name}: ${status === 0 ? 'passed' : 'FAILED'} after ${((Date.now() - started) / 1000).toFixed(1)} s`,
  );
}
if (failed.length > 0) console.error(`\nFailed: ${failed.join(', ')}`);
process.exit(failed.length > 0 ? 1 : 0);
