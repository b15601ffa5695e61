// Builds what changes and serves it, backend included:
//   npm run dev                  in the browser
//   npm run dev -- --desktop     in the desktop window
import { spawn } from 'node:child_process';
import { watch } from 'node:fs';
import { join } from 'node:path';
import { endWithNpm } from '../host/end-with-npm.ts';
import { programOf } from './run-tool.mjs';

const root = join(import.meta.dirname, '..');
const pages = 'dist/pages-development';
/** Sources and settings are not those of the Tivox that the developer uses. */
const env = { TIVOX_PORT: '8486', TIVOX_DATA: join(root, '.tivox/data'), ...process.env };

let host;
let isOutdated = false;
function startHost() {
  isOutdated = false;
  host = spawn(process.execPath, ['host/main.ts', '--pages', pages, ...process.argv.slice(2)], {
    cwd: root,
    env,
    stdio: 'inherit',
  });
  host.once('exit', (code) => {
    host = undefined;
    if (isOutdated) startHost();
    // The window was closed. After a failure the next change may help.
    else if (code === 0) process.exit();
  });
}

let timer;
/** Also for new pages, since the host serves them as they were when it started. */
function renewHost() {
  clearTimeout(timer);
  timer = setTimeout(() => {
    isOutdated = true;
    if (host) host.kill();
    else startHost();
  }, 200);
}

console.log('Building the pages, which takes half a minute');
const builder = spawn(
  process.execPath,
  [programOf('@angular/cli'), 'build', '--watch', '--configuration', 'development', '--progress', 'false'],
  { cwd: root, stdio: ['ignore', 'pipe', 'pipe'] },
);
let watcher;
builder.stdout.on('data', (text) => {
  if (!String(text).includes('Output location')) return;
  renewHost();
  watcher ??= watch(join(root, 'host'), { recursive: true }, renewHost);
});
builder.stderr.on('data', (text) => {
  if (!String(text).startsWith('One or more browsers')) process.stderr.write(text);
});

function end() {
  process.exit();
}
process.once('exit', () => [builder, host].forEach((child) => child?.kill()));
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, end);
endWithNpm(end);
