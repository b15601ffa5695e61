/*
 * Tries `limitConnections` on event emitters, which count who is let in without hundreds of real
 * connections, and on real HTTP servers, which show reading by turns and the end of a connection.
 * In each test it runs once the server has its own connection listener, since it takes that one
 * over.
 */
import { EventEmitter, once } from 'node:events';
import { createServer } from 'node:http';
import type { Server } from 'node:http';
import { connect } from 'node:net';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { expect, it, onTestFinished } from 'vitest';
import { limitConnections } from './limit-connections.ts';

it('closes what one visitor opens beyond his share, and counts a network of IPv6 as one', () => {
  // `limitConnections` hands connections to the first listener it finds, so there has to be one,
  // even if it does nothing.
  const server = new EventEmitter().on('connection', () => {});
  limitConnections(server as Server);
  const open = (remoteAddress: string) => {
    const socket = Object.assign(new EventEmitter(), { remoteAddress, isOpen: true });
    const destroy = () => void (socket.isOpen = false);
    server.emit('connection', Object.assign(socket, { destroy }));
    return socket;
  };
  const countOpen = (address: (index: number) => string) =>
    Array.from({ length: 300 }, (_, index) => open(address(index))).filter(({ isOpen }) => isOpen).length;

  const first = open('8.8.8.8');
  // With `first` that makes 200. The other 101 are destroyed before they are counted.
  expect(countOpen(() => '8.8.8.8')).toBe(199);
  expect(open('8.8.4.4').isOpen).toBe(true);
  // Frees one place: the next connection takes it, and the one after is refused.
  first.emit('close');
  expect([open('8.8.8.8').isOpen, open('8.8.8.8').isOpen]).toEqual([true, false]);
  expect(countOpen((index) => `2a01:5::${index.toString(16)}`)).toBe(200);
  expect(countOpen(() => '192.168.1.2')).toBe(300);
});

it('reads a flood bit by bit, so that others get their turn, and answers who has said all', async () => {
  const server = createServer(async (request, response) => {
    response.setHeader('Connection', 'close').end(`${(await text(request)).length} letters`);
  });
  limitConnections(server);
  onTestFinished(() => void server.close());
  await once(server.listen(0, '127.0.0.1'), 'listening');

  let rounds = 0;
  let round = setImmediate(function count() {
    rounds++;
    round = setImmediate(count);
  });
  // 60,000 chunks of six bytes make about 360,000 bytes, or some 176 pieces of 2048, each waiting
  // for a round. The check below asks for more than about 72.
  const crumbs = `POST / HTTP/1.1\r\nHost: a\r\nTransfer-Encoding: chunked\r\n\r\n${'1\r\na\r\n'.repeat(60_000)}0\r\n\r\n`;
  const visitor = connect((server.address() as AddressInfo).port, '127.0.0.1').end(crumbs);
  expect(await text(visitor)).toContain('60000 letters');
  clearImmediate(round);
  expect(rounds).toBeGreaterThan(crumbs.length / 5000);
});

it('ends a connection after its last answer, also when the visitor leaves it open', async () => {
  const server = createServer((_, response) => response.setHeader('Connection', 'close').end('all'));
  limitConnections(server);
  // Has to come after `limitConnections`, which would remove it. It gets the plain socket, not the
  // wrapper.
  const closed = new Promise((resolve) => server.on('connection', (socket) => socket.once('close', resolve)));
  await once(server.listen(0, '127.0.0.1'), 'listening');
  // With `allowHalfOpen` the visitor doesn't close when the server ends, so `closed` depends on
  // the server destroying its socket.
  const visitor = connect({ port: (server.address() as AddressInfo).port, allowHalfOpen: true });
  onTestFinished(() => void server.close());
  visitor.write('GET / HTTP/1.1\r\nHost: a\r\n\r\n');
  expect(await text(visitor)).toContain('all');
  await closed;
  visitor.destroy();
});
