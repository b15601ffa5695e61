/*
 * Exercises the whole demo provider from outside: it is started once on a free port, and the tests
 * speak to it over HTTP as a client would. Playlist, guide, Xtream account, Stalker portal, film
 * metadata, byte ranges and ordered failures each have their group. The tests share that one
 * provider, whose accounts, boxes, sessions and failure orders live on between them. A test that
 * changes habits or failures through `/control` therefore undoes it before it ends, or the next
 * ones would meet them.
 */
import { gunzipSync } from 'node:zlib';
import { SaxesParser } from 'saxes';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { startDemoProvider } from './provider.ts';
import type { DemoProvider } from './provider.ts';
import { macWithHabit } from './stalker/boxes.ts';

let provider: DemoProvider;
beforeAll(async () => {
  // The counts are expected further down: 200 channels in the playlist, 60 films in the unended
  // list. Port 0 avoids a clash with a provider that is already running.
  provider = await startDemoProvider({ port: 0, channels: 200, films: 60, series: 30, guideDays: 1 });
});
afterAll(() => provider.close());

const ask = (path: string, init?: RequestInit) => fetch(provider.address + path, init);
const text = async (path: string, init?: RequestInit) => (await ask(path, init)).text();
const json = async (path: string, init?: RequestInit) => JSON.parse(await text(path, init));
const control = (order: unknown) => ask('/control', { method: 'POST', body: JSON.stringify(order) });

interface Element {
  name: string;
  attributes: Record<string, string>;
}

/**
 * Flattens the document to its opening tags in document order; nesting and text are lost. Broken
 * XML throws, so reading a guide also checks that it is well-formed.
 */
function readXml(source: string): Element[] {
  const elements: Element[] = [];
  const parser = new SaxesParser();
  parser.on('error', (error) => {
    throw error;
  });
  parser.on('opentag', ({ name, attributes }) =>
    elements.push({ name, attributes: attributes as Record<string, string> }),
  );
  parser.write(source).close();
  return elements;
}

