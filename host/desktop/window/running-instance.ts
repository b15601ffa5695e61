import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { request as httpRequest } from 'node:http';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import type { AppWindow } from './app-window.ts';

const PATH = '/running-instance';
const VERSION = 'x-tivox-version';
const SHOWN = 204;
const ENDING = 503;
const LONGEST_SILENCE_MS = 2000;

interface Instance {
  address: string;
  key: string;
}

/** Tells later starts through a file in the data folder that the program runs, and how to call its window. */
export class RunningInstance {
  readonly #file: string;
  readonly #version: string;
  readonly #key = randomBytes(32).toString('base64url');
  /** Absent while it opens. */
  window: AppWindow | undefined;
  /** Lets another version of the program take over. Resolves with false when the user doesn't want that. */
  makeWay: () => Promise<boolean> = async () => false;

  constructor(folder: string, version: string) {
    this.#file = fileIn(folder);
    this.#version = version;
  }

  async announce(address: string): Promise<void> {
    const instance: Instance = { address, key: this.#key };
    await writeFile(this.#file, JSON.stringify(instance), { mode: 0o600 });
  }

  async withdraw(): Promise<void> {
    await rm(this.#file, { force: true });
  }

  /** Whether the request came from a later start, and is answered. */
  answers({ url, method, headers }: IncomingMessage, response: ServerResponse): boolean {
    if (url !== PATH || method !== 'POST') return false;
    if (headers.authorization === this.#key) void this.#answer(headers[VERSION] === this.#version, response);
    else response.writeHead(403).end();
    return true;
  }

  async #answer(isSameVersion: boolean, response: ServerResponse): Promise<void> {
    const { window } = this;
    window?.bringToFront().catch(() => {});
    // The user may have to think about it.
    const signOfLife = setInterval(() => response.writeProcessing(), LONGEST_SILENCE_MS / 4);
    const isEnding = window?.isClosing || (!isSameVersion && (await this.makeWay()));
    clearInterval(signOfLife);
    response.writeHead(isEnding ? ENDING : SHOWN, { [VERSION]: this.#version }).end();
  }
}

/**
 * Brings the window of a running instance to the front, or lets one of another version end. `kept`: the user didn't want
 * that, or the version is too old to ask. `absent`: there is none, whatever the file says.
 */
export async function showRunningInstance(
  folder: string,
  version: string,
): Promise<'shown' | 'kept' | 'ending' | 'absent'> {
  try {
    const { address, key } = JSON.parse(await readFile(fileIn(folder), 'utf8')) as Instance;
    const request = httpRequest(new URL(PATH, address), {
      method: 'POST',
      headers: { Authorization: key, [VERSION]: version },
      timeout: LONGEST_SILENCE_MS,
    });
    request.on('timeout', () => request.destroy()).end();
    const [{ statusCode, headers }] = (await once(request, 'response')) as [IncomingMessage];
    request.destroy();
    if (statusCode === SHOWN) return headers[VERSION] === version ? 'shown' : 'kept';
    return statusCode === ENDING ? 'ending' : 'absent';
  } catch {
    return 'absent';
  }
}

function fileIn(folder: string): string {
  return join(folder, 'running.json');
}
