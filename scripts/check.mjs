// Checks a part of the program alone, quickly: types, lint, formatting and tests of the given folders or files.
//   npm run check -- src/app/tv common/text
// Pages elsewhere may be broken meanwhile; only what these files import is read.
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { runTool } from './run-tool.mjs';

const root = join(import.meta.dirname, '..');
const places = process.argv.slice(2).map((place) => relative(root, join(process.cwd(), place)));
const missing = places.filter((place) => !existsSync(join(root, place)));
if (places.length === 0 || missing.length > 0) {
  console.error(
    missing.length > 0 ? `not there: ${missing.join(', ')}` : 'usage: npm run check -- FOLDER_OR_FILE...',
  );
  process.exit(2);
}

/**
 * The file lies two folders below the root, hence `../../` before each path. The process id in its
 * name keeps runs at the same time from overwriting each other's. The empty `exclude` replaces an
 * inherited one, which could drop a file that was asked for.
 */
const config = (name, base, include) => {
  const folder = join(root, '.tivox/checks');
  mkdirSync(folder, { recursive: true });
  const file = join(folder, `${name}-${process.pid}.json`);
  writeFileSync(
    file,
    JSON.stringify({
      extends: `../../${base}`,
      include: include.map((path) => `../../${path}`),
      exclude: [],
    }),
  );
  return file;
};

let failed = false;
/**
 * The tool stands before `|| failed`, so it runs even when an earlier one has failed, and one call
 * reports the faults of all.
 */
function run(...tool) {
  console.log(`\n> ${tool.map((word) => relative(root, word) || word).join(' ')}`.slice(0, 300));
  failed = !runTool(...tool) || failed;
}
/** The given files with their tests, and all files of the given folders. */
const wanted = places.flatMap((place) => [place, place.replace(/(?<!\.test)\.ts$/, '.test.ts')]);
/**
 * Tracked files and new ones that aren't ignored. Git still lists a tracked file after its
 * deletion, and a guessed test that doesn't exist matches nothing.
 */
const files = execFileSync('git', ['ls-files', '-co', '--exclude-standard', '--', ...wanted], {
  cwd: root,
  encoding: 'utf8',
})
  .split('\n')
  .filter((file) => file && !file.startsWith('demo/media/') && existsSync(join(root, file)));

// Comes first, since it rewrites the files that the later steps read.
if (files.length > 0) run('prettier', '--write', '--ignore-unknown', '--log-level', 'warn', ...files);
const linted = files.filter((file) => /\.(ts|mjs|html)$/.test(file));
if (linted.length > 0) run('eslint', '--no-warn-ignored', ...linted);
// This check and the next take no paths: they go through all the pages and may report files that
// weren't given.
if (files.some((file) => /\.(ts|scss)$/.test(file))) run('scripts/check-browsers.mjs');
if (files.some((file) => /^(src|common|public)\//.test(file))) run('scripts/check-texts.mjs');

const sources = files.filter((file) => file.endsWith('.ts'));
const isTest = (file) => file.endsWith('.test.ts');
const others = sources.filter((file) => !file.startsWith('src/'));
if (others.length > 0) {
  run('typescript', '-p', config('host', 'tsconfig.host.json', others));
  // Without a file name vitest would run all tests.
  if (others.some(isTest)) run('vitest', 'run', ...others.filter(isTest));
}
const pages = sources.filter((file) => file.startsWith('src/'));
if (pages.length > 0) {
  const tsconfig = config('pages', 'tsconfig.test.json', pages);
  run('@angular/compiler-cli', '-p', tsconfig, '--noEmit');
  // Gives `--include a.test.ts --include b.test.ts`; with none, every test would run.
  const include = pages.filter(isTest).flatMap((file) => ['--include', file]);
  if (include.length > 0)
    run('@angular/cli', 'test', '--watch=false', '--ts-config', relative(root, tsconfig), ...include);
}
process.exit(failed ? 1 : 0);
