/*
 * Runs a real `PhoneServer` on a free port before each test and talks to it over HTTP as phones,
 * other websites and a flooding device would. `ask` sends any request, `press` builds on it to
 * send a key, and `openPhone` keeps a stream of status events open. `onCommand` records which keys
 * got through, so the tests can check both the answer and its effect.
 */
import { request } from 'node:http';
import type { IncomingMessage, RequestOptions } from 'node:http';
import { connect } from 'node:net';
import type { Socket } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PhoneCommand } from './phone-command.ts';
import { PhoneServer } from './phone-server.ts';
import { IDLE_STATUS } from './shown-status.ts';

const onCommand = vi.fn<(command: PhoneCommand) => void>();
let server: PhoneServer;
let port: number;
beforeEach(async () => {
  onCommand.mockReset();
  server = new PhoneServer(onCommand);
  // Phones get the current status as soon as they connect, so there has to be one before the first
  // opens.
  server.show(IDLE_STATUS);
  // Port 0 lets the system pick a free one.
  port = await server.listen(0);
});
afterEach(() => server.close());

interface Sent extends RequestOptions {
  body?: string;
}

/** `localAddress` makes it another device. */
function ask(path: string, { body, ...options }: Sent = {}): Promise<IncomingMessage> {
  // Resolves when the headers are there; the body may still be coming, or never end, as with
  // `/status`. `agent: false` gives each request a connection of its own.
  return new Promise((resolve, reject) => {
    const sent = request({ host: '127.0.0.1', port, path, agent: false, ...options }, resolve);
    sent.on('error', reject).end(body);
  });
}

function press(json: string, { headers, ...options }: Sent = {}): Promise<IncomingMessage> {
  // `json.length` counts characters, which equals the bytes only for ASCII, so keep the bodies to
  // that.
  const own = { 'Content-Type': 'application/json', 'Content-Length': json.length };
  // The caller's headers come last and can replace these, as the test with a form does.
  return ask('/commands', { method: 'POST', body: json, ...options, headers: { ...own, ...headers } });
}

async function openPhone(
  localAddress?: string,
): Promise<{ next: () => Promise<unknown>; isClosed: () => boolean }> {
  const answer = await ask('/status', { localAddress, headers: { Accept: 'text/event-stream' } });
  let isClosed = false;
  // Destroying the connection raises an error on the answer, which would end the test run if
  // nobody listened.
  answer.on('error', () => {}).on('close', () => (isClosed = true));
  const events = answer.iterator({ destroyOnReturn: false });
  return {
    // Takes one chunk as one event and cuts off its first `data: `; the line breaks at the end
    // don't trouble `JSON.parse`. After the stream has ended, it rejects.
    next: async () => JSON.parse(String((await events.next()).value).replace('data: ', '')),
    isClosed: () => isClosed,
  };
}

const KEY = '{"type":"volume-up"}';

