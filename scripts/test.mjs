// Everything that `npm test` checks, cheapest first. `npm test -- unit` runs only the steps whose names match.
import { runTool } from './run-tool.mjs';
import { installTestPrograms } from './test-programs.ts';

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
const chosen = steps.filter(([name]) => wanted.length === 0 || wanted.some((word) => name.includes(word)));
if (chosen.some(([name]) => name.includes('tests'))) installTestPrograms();

const failed = [];
for (const [name, ...tool] of chosen) {
  const started = Date.now();
  console.log(`\n== ${name}`);
  const isPassed = runTool(...tool);
  if (!isPassed) failed.push(name);
  console.log(
    `== ${name}: ${isPassed ? 'passed' : 'FAILED'} after ${((Date.now() - started) / 1000).toFixed(1)} s`,
  );
}
if (failed.length > 0) console.error(`\nFailed: ${failed.join(', ')}`);
process.exit(failed.length > 0 ? 1 : 0);
