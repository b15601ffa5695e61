/*
 * Runs `TmdbEnrichmentService` on top of the actual `TmdbApiService`, with settings, notices and
 * `fetch` replaced. A test puts the replies it needs into `answers`, calls the service, and can
 * read from `asked` which requests went out and in what order. A request without an entry gets a
 * 404, so a forgotten entry looks like a title that does not exist. The checks at the end call
 * `validateApiKey` directly and look at the address and headers it sends.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { TmdbApiService } from './tmdb-api.service';
import { TmdbEnrichmentService } from './tmdb-enrichment.service';
import type { TitleQuery } from './tmdb-title-choice';

const KEY = 'users-own-key';

describe('film metadata', () => {
  // A signal, so that a test can change the key while the services live on.
  const tmdb = signal({ enabled: true, apiKey: KEY });
  /** Answers by path and query, without the key. */
  const answers = new Map<string, unknown>();
  const asked: string[] = [];
  const show = vi.fn();
  // Injected on call, since the providers are set up only in `beforeEach`. Repeated calls within a
  // test get the same instance.
  const service = (): TmdbEnrichmentService => TestBed.inject(TmdbEnrichmentService);

  beforeEach(() => {
    tmdb.set({ enabled: true, apiKey: KEY });
    answers.clear();
    asked.length = 0;
    vi.spyOn(console, 'warn').mockImplementation(() => undefined);
    TestBed.configureTestingModule({
      providers: [
        { provide: SettingsStore, useValue: { tmdb, language: signal('zh') } },
        { provide: NoticesService, useValue: { show } },
      ],
    });
    vi.stubGlobal('fetch', (address: string) => {
      const { pathname, searchParams } = new URL(address);
      searchParams.delete('api_key');
      // The setting 'zh' is sent as 'zh-CN'. Removing just this value keeps the entries short,
      // while a request in another language still shows it, as "?language=de" does below.
      if (searchParams.get('language') === 'zh-CN') searchParams.delete('language');
      searchParams.delete('append_to_response');
      // Cuts the version from the path: "/3/movie/7" becomes "/movie/7", and the question mark
      // goes when no parameter is left.
      const request = `${pathname.slice(2)}?${searchParams}`.replace(/\?$/, '');
      asked.push(request);
      const answer = answers.get(request);
      if (answer instanceof Error) return Promise.reject(answer);
      // A body can be read only once, and one `Response` may answer several requests, so each gets
      // a copy.
      if (answer instanceof Response) return Promise.resolve(answer.clone());
      return Promise.resolve(Response.json(answer ?? {}, { status: answer ? 200 : 404 }));
    });
  });
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('finds a film by name when its provider gives a wrong id', async () => {
    // The search with the year finds nothing, which makes the service search again without it.
    answers.set('/search/movie?query=Heat&primary_release_year=1995', { results: [] });
    answers.set('/search/movie?query=Heat', {
      results: [{ id: 949, title: 'Heat', release_date: '1995-12-15' }],
    });
    answers.set('/movie/949', { id: 949, title: 'Heat' });
    const query = { tmdbId: '7', title: 'EN - Heat (1995)', year: 1995 };
    expect(await service().enrichMovie(query)).toEqual({ id: 949, title: 'Heat' });
    // The cleaned name is the same as before, so this call adds no request to the four below.
    expect(await service().enrichMovie({ ...query, title: 'HEAT 4K' })).toEqual({ id: 949, title: 'Heat' });
    expect(asked).toEqual([
      '/movie/7',
      '/search/movie?query=Heat&primary_release_year=1995',
      '/search/movie?query=Heat',
      '/movie/949',
    ]);
  });

  it('believes no id of another film, whatever language the provider names the film in', async () => {
    const godfather = { id: 238, title: '教父', original_title: 'The Godfather', release_date: '1972-03-14' };
    const names = { translations: { translations: [{ data: { title: 'Le Parrain' } }] } };
    // The French name stands only among the translations of the details, so id 238 can be
    // confirmed for "Le Parrain" only through them.
    answers.set('/movie/238', { ...godfather, ...names });
    answers.set('/movie/5', { id: 5, title: 'Ronin', release_date: '1972-01-01' });
    answers.set('/search/movie?query=Le+Parrain&primary_release_year=1972', { results: [godfather] });
    // Answers without `results`, which must count as nothing found rather than as a failure.
    for (const search of ['Le+Parrain', 'Ronin&primary_release_year=1998', 'Ronin', 'Godfather+1'])
      answers.set(`/search/movie?query=${search}`, {});
    const of = async (query: TitleQuery) => (await service().enrichMovie(query))?.id;
    const film = { title: 'FR - Le Parrain', year: 1972 };
    expect(await of({ ...film, tmdbId: 238 })).toBe(238);
    // Film 5 has the right year but another name, so the search has to find 238.
    expect(await of({ ...film, tmdbId: 5 })).toBe(238);
    // Here the name fits but 1972 is far from 1998, and neither search offers another film.
    expect(await of({ title: 'Ronin', year: 1998, tmdbId: 5 })).toBeUndefined();
    // The search for this name finds nothing, so 238 can come only from the given id.
    expect(await of({ title: 'Godfather 1', tmdbId: 238 })).toBe(238);
  });

  it('asks once for what nobody knows', async () => {
    answers.set('/search/tv?query=Nothing', { results: [{ id: 1, name: 'Else' }] });
    answers.set('/tv/1', { id: 1, name: 'Else' });
    expect(await service().enrichTv({ title: 'Nothing' })).toBeNull();
    // The count is noted instead of fixed, as only the second call matters: it must add nothing.
    // `TmdbCacheService` does not keep a null, so the miss has to be remembered in some other way.
    const { length } = asked;
    expect(await service().enrichTv({ title: 'Nothing' })).toBeNull();
    expect(asked).toHaveLength(length);
  });

  it('fills gaps of a translation with texts of the language that the series was made in', async () => {
    // The first episode has a name that only counts and no overview, and the season has none
    // either. The second is complete and has to stay as it is.
    answers.set('/tv/5/season/1', {
      overview: '',
      episodes: [
        { episode_number: 1, name: '第 1 集', overview: '' },
        { episode_number: 2, name: '谎言', overview: '二' },
      ],
    });
    // The original language comes from the series' own record, and it decides the language of the
    // second season request.
    answers.set('/tv/5', { id: 5, original_language: 'de' });
    answers.set('/tv/5/season/1?language=de', {
      overview: 'Staffel',
      episodes: [
        { episode_number: 1, name: 'Geheimnisse', overview: 'Eins' },
        { episode_number: 2, name: 'Lügen', overview: 'Zwei' },
      ],
    });
    // Gaps are filled one text at a time, so German and Chinese episodes stand side by side.
    expect(await service().getSeason(5, 1)).toEqual({
      overview: 'Staffel',
      episodes: [
        { episode_number: 1, name: 'Geheimnisse', overview: 'Eins' },
        { episode_number: 2, name: '谎言', overview: '二' },
      ],
    });
  });

  it('joins the pages of a discovery', async () => {
    const path = '/discover/movie?sort_by=popularity.desc&with_genres=80';
    // Film 1 has the same original title as title, and such a repetition is expected as null.
    const film = (id: number) => ({
      id,
      title: `Film ${id}`,
      original_title: id === 1 ? 'Film 1' : 'Original',
    });
    answers.set(`${path}&page=1`, { total_pages: 2, results: [film(1), film(2)] });
    // Film 2 is on both pages and must appear once. The entry with id 4 has no title and is
    // dropped.
    answers.set(`${path}&page=2`, { results: [film(2), film(3), { id: 4 }] });
    const titles = await service().discoverTitles('movie', { genreId: 80 });
    expect(titles?.map(({ tmdbId, originalTitle }) => [tmdbId, originalTitle])).toEqual([
      [1, null],
      [2, 'Original'],
      [3, 'Original'],
    ]);
    // Nothing is listed for this genre, so the request fails, and the failure is told by null, not
    // by an empty list.
    expect(await service().discoverTitles('movie', { genreId: 99 })).toBeNull();
  });

  it('merges the trending lists that it gets', async () => {
    // Only the list of films gets an answer. Any other list meets a 404, which must not spoil this
    // one.
    answers.set('/trending/movie/week', {
      results: [
        { id: 1, title: 'Low', popularity: 1 },
        { id: 2, title: 'High', popularity: 9, vote_average: 7 },
      ],
    });
    // With room for one title, popularity 9 wins over 1 although it stands second in the answer.
    const titles = await service().getTrendingWeek(1);
    expect(titles).toMatchObject([{ tmdbId: 2, mediaType: 'movie', rating: '7.0' }]);
  });

  it('says once that the key is refused', async () => {
    const refusal = Response.json({}, { status: 401 });
    answers.set('/movie/7', refusal).set('/person/3', refusal);
    const api = TestBed.inject(TmdbApiService);
    expect(await service().enrichMovie({ tmdbId: 7 })).toBeNull();
    expect(await service().getPersonDetails(3)).toBeNull();
    // Two requests were refused with the same key, but the notice was shown once.
    expect([show.mock.calls.length, api.isKeyRefused()]).toEqual([1, true]);
    tmdb.set({ enabled: true, apiKey: 'another' });
    // `isKeyRefused` compares the refused key with the stored one, so a new key clears it without
    // any request.
    expect(api.isKeyRefused()).toBe(false);
  });

  it('asks again after the pause that the service wants', async () => {
    vi.useFakeTimers();
    const headers = { 'retry-after': '3' };
    answers.set('/person/3', Response.json({}, { status: 429, headers }));
    const person = service().getPersonDetails(3);
    // The header asks for 3 seconds, so after 2999 ms only the first request may have gone out.
    await vi.advanceTimersByTimeAsync(2999);
    expect(asked).toHaveLength(1);
    // The new answer must be in place before the last millisecond passes, or the second try would
    // meet the 429 again.
    answers.set('/person/3', { id: 3 });
    await vi.advanceTimersByTimeAsync(1);
    expect(await person).toEqual({ id: 3 });
    vi.useRealTimers();
  });

  it('asks nothing while it is switched off or has no key', async () => {
    // A key of blanks counts as no key.
    for (const settings of [
      { enabled: false, apiKey: KEY },
      { enabled: true, apiKey: ' ' },
    ]) {
      tmdb.set(settings);
      expect(await service().enrichMovie({ title: 'Heat' })).toBeNull();
      expect(await service().getTrendingWeek()).toEqual([]);
    }
    expect(asked).toEqual([]);
  });

  it('keeps the key out of every log line', async () => {
    const logged: unknown[] = [];
    for (const method of ['debug', 'info', 'warn', 'error'] as const) {
      vi.spyOn(console, method).mockImplementation((...values) => void logged.push(...values));
    }
    // The message of this failure holds an address with the key. `request` discards such errors
    // and throws a `TmdbRequestError`, which names at most a status.
    answers.set('/person/3', new TypeError(`Failed to parse URL https://x/?api_key=${KEY}`));
    expect(await service().getPersonDetails(3)).toBeNull();
    expect(await service().getPersonDetails(4)).toBeNull();
    const texts = logged.map((value) =>
      value instanceof Error ? `${value.stack}${value.message}` : String(value),
    );
    // Shows that the failures were logged at all; without it the next check would also pass on an
    // empty log.
    expect(texts.join('\n')).toContain('answered 404');
    expect(texts.join('\n')).not.toContain(KEY);
  });
});

// A key of three parts joined by dots is a token and travels in the header, without the blanks
// around it. Other keys become the `api_key` parameter.
it.each([
  ['a short key as part of the address', 'short', true, 'short', undefined],
  ['a token as a header', ' aa.b-b.c_c ', true, null, 'Bearer aa.b-b.c_c'],
  ['a refused key', 'bad', false, 'bad', undefined],
])('checks %s', async (_name, key, accepted, parameter, header) => {
  const fetch = vi.fn((_address: string, _options: { headers: Record<string, string> }) =>
    Promise.resolve(Response.json({}, { status: accepted ? 200 : 401 })),
  );
  vi.stubGlobal('fetch', fetch);
  TestBed.configureTestingModule({
    providers: [
      { provide: SettingsStore, useValue: {} },
      { provide: NoticesService, useValue: {} },
    ],
  });
  expect(await TestBed.inject(TmdbApiService).validateApiKey(key)).toBe(accepted);
  const [address, { headers }] = fetch.mock.calls[0];
  expect(new URL(address).searchParams.get('api_key')).toBe(parameter);
  expect(headers['authorization']).toBe(header);
  vi.unstubAllGlobals();
});
