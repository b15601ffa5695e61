/*
 * Runs a host as a child process that can stop and start again on the port it got first. For
 * release 2 it serves an altered copy of the pages, made once in a temporary folder and deleted at
 * the end. The copy gets new file names, and then new digests in its manifest.
 */
import type { ChildProcess } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { cp, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { pagesFolder, root, startProgram } from './start-servers.ts';

/** A host of its own that can be updated and be out of reach, always at the same address. */
export class UpdatedHost {
  address = '';
  #process?: ChildProcess;
  #nextRelease?: string;

  async start(release: 1 | 2): Promise<void> {
    await this.stop();
    if (release === 2) this.#nextRelease ??= await makeNextRelease();
    const pages = this.#nextRelease ?? pagesFolder;
    const port = this.address ? new URL(this.address).port : '0';
    const host = await startProgram(['host/main.ts', '--pages', pages], { TIVOX_PORT: port });
    this.address = host.address;
    this.#process = host.process;
  }

  async stop(): Promise<void> {
    const running = this.#process;
    this.#process = undefined;
    // A process that has ended already can't be killed, so nobody waits for an exit that has
    // passed. Otherwise the wait lets the port go before the next start.
    if (running?.kill()) await once(running, 'exit');
  }

  async end(): Promise<void> {
    await this.stop();
    if (this.#nextRelease) await rm(this.#nextRelease, { recursive: true });
  }
}

/** Files of the program by their kind and a digest of their content. */
const PROGRAM_FILES = /(?<![\w.])((?:chunk|main|styles|worker)-)([\w-]{8})(?=\.(?:js|css)\b)/g;

/** The pages under test with other file names, and a mark on the document. */
async function makeNextRelease(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'tivox-release-'));
  await cp(resolve(root, pagesFolder), folder, { recursive: true });
  // Turns "main-abcd1234.js" into "main-4321dcba.js", in texts and file names alike, so that
  // references still lead to their files.
  const renamed = (text: string): string =>
    text.replace(PROGRAM_FILES, (_, kind: string, digest: string) => kind + [...digest].reverse().join(''));
  for (const name of await readdir(folder)) {
    if (!/\.(?:js|css|html|json)$/.test(name)) continue;
    const text = renamed(await readFile(join(folder, name), 'utf8'));
    await writeFile(join(folder, name), text.replace('<html', '<html data-release="2"'));
    await rename(join(folder, name), join(folder, renamed(name)));
  }
  const list = join(folder, 'ngsw.json');
  const content = JSON.parse(await readFile(list, 'utf8')) as { hashTable: Record<string, string> };
  // The paths here are the new ones already. Digests come after all edits, because Angular's
  // service worker refuses files that don't match them.
  for (const path of Object.keys(content.hashTable)) {
    const file = await readFile(join(folder, path));
    content.hashTable[path] = createHash('sha1').update(file).digest('hex');
  }
  await writeFile(list, JSON.stringify(content));
  return folder;
}
