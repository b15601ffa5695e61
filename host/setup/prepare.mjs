// Runs before the npm scripts and needs no package: installs and builds what is missing, says nothing when all is there.
//   node host/setup/prepare.mjs                  the packages
//   node host/setup/prepare.mjs production       the packages and the pages of that build; also: test, development
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';

const root = join(dirname(fileURLToPath(import.meta.url)), '..', '..');
const own = join(root, '.tivox');
const packages = join(root, 'node_modules');

class Failure extends Error {}

function run(command, args, doing, nodeFolder) {
  const env = { ...process.env };
  if (nodeFolder) env.PATH = nodeFolder + delimiter + env.PATH;
  const { status, error } = spawnSync(command, args, {
    cwd: root,
    env,
    stdio: ['ignore', 'inherit', 'inherit'],
    shell: process.platform === 'win32' && command === 'npm',
  });
  if (error || status !== 0) throw new Failure(`${doing} failed${error ? `: ${error.message}` : ''}`);
}

/** Runs npm with the given Node.js, whichever one started this script. */
function npm(node, args, doing) {
  const cli = process.env.npm_execpath;
  if (cli?.endsWith('.js')) run(node, [cli, ...args], doing, dirname(node));
  else run('npm', args, doing, dirname(node));
}

/** The Node.js that the packages are made for. An older npm leaves out native packages that its own Node.js can't run. */
function suitableNode() {
  const wanted = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8')).packages[
    'node_modules/node'
  ].version;
  const [major, minor] = process.versions.node.split('.').map(Number);
  const [wantedMajor, wantedMinor] = wanted.split('.').map(Number);
  if (major === wantedMajor && minor >= Math.min(wantedMinor, 15)) return process.execPath;

  const folder = join(own, 'node');
  const node = join(
    folder,
    'node_modules',
    'node',
    'bin',
    process.platform === 'win32' ? 'node.exe' : 'node',
  );
  if (!existsSync(node)) {
    console.log(`Tivox: fetching Node.js ${wanted}`);
    mkdirSync(folder, { recursive: true });
    const content = { private: true, dependencies: { node: wanted }, allowScripts: { node: true } };
    writeFileSync(join(folder, 'package.json'), JSON.stringify(content));
    npm(process.execPath, ['install', '--prefix', folder, '--no-audit', '--no-fund'], 'Fetching Node.js');
  }
  return node;
}

function installPackages() {
  const stamp = join(packages, '.tivox-installed');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  const node = suitableNode();
  console.log('Tivox: installing packages');
  npm(node, ['ci', '--no-audit', '--no-fund'], 'Installing the packages');
  writeFileSync(stamp, wanted);
}

/** Changes whenever a file that the pages are built from does. */
function fingerprint(places) {
  const hash = createHash('sha256');
  const visit = (path) => {
    const state = statSync(path);
    if (state.isDirectory()) for (const name of readdirSync(path).sort()) visit(join(path, name));
    else if (!path.endsWith('.test.ts')) hash.update(`${path}\n${state.size}\n${state.mtimeMs}\n`);
  };
  for (const place of places) visit(join(root, place));
  return hash.digest('hex');
}

async function buildPages(build) {
  const folder = join(root, 'dist', build === 'production' ? 'pages' : `pages-${build}`);
  const stamp = join(own, `built-${build}`);
  const wanted = fingerprint([
    'src',
    'common',
    'public',
    '.browserslistrc',
    'angular.json',
    'tsconfig.json',
    'tsconfig.app.json',
    'ngsw-config.json',
    'package-lock.json',
  ]);
  if (existsSync(join(folder, 'index.html')) && existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted)
    return;
  console.log(`Tivox: building the pages${build === 'production' ? '' : ` (${build})`}`);
  rmSync(stamp, { force: true });
  const node = join(packages, 'node', 'bin', process.platform === 'win32' ? 'node.exe' : 'node');
  const cli = join(packages, '@angular', 'cli', 'bin', 'ng.js');
  run(
    node,
    [cli, 'build', '--configuration', build, '--progress', 'false'],
    'Building the pages',
    dirname(node),
  );
  if (build === 'production') await packTexts(folder);
  mkdirSync(own, { recursive: true });
  writeFileSync(stamp, wanted);
}

/** Puts a packed copy beside each text. Packing them so well takes longer than a browser would wait. */
async function packTexts(folder) {
  const texts = readdirSync(folder, { recursive: true }).filter((name) =>
    /\.(?:js|css|json|svg)$/.test(name),
  );
  const pack = promisify(brotliCompress);
  await Promise.all(
    texts.map(async (name) => {
      const path = join(folder, name);
      writeFileSync(`${path}.br`, await pack(readFileSync(path)));
    }),
  );
}

try {
  installPackages();
  for (const build of process.argv.slice(2)) await buildPages(build);
} catch (error) {
  if (!(error instanceof Failure)) throw error;
  console.error(`Tivox: ${error.message}`);
  process.exit(1);
}
