// Checks a part of the program alone, quickly: types, lint, formatting and tests of the given folders or files.
//   npm run check -- src/app/tv common/text
// Pages elsewhere may be broken meanwhile; only what these files import is read.
import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { join, relative } from 'node:path';

const root = join(import.meta.dirname, '..');
const places = process.argv.slice(2).map((place) => relative(root, join(process.cwd(), place)));
const missing = places.filter((place) => !existsSync(join(root, place)));
if (places.length === 0 || missing.length > 0) {
  console.error(
    missing.length > 0 ? `not there: ${missing.join(', ')}` : 'usage: npm run check -- FOLDER_OR_FILE...',
  );
  process.exit(2);
}

const pages = places.filter((place) => place.startsWith('src'));
const others = places.filter((place) => !place.startsWith('src'));
const pattern = (place, ending) =>
  statSync(join(root, place)).isDirectory() ? `${place}/**/*${ending}` : place;
const config = (name, base, include, options = {}) => {
  const folder = join(root, '.tivox/checks');
  mkdirSync(folder, { recursive: true });
  const file = join(folder, `${name}-${process.pid}.json`);
  const content = {
    extends: `../../${base}`,
    ...options,
    include: include.map((path) => `../../${path}`),
    exclude: ['../../demo/media'],
  };
  writeFileSync(file, JSON.stringify(content));
  return file;
};

let failed = false;
function run(command, ...args) {
  console.log(`\n> ${command} ${args.map((arg) => relative(root, arg) || arg).join(' ')}`.slice(0, 300));
  const { status } = spawnSync(join(root, 'node_modules/.bin', command), args, {
    cwd: root,
    stdio: 'inherit',
  });
  failed ||= status !== 0;
}
const files = execFileSync('git', ['ls-files', '-co', '--exclude-standard', '--', ...places], {
  cwd: root,
  encoding: 'utf8',
})
  .split('\n')
  .filter((file) => file && existsSync(join(root, file)));
const hasTests = (list) =>
  files.some((file) => file.endsWith('.test.ts') && list.some((place) => file.startsWith(place)));

if (files.length > 0) run('prettier', '--write', '--ignore-unknown', '--log-level', 'warn', ...files);
const linted = files.filter((file) => /\.(ts|mjs|html)$/.test(file));
if (linted.length > 0) run('eslint', '--no-warn-ignored', ...linted);
if (others.length > 0) {
  run(
    'tsc',
    '-p',
    config(
      'host',
      'tsconfig.host.json',
      others.map((place) => pattern(place, '.ts')),
    ),
  );
  if (hasTests(others)) run('vitest', 'run', ...others);
}
if (pages.length > 0) {
  const tsconfig = config(
    'pages',
    'tsconfig.test.json',
    pages.map((place) => pattern(place, '.ts')),
  );
  run('ngc', '-p', tsconfig, '--noEmit');
  if (hasTests(pages)) {
    const include = pages.flatMap((place) => ['--include', pattern(place, '.test.ts')]);
    run('ng', 'test', '--watch=false', '--ts-config', relative(root, tsconfig), ...include);
  }
}
process.exit(failed ? 1 : 0);
