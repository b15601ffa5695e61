/*
 * Tests how the backend shares the host between visitors: that a stalled reader is cut off, that
 * visitors are told apart by forwarded names only behind a proxy, and that the shared memory ends
 * the largest request first. The first test runs real servers and sockets, and the other two call
 * the classes directly.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { IncomingMessage } from 'node:http';
import { connect } from 'node:net';
import type { AddressInfo, Server } from 'node:net';
import { expect, it, onTestFinished, vi } from 'vitest';
import { readHostOptions } from '../host-options.ts';
import { AnswerMemory, VisitorMemory } from '../net/request-memory.ts';
import { ParseThread } from '../threads/parse-thread.ts';
import { createBackend } from './backend-server.ts';
import { toTargetId } from './provider-target.ts';
import { Visitors } from './visitors.ts';

/**
 * Port 0 lets the system choose a free port, so tests can run side by side; the server is closed
 * when the test ends.
 */
async function start(server: Server): Promise<number> {
  onTestFinished(() => void server.close());
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return (server.address() as AddressInfo).port;
}

it('lets go of an answer that nobody reads', async () => {
  const parseThread = new ParseThread();
  onTestFinished(() => parseThread.end());
  const answer = JSON.stringify('a'.repeat(30_000_000));
  const provider = await start(createServer((_, response) => response.end(answer)));
  const port = await start(createServer(createBackend('', readHostOptions([], {}), parseThread)));
  // Only the timeouts are faked, so the sockets go on working in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());

  const reader = connect(port, '127.0.0.1');
  const targetId = toTargetId(new URL(`http://127.0.0.1:${provider}`));
  reader.write(`GET /xtream?targetId=${targetId} HTTP/1.1\r\nHost: 127.0.0.1\r\n\r\n`);
  await once(reader, 'data');
  // Once the reader stops, the buffers on the way fill up and the server cannot finish its step of
  // the answer.
  reader.pause();
  // As long as the server's limit for one step, so its timer fires now and destroys the response.
  vi.advanceTimersByTime(30_000);
  reader.resume();
  await once(reader, 'close');
  expect(reader.bytesRead).toBeLessThan(answer.length);
});

it.each([
  [{}, false],
  [{ TIVOX_ORIGINS: 'https://tv.test' }, true],
])('believes the names of visitors only where there is a proxy: %o', (environment, believes) => {
  const visitors = new Visitors(readHostOptions([], environment), new ParseThread());
  const [one, other] = ['8.8.8.8', '8.8.4.4'].map((name) =>
    visitors.of({
      socket: { remoteAddress: '192.168.1.2' },
      headers: { 'x-forwarded-for': name },
    } as unknown as IncomingMessage),
  );
  expect(one !== other).toBe(believes);
});

it('ends the largest request where little is left for a small one', () => {
  const all = new AnswerMemory(100);
  const ended: number[] = [];
  const take = (bytes: number) => {
    const memory = new VisitorMemory(all).open(() => ended.push(bytes));
    memory.take(bytes);
    return memory;
  };
  const [largest] = [50, 25, 12, 6, 3].map(take);
  // The five requests hold 96 of 100, so 20 do not fit. After 3 are taken the one of 50 has been
  // ended, and 25 + 12 + 6 + 3 + 3 = 49 in use leave 51.
  expect(() => take(20)).toThrow('Too many requests');
  take(3);
  expect([ended, all.left]).toEqual([[50], 51]);
  // An ended request gets nothing more, although 51 are free.
  expect(() => largest.take(1)).toThrow('Too many requests');
});
