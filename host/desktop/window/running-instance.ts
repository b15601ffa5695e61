import { randomBytes } from 'node:crypto';
import { readFile, rm, writeFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import type { AppWindow } from './app-window.ts';

const PATH = '/running-instance';
const SHOWN = 204;
const ENDING = 503;

interface Instance {
  address: string;
  key: string;
}

/** Tells later starts through a file in the data folder that the program runs, and how to call its window. */
export class RunningInstance {
  readonly #file: string;
  readonly #key = randomBytes(32).toString('base64url');
  /** Absent while it opens. */
  window: AppWindow | undefined;

  constructor(folder: string) {
    this.#file = fileIn(folder);
  }

  async announce(address: string): Promise<void> {
    const instance: Instance = { address, key: this.#key };
    await writeFile(this.#file, JSON.stringify(instance), { mode: 0o600 });
  }

  async withdraw(): Promise<void> {
    await rm(this.#file, { force: true });
  }

  /** Whether the request came from a later start, and was answered. */
  answers({ url, method, headers }: IncomingMessage, response: ServerResponse): boolean {
    if (url !== PATH || method !== 'POST') return false;
    if (headers.authorization !== this.#key) {
      response.writeHead(403).end();
      return true;
    }
    this.window?.bringToFront().catch(() => {});
    response.writeHead(this.window?.isClosing ? ENDING : SHOWN).end();
    return true;
  }
}

/** Brings the window of a running instance to the front. `absent`: there is none, whatever the file says. */
export async function showRunningInstance(folder: string): Promise<'shown' | 'ending' | 'absent'> {
  try {
    const { address, key } = JSON.parse(await readFile(fileIn(folder), 'utf8')) as Instance;
    const { status } = await fetch(new URL(PATH, address), {
      method: 'POST',
      headers: { Authorization: key },
      signal: AbortSignal.timeout(2000),
    });
    if (status === SHOWN) return 'shown';
    return status === ENDING ? 'ending' : 'absent';
  } catch {
    return 'absent';
  }
}

function fileIn(folder: string): string {
  return join(folder, 'running.json');
}
