/*
 * Runs a `BridgeSocket` behind a real HTTP server on a loopback port and talks to it with
 * WebSocket clients and bare TCP connections. The server, the bridge and the `pageGone` mock are
 * shared by the tests, so calls of the mock add up from one test to the next. An operation's name
 * leads through the table to one of the small functions below, whose result or error comes back as
 * a message.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { connect as connectPlainly } from 'node:net';
import type { AddressInfo } from 'node:net';
import { setImmediate as turn } from 'node:timers/promises';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { WebSocket } from 'ws';
import { BridgeSocket } from './bridge-socket.ts';
import { FinishedJson } from './host-operation.ts';

const server = createServer();
let origin: string;
let bridge: BridgeSocket;
const pageGone = vi.fn();

const operations: Record<string, () => unknown> = {
  report() {
    // The answer waits for a turn of the event loop, so this push has to reach the page before it.
    bridge.push('onWindowCloseRequested', 1);
    return turn('done');
  },
  // Only the three pieces together are JSON, so the page can read them only if they arrive as one
  // message.
  portal: () => new FinishedJson(Buffer.from('{"payload":'), Buffer.from('["ö"]'), Buffer.from('}')),
  nothing: () => undefined,
  fail() {
    // The test below expects exactly name, message and status, so the extra property must not
    // reach the page.
    throw Object.assign(new Error('Forbidden'), { status: 403, name: 'RequestFailure', secret: 'x' });
  },
};

beforeAll(async () => {
  // Port 0 lets the system choose a free port. It is known only once the server listens, and the
  // bridge compares Host and Origin with it.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  bridge = new BridgeSocket(origin);
  const table = { operations: [], pushes: [], pageGone, call: (name: string) => operations[name]() };
  server.on('upgrade', (request, socket, head) => bridge.accept(request, socket, head, table));
});
afterAll(() => void server.close());

/**
 * The secret travels as the subprotocol, where the bridge looks for it. Its default is read at
 * each call, after `beforeAll` has made the bridge.
 */
function connect(headers: { Origin?: string; Host?: string } = {}, secret = bridge.secret): WebSocket {
  return new WebSocket(`${origin}/bridge`, secret, { headers: { Origin: origin, ...headers } });
}

it('takes calls from its own page only', async () => {
  const { port } = new URL(origin);
  const refused = [
    connect({}, 'guessed'),
    connect({ Origin: 'http://evil.test' }),
    connect({ Origin: `http://localhost:${port}` }),
    // A website whose name leads to this machine.
    connect({ Host: `evil.test:${port}`, Origin: `http://evil.test:${port}` }),
    new WebSocket(`${origin}/bridge`, { headers: { Origin: origin } }),
    new WebSocket(`${origin}/bridge`, bridge.secret),
  ];
  for (const socket of refused) {
    const [error] = await once(socket, 'error');
    expect((error as Error).message).toContain('403');
  }
});

it('answers in the order in which things happen, and ends what a page that has gone waited for', async () => {
  const page = connect();
  await once(page, 'open');
  const messages: unknown[] = [];
  page.on('message', (data) => messages.push(JSON.parse(String(data))));
  const calls = ['report', 'portal', 'nothing', 'fail'];
  for (const [index, name] of calls.entries()) page.send(`${index} ${name}\n[]`);
  // Four calls give five messages, because `report` also pushes.
  await expect.poll(() => messages.length).toBe(5);

  const at = (part: object) =>
    messages.findIndex((message) => expect.objectContaining(part).asymmetricMatch(message));
  expect(at({ push: 'onWindowCloseRequested', event: 1 })).toBeLessThan(at({ call: 0, answer: 'done' }));
  expect(messages).toContainEqual({ call: 1, answer: { payload: ['ö'] } });
  // JSON would drop an `undefined` answer, so the page gets null.
  expect(messages).toContainEqual({ call: 2, answer: null });
  const error = { name: 'RequestFailure', message: 'Forbidden', status: 403 };
  expect(messages).toContainEqual({ call: 3, error });

  // The new connection takes the old one's place. When the old one closes it is no longer the
  // current page, so `pageGone` is not called a second time.
  const reloaded = connect();
  await once(reloaded, 'open');
  await once(page, 'close');
  expect(pageGone).toHaveBeenCalledOnce();
  reloaded.send('7 nothing\n[]');
  const [answer] = await once(reloaded, 'message');
  expect(String(answer)).toBe('{"call":7,"answer":null}');
  reloaded.close();
});

it('does not mind callers that hang up before they are refused', async () => {
  const { port } = new URL(origin);
  // A reset may come before or after the refusal is written, hence many tries. A socket error that
  // nobody listens for would end this process.
  for (let count = 0; count < 20; count++) {
    const caller = connectPlainly(Number(port));
    await once(caller, 'connect');
    caller.write(
      'GET /bridge HTTP/1.1\r\nHost: evil.test\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n',
    );
    await turn();
    caller.resetAndDestroy();
  }
  const page = connect();
  await once(page, 'open');
  page.close();
});
