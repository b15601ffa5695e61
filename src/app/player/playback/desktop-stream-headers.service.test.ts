import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DesktopStreamHeaders } from './desktop-stream-headers.service';
import { removeHost, standInHost } from '../../../testing/desktop-host';

const setUserAgent = vi.fn<(...args: unknown[]) => Promise<void>>();
/**
 * Players are told apart by identity alone, so two empty objects will do.
 */
const [view, successor] = [{}, {}];
let headers: DesktopStreamHeaders;
const film = { streamUrl: 'http://tv.example/film', title: 'Film' };
const news = { streamUrl: 'http://tv.example/news', title: 'News' };

/** The streams whose headers the host was told to forget. */
const forgotten = (): unknown[] =>
  setUserAgent.mock.calls.filter((call) => call.length === 3).map(([, , url]) => url);

beforeEach(() => {
  setUserAgent.mockReset().mockResolvedValue();
  standInHost({ setUserAgent });
  headers = TestBed.inject(DesktopStreamHeaders);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('has nothing to wait for in the web version', () => {
  removeHost();
  expect(headers.apply(film, view)).toBeUndefined();
  headers.clear(view);
});

// Header names match in any case. An empty `userAgent` still wins over the header, since `??`
// passes over null and undefined only.
it.each([
  [{ headers: { 'user-agent': 'TV', REFERER: 'http://r/' } }, ['TV', 'http://r/', film.streamUrl, undefined]],
  [{ userAgent: '', headers: { 'User-Agent': 'TV' } }, ['', undefined, film.streamUrl, undefined]],
  [{ headers: { Cookie: 'mac=1' } }, [undefined, undefined, film.streamUrl, { cookie: 'mac=1' }]],
])('hands over %j', async (fields, call) => {
  await headers.apply({ ...film, ...fields }, view);
  expect(setUserAgent.mock.calls).toEqual([call]);
});

// Starting the news makes the film's ticket outdated and forgets its headers, as the view has
// moved on. In the second half the ticket is still the latest, but the cleared view no longer has
// a stream, so the answer is false.
it('lets only the stream begin that was asked for last', async () => {
  const answers = [headers.apply(film, view), headers.apply(news, view)];
  expect(await Promise.all(answers)).toEqual([false, true]);
  expect(forgotten()).toEqual([film.streamUrl]);

  const answer = headers.apply(news, view);
  headers.clear(view);
  expect(await answer).toBe(false);
});

// The film's address stays in use by `successor` when `view` is cleared, so its headers are
// forgotten only after the second `clear`.
it('leaves the headers to the view that plays the same stream next', async () => {
  await headers.apply(film, view);
  await headers.apply(film, view);
  const answer = headers.apply(film, successor);
  headers.clear(view);
  expect(await answer).toBe(true);
  expect(forgotten()).toEqual([]);
  headers.clear(successor);
  expect(forgotten()).toEqual([film.streamUrl]);
});

it('plays also when the host fails', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  setUserAgent.mockRejectedValue(new Error('No window'));
  expect(await headers.apply(film, view)).toBe(true);
  expect(warn).toHaveBeenCalledOnce();
});
