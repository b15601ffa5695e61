import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { isIP } from 'node:net';
import type { Socket } from 'node:net';
import { text } from 'node:stream/consumers';
import type { RemoteControlStatus } from '../../../common/bridge/bridge-records.ts';
import { isLocalAddress } from '../../net/local-network.ts';
import { hostNameOf, isOwnRequest } from '../../pages/own-request.ts';
import { readPhoneCommand } from './phone-command.ts';
import type { PhoneCommand } from './phone-command.ts';
import { inLanguageOf } from './phone-texts.ts';

/** Phones notice by its absence that the program cannot be reached. */
const STATUS_EVERY_MS = 5000;
const LONGEST_COMMAND = 200;
/** A browser opens six. */
const MOST_CONNECTIONS_OF_ONE = 12;
const MOST_CONNECTIONS = 500;
/** Faster than anybody presses keys. */
const MOST_KEYS_A_SECOND = 10;
const MOST_KEYS_OF_ALL = 30;
/** With those of a page that loads anew all the time. */
const MOST_REQUESTS_A_SECOND = 30;

const HEADERS = {
  'Cache-Control': 'no-store',
  'Content-Security-Policy': "default-src 'self' 'unsafe-inline'; frame-ancestors 'none'",
  'Referrer-Policy': 'no-referrer',
  'X-Content-Type-Options': 'nosniff',
};

const read = (path: string) => readFileSync(new URL(path, import.meta.url));
const icon = read('../../../public/assets/icons/icon-maskable-512.png');
const withTexts = (type: string, path: string) => {
  const template = read(path).toString();
  return {
    type,
    bodyIn: (acceptLanguage: string): string | Buffer => inLanguageOf(acceptLanguage, template),
  };
};
const FILES = new Map([
  ['/', withTexts('text/html; charset=utf-8', 'phone-page.html')],
  ['/manifest.webmanifest', withTexts('application/manifest+json', 'phone-page.webmanifest')],
  ['/icon.png', { type: 'image/png', bodyIn: () => icon }],
]);

/**
 * Gives phones in the local network a page with the keys of a remote control. There is no login, so it takes nothing
 * but these keys, and tells nothing but what the page shows.
 */
export class PhoneServer {
  readonly #server = createServer(
    {
      maxHeaderSize: 8192,
      headersTimeout: 5000,
      requestTimeout: 5000,
      connectionsCheckingInterval: 1000,
      keepAliveTimeout: 60_000,
    },
    (request, response) => void this.#answer(request, response).catch(() => response.destroy()),
  );
  readonly #onCommand: (command: PhoneCommand) => void;
  readonly #connections = new Map<string, Set<Socket>>();
  readonly #requests = new CountsOfSecond();
  /** Each waits for the next status. */
  readonly #phones = new Set<ServerResponse>();
  #status = '';

  constructor(onCommand: (command: PhoneCommand) => void) {
    this.#onCommand = onCommand;
    this.#server.maxConnections = MOST_CONNECTIONS;
    this.#server.on('connection', (socket) => this.#admit(socket));
  }

  /** Resolves with the port. */
  listen(port: number): Promise<number> {
    return new Promise((resolve, reject) => {
      this.#server.once('error', reject);
      this.#server.listen(port, '0.0.0.0', () => {
        this.#server.off('error', reject);
        const timer = setInterval(() => this.#tellPhones(), STATUS_EVERY_MS);
        this.#server.once('close', () => clearInterval(timer));
        resolve((this.#server.address() as { port: number }).port);
      });
    });
  }

  close(): void {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  show(status: RemoteControlStatus): void {
    this.#status = `data: ${JSON.stringify(status)}\n\n`;
    this.#tellPhones();
  }

  #tellPhones(): void {
    for (const phone of this.#phones) {
      // One that has stopped reading asks again when it wakes.
      if (phone.writableNeedDrain) phone.destroy();
      else phone.write(this.#status);
    }
  }

  /** Who opens too many connections loses the oldest: a phone that was out of reach may have left some behind. */
  #admit(socket: Socket): void {
    const { remoteAddress } = socket;
    if (!remoteAddress || !isLocalAddress(remoteAddress)) return void socket.destroy();
    const own = this.#connections.get(remoteAddress) ?? new Set();
    this.#connections.set(remoteAddress, own.add(socket));
    socket.once('close', () => {
      own.delete(socket);
      if (own.size === 0 && this.#connections.get(remoteAddress) === own) {
        this.#connections.delete(remoteAddress);
      }
    });
    if (own.size <= MOST_CONNECTIONS_OF_ONE) return;
    const [oldest] = own;
    own.delete(oldest);
    oldest.destroy();
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method, url = '', headers, socket } = request;
    if (this.#requests.add(socket.remoteAddress ?? '') > MOST_REQUESTS_A_SECOND) return void socket.destroy();
    for (const [name, value] of Object.entries(HEADERS)) response.setHeader(name, value);
    // A website may let its own name lead to this machine, and would then count as the same origin.
    const name = hostNameOf(headers.host ?? '');
    if (isIP(name) === 0 && name !== 'localhost') return refuse(response, 403);

    const file = FILES.get(url.split('?', 1)[0]);
    if (file) {
      if (method !== 'GET' && method !== 'HEAD') return refuse(response, 405);
      response.writeHead(200, { 'Content-Type': file.type });
      return void response.end(file.bodyIn(headers['accept-language'] ?? ''));
    }
    if (!isOwnRequest(request, { origins: [], loopbackOnly: false })) return refuse(response, 403);
    if (url === '/status') return this.#sendStatus(request, response);
    if (url === '/commands') return this.#takeCommand(request, response);
    refuse(response, 404);
  }

  #sendStatus({ method, headers }: IncomingMessage, response: ServerResponse): void {
    if (method !== 'GET') return refuse(response, 405);
    // Pictures and frames of other sites are asked for without an origin, but never as events.
    if (!headers.accept?.includes('text/event-stream')) return refuse(response, 406);
    response.writeHead(200, { 'Content-Type': 'text/event-stream' });
    response.write(this.#status);
    this.#phones.add(response);
    response.once('close', () => this.#phones.delete(response));
  }

  async #takeCommand(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method, headers } = request;
    if (method !== 'POST') return refuse(response, 405);
    // Forms of other sites can't send it.
    if (headers['content-type'] !== 'application/json') return refuse(response, 415);
    if (!(Number(headers['content-length']) <= LONGEST_COMMAND)) return refuse(response, 413);
    const command = readPhoneCommand(await text(request));
    if (!command) return refuse(response, 400);
    const isTooFast =
      this.#requests.add(`keys ${request.socket.remoteAddress}`) > MOST_KEYS_A_SECOND ||
      this.#requests.add('keys') > MOST_KEYS_OF_ALL;
    if (isTooFast) return refuse(response, 429);
    this.#onCommand(command);
    response.writeHead(204).end();
  }
}

class CountsOfSecond {
  readonly #counts = new Map<string, number>();
  #second = 0;

  add(name: string): number {
    const second = Math.floor(performance.now() / 1000);
    if (second !== this.#second) this.#counts.clear();
    this.#second = second;
    const count = (this.#counts.get(name) ?? 0) + 1;
    this.#counts.set(name, count);
    return count;
  }
}

function refuse(response: ServerResponse, status: number): void {
  // What else the caller sends is not read.
  response.writeHead(status, { Connection: 'close' }).end();
}
