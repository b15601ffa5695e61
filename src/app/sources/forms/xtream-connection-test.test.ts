/*
 * Runs the connection test of a form through the real service, with only the data layer replaced,
 * so that each faked answer passes through the probing and the choice of the message. The mock
 * named ask plays the server and gives out its queued answers in order. A new form and a new
 * connection test are built before each case, and the mock is emptied.
 */
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { XtreamAnswer, XtreamRequest } from '~common/portals/portal-requests';
import { DataService, XTREAM_REQUEST } from '~/core/data/data.service';
import { PortalStatusService } from '~/playlists/xtream/portal-status.service';
import { createXtreamConnectionTest, type XtreamConnectionTest } from './xtream-connection-test';

const ACTIVE = { payload: { user_info: { auth: 1, status: 'Active' } } };
const failure = (
  kind: 'http' | 'protection' | 'page' | 'tls' | 'connection',
  canTryHttp = false,
  status?: number,
): XtreamAnswer => ({
  connectionFailure: { kind, canTryHttp, status },
});

const ask = vi.fn<(request: XtreamRequest) => Promise<XtreamAnswer>>();
const text = (value: string) =>
  new FormControl(value, { nonNullable: true, validators: [Validators.required] });
let form: FormGroup<Record<'serverUrl' | 'username' | 'password' | 'title', FormControl<string>>>;
let test: XtreamConnectionTest;
beforeEach(() => {
  ask.mockReset();
  // Only Xtream requests reach the mock, so its call count leaves out whatever else is sent
  // through the data service.
  const sendIpcEvent = async (type: string, request: XtreamRequest): Promise<unknown> =>
    type === XTREAM_REQUEST ? ask(request) : undefined;
  TestBed.configureTestingModule({ providers: [{ provide: DataService, useValue: { sendIpcEvent } }] });
  form = new FormGroup({
    serverUrl: text('https://tv.example.org'),
    username: text('me'),
    password: text('secret'),
    title: text('TV'),
  });
  // createXtreamConnectionTest() calls inject(), which throws outside an injection context.
  test = TestBed.runInInjectionContext(() => createXtreamConnectionTest(form));
});

/**
 * Shortens the keys of the test's own texts; a key from elsewhere, such as
 * HOME.STALKER_PORTAL.PROTECTED, stays whole.
 */
const message = (): string => test.messageKey().replace('HOME.XTREAM_PLAYLIST.CONNECTION_TEST.', '');

describe('connection test', () => {
  // Each row has the expected message and the answers in their order. Their number is also the
  // number of requests expected, so a row shows where the probing stops: a 401 ends it after one,
  // while empty payloads use up all three actions.
  it.each<[string, XtreamAnswer[]]>([
    ['ACTIVE', [{ payload: {} }, ACTIVE]],
    ['INACTIVE', [{ payload: { user_info: { auth: 0 } } }]],
    ['EXPIRED', [{ payload: { user_info: { auth: 1, status: 'Expired' } } }]],
    ['UNAVAILABLE', [{ payload: {} }, { payload: {} }, { payload: {} }]],
    ['TLS_ERROR', [failure('tls')]],
    ['HOME.STALKER_PORTAL.PROTECTED', [failure('protection')]],
    ['PORTALS.ERROR_VIEW.PORTAL_MOVED.DESCRIPTION', [failure('page')]],
    ['CONNECTION_ERROR', [failure('http', false, 404), failure('connection', true)]],
    ['INACTIVE', [failure('http', false, 401)]],
    ['HTTP_ERROR', [failure('http'), failure('http'), failure('http', false, 503)]],
  ])('ends with %s', async (expected, answers) => {
    for (const answer of answers) ask.mockResolvedValueOnce(answer);
    await test.test();
    expect(message()).toBe(expected);
    expect(ask).toHaveBeenCalledTimes(answers.length);
    // This matters for the row with the 404, whose last failure does have canTryHttp set.
    expect(test.result()?.failure?.canTryHttp ?? false).toBe(false);
  });

  it('asks for a login first', async () => {
    // A blank satisfies Validators.required, so the trimming in test() has to catch it.
    form.controls.password.setValue(' ');
    await test.test();
    expect(message()).toBe('CREDENTIALS_REQUIRED');
    expect(ask).not.toHaveBeenCalled();
  });

  it('takes plain http only when allowed, and then writes it into the form', async () => {
    // The https address fails in a way that http may get round, so only the permission decides
    // between the two outcomes below.
    ask.mockImplementation(async ({ url }) => (url.startsWith('https:') ? failure('tls', true) : ACTIVE));
    await test.test();
    expect(message()).toBe('TLS_ERROR');
    await test.test(true);
    expect(message()).toBe('HTTP_CONNECTED');
    expect(form.value.serverUrl).toBe('http://tv.example.org');
  });

  it('drops the answer when the form has changed meanwhile', async () => {
    // The answer is held back by hand, so that the form can change while the request is on its
    // way.
    let answer: (value: XtreamAnswer) => void = () => undefined;
    ask.mockReturnValue(new Promise((resolve) => (answer = resolve)));
    const running = test.test();
    await vi.waitFor(() => expect(ask).toHaveBeenCalled());
    expect(message()).toBe('TESTING');
    form.controls.username.setValue('you');
    answer(ACTIVE);
    await running;
    expect([message(), test.testing()]).toEqual(['', false]);
    // The dropped answer must not have been remembered for the old login: asking for its status
    // has to send a second request.
    void TestBed.inject(PortalStatusService).checkPortalStatusDetails(
      'https://tv.example.org',
      'me',
      'secret',
    );
    expect(ask).toHaveBeenCalledTimes(2);
  });
});
