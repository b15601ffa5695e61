/*
 * Sends requests through PwaService while `fetch`, the snack bar and the console are mocked. The
 * tests look at three sides: the paths asked of the backend, what the caller gets back or catches,
 * and what the user and the log are told. `answer` sets the reply of the backend and `asked` lists
 * the paths so far. The service is new for each test, so a server named in one test is not known
 * in the next.
 */
import { TestBed } from '@angular/core/testing';
import { MatSnackBar } from '@angular/material/snack-bar';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, describe, expect, it, type MockInstance, vi } from 'vitest';
import { STALKER_REQUEST, XTREAM_REQUEST } from '~/core/data/data.service';
import { PlaylistRequests } from './playlist-requests';
import { PwaService } from './pwa.service';

const SERVER = 'http://tv.example.org';
const LIVE = { url: SERVER, params: { username: 'me', password: 'secret', action: 'get_live_streams' } };
const BOX = { url: `${SERVER}/c/`, macAddress: '00:1A:79:00:00:01', params: { action: 'get_profile' } };

const fetch = vi.fn<(path: string, init?: RequestInit) => Promise<Response>>();
const open = vi.fn();
let logs: MockInstance[];
let service: PwaService;
beforeEach(() => {
  // Drops the calls and replies of the test before, so each test has to set its own answer.
  vi.resetAllMocks();
  vi.stubGlobal('fetch', fetch);
  // Keeps the console quiet and records what it was given, which the last test searches.
  logs = (['error', 'warn', 'debug'] as const).map((level) => vi.spyOn(console, level).mockReturnValue());
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: MatSnackBar, useValue: { open } },
      { provide: PlaylistRequests, useValue: {} },
    ],
  });
  service = TestBed.inject(PwaService);
});
afterEach(() => vi.unstubAllGlobals());

/** The backend knows every server and answers everything else so. */
function answer(body: unknown, status = 200): void {
  // Makes a new Response for each call, because a body can be read only once.
  fetch.mockImplementation(async (path) =>
    path.endsWith('/provider-targets') ? Response.json({ targetId: 'tv' }) : Response.json(body, { status }),
  );
}
const asked = (): string[] => fetch.mock.calls.map(([path]) => path);

describe('an Xtream request', () => {
  it('names the server once and passes on what it is asked', async () => {
    answer({ payload: [1] });
    // Both requests start before any answer is there, so they have to share one naming of the
    // server and not just reuse a finished one.
    const answers = await Promise.all([1, 2].map(() => service.sendIpcEvent(XTREAM_REQUEST, LIVE)));
    expect(answers[1]).toEqual({ type: 'XTREAM_RESPONSE', payload: [1], action: 'get_live_streams' });
    const request = '/api/xtream?targetId=tv&username=me&password=secret&action=get_live_streams';
    // Three calls for two requests. The requests carry the id 'tv' in place of the server's
    // address.
    expect(asked()).toEqual(['/api/provider-targets', request, request]);
  });

  it('names the server anew when that has failed', async () => {
    // The first call is the one that names the server. If its failure were remembered, the second
    // request would fail as well.
    fetch.mockRejectedValueOnce(new TypeError('Failed to fetch'));
    expect(await service.sendIpcEvent(XTREAM_REQUEST, LIVE)).toMatchObject({ type: 'ERROR', status: 500 });
    answer({ payload: [] });
    expect(await service.sendIpcEvent(XTREAM_REQUEST, LIVE)).toMatchObject({ payload: [] });
  });

  it('that only tests the connection learns why there is none', async () => {
    const test = { ...LIVE, connectionTest: true, suppressErrorLog: true };
    const failure = { status: 502, connectionFailure: { kind: 'tls', canTryHttp: true } };
    answer(failure);
    // A connection failure found by the backend reaches the caller unchanged.
    expect(await service.sendIpcEvent(XTREAM_REQUEST, test)).toEqual(failure);
    answer({ status: 400, message: 'Requests to tv.example.org are not allowed here' }, 400);
    // A refusal by the backend itself tells nothing about the connection, hence 'unknown'. When
    // `fetch` rejects, as below, the kind is 'connection'.
    expect(await service.sendIpcEvent(XTREAM_REQUEST, test)).toMatchObject({
      connectionFailure: { kind: 'unknown' },
    });
    fetch.mockRejectedValue(new TypeError('Failed to fetch'));
    expect(await service.sendIpcEvent(XTREAM_REQUEST, test)).toMatchObject({
      connectionFailure: { kind: 'connection' },
    });
    // None of the three failures is shown: the caller of a connection test gets the reason as its
    // answer.
    expect(open).not.toHaveBeenCalled();
  });
});

describe('a Stalker request', () => {
  // A status inside a successful HTTP answer comes from the portal and is kept. A skipped
  // connection and a failed answer of the backend must arrive without one, even where the body
  // says 502.
  it.each([
    [{ status: 403, message: 'Forbidden' }, 200, { message: 'HTTP Error 403: Forbidden', status: 403 }],
    [
      { message: 'tv is not responding; skipped after repeated connection failures' },
      200,
      { status: undefined },
    ],
    [
      { status: 502, message: 'No connection to tv' },
      502,
      { message: 'No connection to tv', status: undefined },
    ],
  ])('fails with %j and HTTP %s as its callers expect', async (body, status, error) => {
    answer(body, status);
    await expect(service.sendIpcEvent(STALKER_REQUEST, BOX)).rejects.toMatchObject(error);
    // The user hears of it from the page, and not where a new login helps.
    expect(open).not.toHaveBeenCalled();
  });

  it('gives the answer as it came, also a refusal in plain text', async () => {
    answer({ payload: 'Authorization failed.' });
    const request = { ...BOX, token: 'abc', serialNumber: '12' };
    // The payload comes bare, without the object around it, and a text of refusal is no error at
    // this level.
    expect(await service.sendIpcEvent(STALKER_REQUEST, request)).toBe('Authorization failed.');
    // The second call, as the first one names the server. The colons of the box's address are
    // encoded as %3A.
    expect(asked()[1]).toBe(
      '/api/stalker?targetId=tv&action=get_profile&macAddress=00%3A1A%3A79%3A00%3A00%3A01&token=abc&serialNumber=12',
    );
  });
});

it('neither shows nor logs what it takes to watch', async () => {
  // Holds the user name, password, token and box address in one text, as a backend might repeat
  // them in an error.
  const message = `No answer to ${SERVER}/player_api.php?username=me&password=secret, token=abc, ${BOX.macAddress}`;
  answer({ status: 500, message });
  await service.sendIpcEvent(XTREAM_REQUEST, LIVE);
  await service.sendIpcEvent(XTREAM_REQUEST, { ...LIVE, silent: true });
  await expect(service.sendIpcEvent(STALKER_REQUEST, BOX)).rejects.toThrow();
  // Once for three failures: the silent request and the Stalker request leave the snack bar alone.
  expect(open).toHaveBeenCalledOnce();
  const lines = logs.flatMap(({ mock }) => mock.calls);
  // Without any line the search below would pass while proving nothing about the log.
  expect(lines.length).toBeGreaterThan(0);
  // Each part is searched as text and as JSON: an object shows its fields only in JSON, an Error
  // its message only as text.
  const said = [...open.mock.calls, ...lines].flat().map((part) => `${part} ${JSON.stringify(part)}`);
  // The harmless part of the message has to survive, so dropping the whole text would not pass.
  expect(said.join()).toContain('No answer to');
  expect(said.join()).not.toMatch(/=me|secret|abc|00:1A/);
});
