import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

const root = join(import.meta.dirname, '..');

/** Runs the program of a package, or a script of ours, and says whether it succeeded. */
export function runTool(name, ...args) {
  return (
    spawnSync(process.execPath, [programOf(name), ...args], { cwd: root, stdio: 'inherit' }).status === 0
  );
}

/** Windows can't start what lies in `node_modules/.bin` for it. */
export function programOf(name) {
  if (name.endsWith('.mjs')) return join(root, name);
  const folder = join(root, 'node_modules', name);
  const { bin } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  return join(folder, typeof bin === 'string' ? bin : Object.values(bin)[0]);
}