describe('the list and the guide', () => {
  it('name the same channels', async () => {
    const list = await text('/playlist.m3u?channels=200');
    expect(list.match(/^#EXTINF/gm)).toHaveLength(200);
    // A set, since several entries of the playlist may share one guide id. In the guide each id
    // may stand only once, which the comparison of sizes below checks.
    const named = new Set([...list.matchAll(/tvg-id="([^"]+)"/g)].map(([, id]) => id));
    const elements = readXml(await text('/guide.xml?channels=200&days=1'));
    const known = elements.filter(({ name }) => name === 'channel').map(({ attributes }) => attributes['id']);
    expect(known).toHaveLength(new Set(known).size);
    expect(new Set(known)).toEqual(named);
  });

  it('show a programme on every channel now', async () => {
    // Cuts the UTC time down to 14 digits, year to second, the form in which guide times begin, so
    // that plain string comparison follows time.
    const now = new Date().toISOString().replace(/\D/g, '').slice(0, 14);
    const packed = await (await ask('/guide.xml.gz')).arrayBuffer();
    const programmes = readXml(gunzipSync(packed).toString())
      .filter(({ name }) => name === 'programme')
      .map(({ attributes }) => attributes)
      .filter(({ start }) => start.endsWith(' +0000'));
    // A start in this very second compares as later, being longer by its offset, and a stop in
    // this second does too, so at a change the earlier programme still counts. A programme without
    // a stop runs on from its start.
    const running = programmes.filter(({ start, stop }) => start <= now && (!stop || stop > now));
    const channels = (list: Record<string, string>[]) =>
      new Set(list.map((programme) => programme['channel']));
    expect(channels(running)).toEqual(channels(programmes));
  });
});

describe('the Xtream account', () => {
  const api = (action: string, login = 'username=demo&password=demo') =>
    json(`/player_api.php?${login}&action=${action}`);

  it.each([
    ['username=demo&password=demo', { auth: 1, status: 'Active' }],
    ['username=demo&password=wrong', { auth: 0 }],
    ['username=expired&password=demo', { auth: 1, status: 'Expired' }],
  ])('answers %s', async (login, user) => {
    expect(await api('', login)).toMatchObject({ user_info: user });
  });

  it('has the same streams by category as in whole', async () => {
    const categories: { category_id: string }[] = await api('get_live_categories');
    const parts = await Promise.all(
      categories.map(({ category_id: id }) => api(`get_live_streams&category_id=${id}`)),
    );
    // `toEqual` minds the order, so the whole list has to run category by category, in the order
    // of the categories.
    expect(parts.flat()).toEqual(await api('get_live_streams'));
  });

  it('plays what it lists, for active accounts only', async () => {
    const { episodes } = await api('get_series_info&series_id=1');
    const [[episode]] = Object.values<{ id: string }[]>(episodes);
    const path = `${episode.id}.mp4`;
    expect((await ask(`/series/demo/demo/${path}`, { method: 'HEAD' })).headers.get('content-type')).toBe(
      'video/mp4',
    );
    expect((await ask(`/series/expired/demo/${path}`)).status).toBe(403);
  });
});

describe('servers with habits', () => {
  const films = (habit: string) => `/player_api.php?username=${habit}&password=demo&action=get_vod_streams`;

  it.each([
    ['object-lists', /^{"0":{.*"3":{/],
    ['notice', /^<br \/>.*\[{.*}\]\n<!--/s],
    ['odd-ids', /^\[null,.*"stream_id":0,/],
    ['digit-names', /"name":1917,/],
    ['protection', /Just a moment/],
  ])('answer as their account is called: %s', async (habit, expected) => {
    expect(await text(films(habit))).toMatch(expected);
  });

  it('send all of a list that has no end', async () => {
    const { body } = await ask(films('unended'));
    let received = '';
    // Gathers the pieces by hand, since `text()` would reject and keep nothing. The connection
    // must break off, yet only after the complete JSON of 60 films has come.
    const reading = async () => {
      for await (const piece of body ?? []) received += Buffer.from(piece).toString();
    };
    await expect(reading()).rejects.toThrow();
    expect(JSON.parse(received)).toHaveLength(60);
  });

  it('allow one stream, to any account that is told so', async () => {
    await control({ account: 'forever', habits: ['one-stream'] });
    // Its body stays unread, which holds the stream open while the second request is refused with
    // 458.
    const first = await ask('/live/forever/demo/3.ts');
    expect((await ask('/live/forever/demo/15.ts')).status).toBe(458);
    const { accounts } = await json('/control');
    expect(accounts).toContainEqual(expect.objectContaining({ username: 'forever', openStreams: 1 }));
    await first.body?.cancel();
    await control({ account: 'forever', habits: [] });
    const other = await ask('/live/forever/demo/15.ts');
    expect(other.status).toBe(200);
    await other.body?.cancel();
  });

  it('lead streams elsewhere, with an address that is good once', async () => {
    // `manual` keeps `fetch` from following the redirect, which would use up the address before
    // the test has seen it.
    const { headers } = await ask('/live/stream-tokens/demo/3.ts', { redirect: 'manual' });
    const target = (headers.get('location') ?? '').replace('localhost', '127.0.0.1');
    const stream = await fetch(target);
    expect([stream.status, (await fetch(target)).status]).toEqual([200, 403]);
    await stream.body?.cancel();
  });
});

describe('the Stalker portal', () => {
  const portal = (path: string, mac: string, query: string, token = '') =>
    text(`${path}?${query}`, {
      headers: { cookie: `mac=${encodeURIComponent(mac)}`, authorization: `Bearer ${token}` },
    });

  it('pages through all films and ends', async () => {
    const ids = new Set<string>();
    let total = 0;
    // Asks for a fixed 19 pages, beyond the last one too: further pages have to bring no new ids,
    // and the set must end up with just `total_items` of them. The hardware address in small
    // letters checks that case does not matter.
    for (let page = 1; page < 20; page++) {
      const query = `type=vod&action=get_ordered_list&category=*&p=${page}`;
      const { js } = JSON.parse(await portal('/portal.php', '00:1a:79:00:00:01', query));
      for (const { id } of js.data) ids.add(id);
      total = js.total_items;
    }
    expect(ids.size).toBe(total);
  });

  it('wants a session and a login where it says so', async () => {
    const ask = (query: string, token?: string) =>
      portal('/stalker_portal/server/load.php', '00:1A:79:00:00:02', query, token);
    const genres = 'type=itv&action=get_genres';
    expect(await ask(genres)).toBe('Authorization failed.');
    // The steps build on each other: a handshake gives a token, but this box has status 2 and
    // stays refused until `do_auth` has succeeded with the same token. A wrong password answers
    // false and leaves the box outside.
    const { token } = JSON.parse(await ask('type=stb&action=handshake')).js;
    expect(await ask(genres, token)).toBe('Authorization failed.');
    expect(JSON.parse(await ask('type=stb&action=get_profile', token)).js.status).toBe(2);
    expect(JSON.parse(await ask('type=stb&action=do_auth&login=demo&password=no', token)).js).toBe(false);
    expect(JSON.parse(await ask('type=stb&action=do_auth&login=demo&password=demo', token)).js).toBe(true);
    expect(JSON.parse(await ask(genres, token)).js.length).toBeGreaterThan(5);
  });
});

describe('portals with habits', () => {
  const GENRES = 'type=itv&action=get_genres';
  const ask = (mac: string, query: string, token = '') =>
    text(`/portal.php?${query}`, { headers: { cookie: `mac=${mac}`, authorization: `Bearer ${token}` } });
  const js = async (mac: string, query: string, token?: string) =>
    JSON.parse(await ask(mac, query, token)).js;
  const logIn = async (mac: string): Promise<string> => (await js(mac, 'type=stb&action=handshake')).token;

  it('end a session on demand, and say so in their own way', async () => {
    const mac = macWithHabit('false-refusal');
    const token = await logIn(mac);
    expect(await js(mac, GENRES, token)).toContainEqual(expect.objectContaining({ title: 'All' }));
    // The same token worked a moment ago. With this habit the refusal comes as `js: false` in
    // ordinary JSON rather than as plain text.
    await control({ forget: 'sessions', box: mac });
    expect(await js(mac, GENRES, token)).toBe(false);
  });

  it('know one session for each box, where they are told so', async () => {
    const mac = '00:1A:79:00:00:05';
    await control({ box: mac, habits: ['one-session', 'word-refusal'] });
    const first = await logIn(mac);
    await logIn(mac);
    expect(await ask(mac, GENRES, first)).toBe('Invalid token');
    await control({ box: mac, habits: [] });
  });

  it('lock out who asks too fast, and count', async () => {
    const mac = macWithHabit('few-requests');
    // Sent together so that all seven fall into one second: five pass and two are turned away. The
    // refused ones are counted as well, hence the 7 below.
    const answers = await Promise.all(Array.from({ length: 7 }, () => ask(mac, GENRES)));
    expect(answers.filter((answer) => answer === 'Too many requests')).toHaveLength(2);
    const { boxes } = await json('/control');
    const counts = { requests: { 'itv get_genres': 7 }, mostInASecond: 7 };
    expect(boxes).toContainEqual(expect.objectContaining({ mac, ...counts }));
  });

  it('make links for channels that are good once', async () => {
    const query = `type=itv&action=create_link&cmd=${encodeURIComponent('ffrt http://localhost/ch/3_')}`;
    const { cmd } = await js(macWithHabit('short-links'), query);
    const open = () => fetch(cmd.replace('ffmpeg ', ''));
    const stream = await open();
    expect([stream.status, (await open()).status]).toEqual([200, 403]);
    await stream.body?.cancel();
  });
});

describe('the film metadata', () => {
  it('finds a film by its name in any language, with a key', async () => {
    const query = `query=${encodeURIComponent('Die Papierbrücke von Merrowdeep')}`;
    expect((await ask(`/tmdb/3/search/movie?${query}`)).status).toBe(401);
    const { results } = await json(`/tmdb/3/search/movie?${query}&api_key=demo&language=fr`);
    expect(results).toMatchObject([
      { title: 'Le Pont de papier de Merrowdeep', original_title: 'The Paper Bridge of Merrowdeep' },
    ]);
    const person = await json('/tmdb/3/person/24?api_key=demo');
    expect(person.combined_credits.cast.map(({ id }: { id: number }) => id)).toContain(results[0].id);
  });
});

describe('files', () => {
  it.each([
    ['bytes=100-199', 206, 100, 200],
    ['bytes=-50', 206, -50, undefined],
    ['bytes=99999999-', 416, 0, 0],
  ])('answer the range %s', async (range, status, from, to) => {
    for (const path of ['/movie/demo/demo/1.mp4', '/timeshift/demo/demo/1/2026-01-01:10-00/15.ts']) {
      const whole = await (await ask(path)).arrayBuffer();
      const part = await ask(path, { headers: { range } });
      expect(part.status).toBe(status);
      // `slice` excludes its end while a range includes it: bytes 100-199 are `slice(100, 200)`. A
      // start beyond the file gives 416 and an empty body, equal to `slice(0, 0)`.
      expect(Buffer.from(await part.arrayBuffer()).equals(Buffer.from(whole.slice(from, to)))).toBe(true);
    }
  });
});

describe('failures', () => {
  // Sums a request up as its status and the first 15 signs, or as the name of the error. Reading
  // the body belongs inside the `try`, because an answer that is cut off may fail only there.
  const outcome = async (path: string) => {
    try {
      const answer = await ask(path, { signal: AbortSignal.timeout(path.endsWith('=hang') ? 500 : 60_000) });
      return `${answer.status} ${(await answer.text()).slice(0, 15)}`;
    } catch (error) {
      return (error as Error).name;
    }
  };

  it.each([
    ['404', '404 Not found'],
    ['empty', '200 '],
    ['html', '200 <!doctype html>'],
    ['unauthorized', '200 Authorization f'],
    ['refuse', 'TypeError'],
    ['cut', 'TypeError'],
    ['hang', 'TimeoutError'],
  ])('happen on demand: %s', async (fail, expected) => {
    expect(await outcome(`/playlist.m3u?fail=${fail}`)).toBe(expected);
  });

  it('stay as ordered, for the requests that were meant', async () => {
    const path = '/player_api.php';
    const series = `${path}?username=demo&password=demo&action=get_series`;
    await control({ path, query: 'action=get_series', fail: '500', times: 2 });
    // Same path without the action: it must neither fail nor use up one of the two failures.
    expect((await ask(`${path}?username=demo&password=demo`)).status).toBe(200);
    expect([(await ask(series)).status, (await ask(series)).status, (await ask(series)).status]).toEqual([
      500, 500, 200,
    ]);
    // Without `query` the order meets requests to this path whatever they ask, and without `times`
    // it stays in force until `fail: null` withdraws it.
    await control({ path, fail: '403' });
    expect((await ask(series)).status).toBe(403);
    await control({ fail: null });
    expect((await ask(series)).status).toBe(200);
  });
});