describe('PhoneServer', () => {
  it('takes the keys of its page and nothing else', async () => {
    const own = { Origin: `http://127.0.0.1:${port}` };
    // Each body with the status it must get. The last is valid JSON of 1002 characters, so only
    // its length, above the 200 allowed, can refuse it.
    const sent: [string, number][] = [
      [KEY, 204],
      ['{"type":"channel-down","number":3}', 204],
      ['{"type":"channel-select-number","number":14}', 204],
      ['{"type":"channel-select-number","number":0}', 400],
      ['{"type":"channel-select-number","number":"14"}', 400],
      ['{"type":"quit"}', 400],
      ['null', 400],
      ['{', 400],
      [`"${'x'.repeat(1000)}"`, 413],
    ];
    for (const [json, status] of sent) {
      expect((await press(json, { headers: own })).statusCode, json).toBe(status);
    }
    // Only the three answered with 204 arrive, in order, and `channel-down` has lost the number
    // sent with it.
    expect(onCommand.mock.calls.flat()).toEqual([
      { type: 'volume-up' },
      { type: 'channel-down' },
      { type: 'channel-select-number', number: 14 },
    ]);
  });

  it.each([
    ['the page of another site', { Origin: 'http://evil.example' }],
    ['a page without an origin', { Origin: 'null' }],
    ['a name that leads here', { Host: 'evil.example', Origin: 'http://evil.example' }],
    ['a form', { 'Content-Type': 'text/plain' }],
  ])('refuses %s', async (_, headers) => {
    expect((await press(KEY, { headers })).statusCode).toBeGreaterThanOrEqual(400);
    const asked = await ask('/status', { headers: { Accept: 'text/event-stream', ...headers } });
    // The form differs only in its content type, which matters for sending keys but not for
    // reading the status.
    if (!('Content-Type' in headers)) expect(asked.statusCode).toBe(403);
    // An accepted one would otherwise stay open as a stream.
    asked.destroy();
    expect(onCommand).not.toHaveBeenCalled();
  });

  it('serves its page to be put on a home screen, and no other file', async () => {
    const found = await Promise.all(
      [
        '/',
        '/manifest.webmanifest',
        '/icon.png',
        '/index.html',
        '/../package.json',
        '/assets/app-config.js',
      ].map(async (path) => (await ask(path)).statusCode),
    );
    expect(found).toEqual([200, 200, 200, 404, 404, 404]);
  });

  it('puts its texts into the page', async () => {
    const page = await text(await ask('/', { headers: { 'Accept-Language': 'en-GB' } }));
    expect(page).toContain('<html lang="en" dir="ltr">');
    expect(page).toContain('aria-label="Next channel"');
    // Catches placeholders left in the page, and texts missing from the table, which are filled in
    // as empty strings and leave `""` in an attribute.
    expect(page).not.toMatch(/{{|}}|""/);
  });

  it('shows all phones the same', async () => {
    const phones = [await openPhone(), await openPhone()];
    for (const phone of phones) expect(await phone.next()).toEqual(IDLE_STATUS);
    // The line breaks would end the event early if they were sent raw; as JSON they are escaped,
    // and the name arrives whole.
    const status = { ...IDLE_STATUS, isLiveView: true, channelName: 'One\n\ndata: Two', channelNumber: 1 };
    server.show(status);
    for (const phone of phones) expect(await phone.next()).toEqual(status);
  });

  // Elsewhere a machine has one address for itself.
  it.runIf(process.platform === 'linux')('answers one phone while another device floods it', async () => {
    const phone = await openPhone('127.0.0.2');
    await phone.next();
    let isFlooding = true;
    const held: Socket[] = [];
    const flood = async (send: () => Promise<unknown>): Promise<void> => {
      // Refused and broken connections are expected here and must not end the loop.
      while (isFlooding) await send().catch(() => {});
    };
    const floods = [
      ...Array.from({ length: 20 }, () => flood(async () => (await press(KEY)).resume())),
      // Connections that never say anything.
      flood(async () => {
        held.push(connect(port, '127.0.0.1').on('error', () => {}));
        // Gives the event loop a turn, so that connections are really made and the flag can
        // change.
        await new Promise(setImmediate);
      }),
    ];
    // More than twice the 500 connections that the server holds at once, so the limits are at work
    // before the phone's key is timed.
    await expect.poll(() => held.length).toBeGreaterThan(1000);
    const before = onCommand.mock.calls.length;
    const started = performance.now();
    const answer = await press('{"type":"channel-up"}', { localAddress: '127.0.0.2' });
    // The server counts by whole seconds of its clock, so a short wait may touch two of them: 0.3
    // s gives 1 + 1 = 2. The flood may then add 20 keys and the phone 1, at most 21 in all.
    const seconds = Math.ceil((performance.now() - started) / 1000) + 1;
    isFlooding = false;
    await Promise.all(floods);
    for (const socket of held) socket.destroy();
    expect(answer.statusCode).toBe(204);
    expect(onCommand).toHaveBeenCalledWith({ type: 'channel-up' });
    expect(onCommand.mock.calls.length - before).toBeLessThanOrEqual(10 * seconds + 1);
    server.show({ ...IDLE_STATUS, channelName: 'Still here' });
    // On a busy machine the one before came again meanwhile.
    await expect.poll(() => phone.next()).toMatchObject({ channelName: 'Still here' });
    // The flood comes from another address, so it must not cost this phone its connection.
    expect(phone.isClosed()).toBe(false);
  });
});
