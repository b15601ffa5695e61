import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { open } from 'node:fs/promises';
import type { FileHandle } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { codeOf } from '../downloads/file-place.ts';
import { JoinedStream } from './joined-stream.ts';

/** How long the sender may take for the last bytes. */
const LONGEST_END_MS = 1500;
/** On a full disk this much makes room for the note that it is full. */
const LEFT_FREE = 700 * 188;

/** A file that a player sends over a local connection, in one or several streams. */
export class RecordingFile {
  readonly path: string;
  /** Called once when nothing more can be written. */
  onFailure: (error: Error) => void = () => {};
  #size = 0;
  readonly #file: FileHandle;
  readonly #secret = randomBytes(32).toString('base64url');
  readonly #stream = new JoinedStream();
  /** A recording takes hours, which is longer than the usual limit for one request. */
  readonly #server = createServer({ requestTimeout: 0 }, (request, response) => {
    if (request.url === `/${this.#secret}.ts`)
      this.#received = this.#received.then(() => this.#receive(request, response));
    else response.writeHead(403).end();
  });
  #received: Promise<void> = Promise.resolve();
  #failure: Error | undefined;

  /** With a name that no other file in the folder has, and none for which `isTaken`. */
  static async create(
    folder: string,
    stem: string,
    isTaken: (path: string) => boolean,
  ): Promise<RecordingFile> {
    for (let number = 1; ; number++) {
      const path = join(folder, `${stem}${number > 1 ? ` (${number})` : ''}.ts`);
      if (isTaken(path)) continue;
      try {
        const file = new RecordingFile(path, await open(path, 'wx'));
        await once(file.#server.listen(0, '127.0.0.1'), 'listening');
        return file;
      } catch (error) {
        if (codeOf(error) !== 'EEXIST') throw error;
      }
    }
  }

  private constructor(path: string, file: FileHandle) {
    this.path = path;
    this.#file = file;
  }

  /** Where to send MPEG transport streams. */
  get address(): string {
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}/${this.#secret}.ts`;
  }

  get size(): number {
    return this.#size;
  }

  /** Resolves when all that was sent lies in the file. */
  async close(): Promise<void> {
    const timer = setTimeout(() => this.#server.closeAllConnections(), LONGEST_END_MS);
    await this.#received;
    clearTimeout(timer);
    this.#server.close();
    this.#server.closeAllConnections();
    await this.#file.close();
  }

  async #receive(request: IncomingMessage, response: ServerResponse): Promise<void> {
    this.#stream.beginNext();
    try {
      for await (const data of request) await this.#write(this.#stream.add(data as Buffer));
    } catch {
      // The player has gone; what it has sent is there.
    }
    response.end();
  }

  async #write(packets: Buffer): Promise<void> {
    if (this.#failure) return;
    try {
      await this.#file.appendFile(packets);
      this.#size += packets.length;
    } catch (error) {
      this.#failure = error as Error;
      this.#size = Math.max(0, this.#size - LEFT_FREE);
      await this.#file.truncate(this.#size).catch(() => {});
      this.onFailure(this.#failure);
    }
  }
}
