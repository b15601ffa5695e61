// Runs before the npm scripts and needs no package: installs and builds what is missing, says nothing when all is there.
//   node host/setup/prepare.mjs                  the packages
//   node host/setup/prepare.mjs production       the packages and the pages of that build; also: test, development
import { execSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  closeSync,
  existsSync,
  mkdirSync,
  openSync,
  readFileSync,
  readdirSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';

const root = join(dirname(fileURLToPath(import.meta.url)), '..', '..');
const own = join(root, '.tivox');
const packages = join(root, 'node_modules');
const isWindows = process.platform === 'win32';

/** For machines whose own Node.js can't build and run Tivox. Few versions exist for all systems. */
const FETCHED_VERSION = '26.7.0';
const fetchedNode = join(own, `node-${FETCHED_VERSION}`, isWindows ? 'node.exe' : 'node');

class Failure extends Error {}

/** Runs a program with this Node.js. What it prints is shown only when it fails. */
function run(doing, args, cwd = root) {
  const log = join(own, 'setup.log');
  mkdirSync(own, { recursive: true });
  const output = openSync(log, 'w');
  const { status, error } = spawnSync(process.execPath, args, { cwd, stdio: ['ignore', output, output] });
  closeSync(output);
  if (status === 0) return;
  process.stderr.write(readFileSync(log));
  throw new Failure(`${doing} failed${error ? `: ${error.message}` : ''}`);
}

/** Without install scripts: no package needs its own, and any Node.js of the machine would run them. */
function npm(doing, args, cwd) {
  const isCaller = process.env.npm_execpath?.endsWith('npm-cli.js');
  const ask = () => execSync('npm exec -c "node -p process.env.npm_execpath"', { encoding: 'utf8' }).trim();
  const cli = isCaller ? process.env.npm_execpath : ask();
  run(doing, [cli, ...args, '--ignore-scripts', '--no-audit', '--no-fund'], cwd);
}

/** Whether this Node.js can build and run Tivox. One that lies among the packages goes with them. */
function isSuitable() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  return (major >= 26 || (major === 24 && minor >= 15)) && !process.execPath.startsWith(packages);
}

function fetchNode() {
  console.log(`Tivox: fetching Node.js ${FETCHED_VERSION}`);
  const system = `${isWindows ? 'win' : process.platform}-${process.arch}`;
  const name = `${system === 'darwin-arm64' ? 'node-bin' : 'node'}-${system}`;
  const folder = join(own, 'fetched');
  mkdirSync(folder, { recursive: true });
  npm('Fetching Node.js', ['install', '--prefix', folder, `${name}@${FETCHED_VERSION}`], folder);
  mkdirSync(dirname(fetchedNode), { recursive: true });
  renameSync(join(folder, 'node_modules', name, 'bin', basename(fetchedNode)), fetchedNode);
  rmSync(folder, { recursive: true });
}

/** Does the rest with the fetched Node.js. */
function goOnWithFetchedNode() {
  if (!existsSync(fetchedNode)) fetchNode();
  const { status, error } = spawnSync(fetchedNode, process.argv.slice(1), { stdio: 'inherit' });
  if (error) {
    rmSync(fetchedNode);
    throw new Failure("the Node.js from npm doesn't run on this system. Install Node.js 24 or 26 yourself");
  }
  if (status === 0) leadScriptsToFetchedNode();
  process.exit(status ?? 1);
}

/** Scripts start through the Node.js that lies among the packages, if there is one. */
function leadScriptsToFetchedNode() {
  const link = join(packages, '.bin', 'node');
  const target = relative(dirname(link), fetchedNode);
  if (isWindows) return writeFileSync(`${link}.cmd`, `@"%~dp0${target}" %*`);
  rmSync(link, { force: true });
  symlinkSync(target, link);
}

function installPackages() {
  const stamp = join(packages, '.tivox-installed');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  console.log('Tivox: installing packages, which takes about a minute');
  // Windows can't replace the files of a running program.
  npm(`Installing the packages${isWindows ? ', for which Tivox has to be closed,' : ''}`, ['ci']);
  if (existsSync(fetchedNode)) leadScriptsToFetchedNode();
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
    'package.json',
    'package-lock.json',
  ]);
  if (existsSync(join(folder, 'index.html')) && existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted)
    return;
  const name = build === 'production' ? '' : ` (${build})`;
  console.log(`Tivox: building the pages${name}, which takes a minute or two`);
  rmSync(stamp, { force: true });
  const cli = join(packages, '@angular', 'cli', 'bin', 'ng.js');
  run('Building the pages', [cli, 'build', '--configuration', build, '--progress', 'false']);
  if (build === 'production') await packTexts(folder);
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
  if (!isSuitable()) goOnWithFetchedNode();
  installPackages();
  for (const build of process.argv.slice(2)) await buildPages(build);
} catch (error) {
  if (!(error instanceof Failure)) throw error;
  console.error(`Tivox: ${error.message}`);
  process.exit(1);
}
