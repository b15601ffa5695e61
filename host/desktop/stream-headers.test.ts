/*
 * Checks which headers a request gets while streams play, and whose requests get answers made
 * readable. The first test calls `headersFor` directly with a table of addresses; the second
 * attaches `StreamHeaders` to a fake page and plays paused answers to its listeners.
 */
import { expect, it } from 'vitest';
import { headersFor, StreamHeaders } from './stream-headers.ts';
import type { StreamHeaderValues } from './stream-headers.ts';
import type { DevTools } from './window/devtools-pipe.ts';

const first = { userAgent: 'First', cookie: 'mac=1' };
const second = { referer: 'http://ref.test/', authorization: 'Bearer 2' };
/**
 * The order counts: the last entry is the newest stream, whose values go to hosts that match none.
 */
const streams = new Map<string, StreamHeaderValues>([
  ['http://one.test/live.m3u8', first],
  ['http://two.test:8080/live.m3u8', second],
]);

// A login or cookie needs the same host including the port: `two.test:8080` gets the
// authorization, `two.test` doesn't.
it.each([
  [
    'http://one.test/live.m3u8',
    streams,
    { 'User-Agent': 'First', Cookie: 'mac=1', Referer: 'http://usual/' },
  ],
  [
    'http://two.test:8080/1.ts',
    streams,
    { 'User-Agent': 'Usual', Referer: second.referer, Authorization: 'Bearer 2' },
  ],
  // Parts of the newest stream lie elsewhere, and must not learn who the user is.
  ['http://two.test/1.ts', streams, { 'User-Agent': 'Usual', Referer: second.referer }],
  ['http://cdn.test/1.ts', streams, { 'User-Agent': 'Usual', Referer: second.referer }],
  ['http://cdn.test/1.ts', new Map(), { 'User-Agent': 'Usual', Referer: 'http://usual/' }],
])('gives %s what its stream needs', (url, playing, expected) => {
  const usual = { userAgent: 'Usual', referer: 'http://usual/' };
  expect(headersFor(url, playing, usual)).toEqual(expected);
});

it("lets only the window's own page read other servers, also before it knows of another one", async () => {
  const listeners = new Map<string, (event: never) => void>();
  const changed: unknown[] = [];
  const page: DevTools = {
    send: <Answer>(method: string, params?: object) => {
      // Requests that are merely let through use `Fetch.continueRequest` and aren't noted.
      if (method === 'Fetch.continueResponse') changed.push(Reflect.get(params ?? {}, 'requestId'));
      return Promise.resolve({} as Answer);
    },
    on: (method, listener) => void listeners.set(method, listener),
  };
  await new StreamHeaders().attach(page, 'http://own.test');
  // No frame has been reported as navigated, so the `Origin` header alone decides.
  for (const Origin of ['http://own.test', 'null', 'http://evil.test']) {
    const request = { url: 'http://router.test/', headers: { Origin } };
    // The status code marks this as an answer; without it the request would count as on its way
    // out.
    const paused = { requestId: Origin, frameId: 'main', request, responseStatusCode: 200 };
    listeners.get('Fetch.requestPaused')?.(paused as never);
  }
  expect(changed).toEqual(['http://own.test', 'null']);
});
