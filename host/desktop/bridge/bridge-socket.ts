import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { WebSocket } from 'ws';
import type { DesktopPushes, PushName } from '../../../common/bridge/desktop-bridge.ts';
import { toPlainError } from '../../threads/plain-error.ts';
import { FinishedJson } from './host-operation.ts';
import type { OperationTable } from './operation-table.ts';

/** As long as a text can be in V8. */
const LONGEST_MESSAGE = 2 ** 29;
const END_OF_LINE = 10;

/**
 * The one connection with the page. A call comes as a line with its number and operation, then its
 * arguments in JSON, which stay bytes here. Answers and pushes go out in the order in which they happen.
 */
export class BridgeSocket {
  /** Only the page in the program's own window learns it. */
  readonly secret = randomBytes(32).toString('base64url');
  readonly #origin: URL;
  readonly #server = new WebSocketServer({ noServer: true, maxPayload: LONGEST_MESSAGE });
  #page: WebSocket | undefined;

  constructor(origin: string) {
    this.#origin = new URL(origin);
  }

  /** Takes a page's connection, or refuses it. A reloaded page takes the place of the one before. */
  accept(request: IncomingMessage, socket: Duplex, head: Buffer, operations: OperationTable): void {
    if (!this.#isOwnPage(request)) {
      // Nobody else listens for errors here, and the caller may have gone.
      socket.on('error', () => {});
      socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
      return;
    }
    this.#server.handleUpgrade(request, socket, head, (page) => {
      const previous = this.#page;
      this.#page = page;
      if (previous) {
        previous.terminate();
        operations.pageGone();
      }
      page.on('message', (data: Buffer) => void this.#answer(page, data, operations));
      page.on('error', () => page.terminate());
      page.on('close', () => {
        if (this.#page !== page) return;
        this.#page = undefined;
        operations.pageGone();
      });
    });
  }

  push<Name extends PushName>(name: Name, event: DesktopPushes[Name]): void {
    if (this.#page) send(this.#page, JSON.stringify({ push: name, event }));
  }

  /** Other websites can connect too, and may let their own name lead to this machine. */
  #isOwnPage({ headers }: IncomingMessage): boolean {
    const secret = Buffer.from(headers['sec-websocket-protocol'] ?? '');
    const own = Buffer.from(this.secret);
    return (
      headers.host === this.#origin.host &&
      headers.origin === this.#origin.origin &&
      secret.length === own.length &&
      timingSafeEqual(secret, own)
    );
  }

  async #answer(page: WebSocket, data: Buffer, operations: OperationTable): Promise<void> {
    const end = data.indexOf(END_OF_LINE);
    const [number, operation] = data.subarray(0, end).toString().split(' ');
    const call = Number(number);
    // In memory that threads share, so that a whole catalogue is not copied again.
    const args = new Uint8Array(new SharedArrayBuffer(data.length - end - 1));
    args.set(data.subarray(end + 1));
    try {
      const answer = await operations.call(operation, args);
      if (answer instanceof FinishedJson) send(page, `{"call":${call},"answer":`, ...answer.pieces, '}');
      else send(page, JSON.stringify({ call, answer: answer ?? null }));
    } catch (error) {
      send(page, JSON.stringify({ call, error: toPlainError(error) }));
    }
  }
}

/** One message of several pieces, none of them copied. Chromium takes large texts faster as bytes. */
function send(page: WebSocket, ...pieces: (string | Uint8Array)[]): void {
  if (page.readyState !== page.OPEN) return;
  for (const [index, piece] of pieces.entries()) {
    page.send(piece, { binary: true, fin: index === pieces.length - 1 });
  }
}
