import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { WebSocketServer } from 'ws';
import type { FrameSize } from './mpv-messages.ts';

/** Each frame begins with its width and height. Its length keeps the pixels aligned as mpv likes them. */
export const HEAD_BYTES = 64;
/** Fewer would drop pictures whenever something else is busy, more would make them late. */
const MOST_UNDERWAY = 3;

interface Frame extends FrameSize {
  bytes: Uint8Array;
}

/**
 * Gives frames to the page as one endless answer. The page says over a socket which ones it has drawn: without that, a
 * slow one would see them seconds late.
 */
export class FrameServer {
  readonly #secret = randomBytes(32).toString('base64url');
  readonly #server = createServer((request, response) => this.#accept(request.url, response));
  #page: ServerResponse | undefined;
  #frames: Frame[] = [];
  #underway = 0;
  readonly #onRoom: () => void;

  /** `onRoom` is called when the page can take a frame again. */
  constructor(onRoom: () => void) {
    this.#onRoom = onRoom;
    new WebSocketServer({ server: this.#server, path: `/${this.#secret}` }).on('connection', (socket) => {
      socket.on('error', () => socket.terminate());
      socket.on('message', () => {
        if (this.#underway > 0) this.#underway--;
        this.#onRoom();
      });
    });
  }

  /** Resolves with the address, which only the program's own page learns. */
  async listen(): Promise<string> {
    this.#server.listen(0, '127.0.0.1');
    await once(this.#server, 'listening');
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}/${this.#secret}`;
  }

  get hasRoom(): boolean {
    return this.#page !== undefined && this.#underway < MOST_UNDERWAY;
  }

  send(size: FrameSize, draw: (pixels: Uint8Array) => void): void {
    const { bytes } = this.#nextFrame(size);
    draw(bytes.subarray(HEAD_BYTES));
    this.#page?.write(bytes);
    this.#underway++;
  }

  /** In the memory of the oldest one, which the page has drawn by now. */
  #nextFrame({ width, height }: FrameSize): Frame {
    if (this.#frames[0]?.width !== width || this.#frames[0].height !== height) {
      this.#frames = Array.from({ length: MOST_UNDERWAY }, () => {
        const bytes = new Uint8Array(HEAD_BYTES + width * height * 4);
        new Uint32Array(bytes.buffer).set([width, height]);
        return { bytes, width, height };
      });
    }
    const [oldest, ...others] = this.#frames;
    this.#frames = [...others, oldest];
    return oldest;
  }

  #accept(path: string | undefined, response: ServerResponse): void {
    if (path !== `/${this.#secret}`) {
      response.writeHead(403).end();
      return;
    }
    const headers = { 'Access-Control-Allow-Origin': '*', 'Cache-Control': 'no-store' };
    response.writeHead(200, headers).flushHeaders();
    // The next player takes the place of the one before.
    this.#page?.destroy();
    this.#page = response;
    // What the one before has not read may still lie in the old memory.
    this.#frames = [];
    this.#underway = 0;
    response.on('close', () => {
      if (this.#page === response) this.#page = undefined;
    });
    this.#onRoom();
  }
}
