import { fork } from 'node:child_process';
import { once } from 'node:events';
import { closeSync, openSync, readdirSync, statSync, utimesSync, writeFileSync, writeSync } from 'node:fs';
import { createServer } from 'node:http';
import type { RequestListener, Server } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';
import { describe, expect, it, onTestFinished } from 'vitest';
import type { EpgImportProgress } from '../../common/guide-records.ts';
import { createM3uPlaylistRecord } from '../../common/playlists/m3u-playlist-record.ts';
import { parseM3u } from '../../common/playlists/parse-m3u.ts';
import { DatabaseThreads } from '../database/database-threads.ts';
import { openGuide } from '../database/open-database.ts';
import { newFolder } from '../database/test-library.ts';
import { databaseOperations } from '../desktop/bridge/database-operations.ts';
import { CERTIFICATE } from '../net/test-certificate.ts';
import { GuideSources } from './guide-sources.ts';
import { testGuide } from './test-guide.ts';

async function startHost(folder = newFolder()) {
  const events: EpgImportProgress[] = [];
  const database = new DatabaseThreads({
    folder,
    script: new URL('../desktop/bridge/database-worker.ts', import.meta.url),
    operations: databaseOperations,
    onOperationEvent: () => undefined,
  });
  await database.open();
  const guides = new GuideSources({ folder, database, onProgress: (event) => events.push(event) });
  let hasEnded = false;
  const end = async () => {
    if (hasEnded) return;
    hasEnded = true;
    await guides.end();
    await database.end();
  };
  onTestFinished(end);
  const titlesOf = async (channel: string) => {
    const programs = await database.ask('getChannelPrograms', channel);
    return [...new Set(programs.map(({ title }) => title))];
  };
  return { folder, events, database, titlesOf, end, ...guides.operations };
}

async function serve(answer: RequestListener, create: (answer: RequestListener) => Server = createServer) {
  const server = create(answer);
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return `127.0.0.1:${(server.address() as AddressInfo).port}`;
}

const trustNobody = { trustedPrivateNetworkEpgUrls: [], trustedInsecureTlsHosts: [] };
const trusting = (...urls: string[]) => ({ ...trustNobody, trustedPrivateNetworkEpgUrls: urls });

describe('a guide that can not be imported', () => {
  const guide = testGuide({ title: 'New' });
  const packed = gzipSync(guide);
  const answers: Record<string, [RequestListener, RegExp]> = {
    'is cut off': [(_, response) => response.end(guide.slice(0, -500)), /incomplete/],
    'is cut off and packed': [(_, response) => response.end(packed.subarray(0, -50)), /incomplete/],
    'is damaged and packed': [
      (_, response) => response.end(Buffer.from(packed).fill(7, 40, 60)),
      /damaged|incomplete|no programme guide/,
    ],
    'is packed twice': [(_, response) => response.end(gzipSync(packed)), /packed twice/],
    'is a web page': [
      (_, response) => response.end('<html><body>Log in</body></html>'),
      /no programme guide/,
    ],
    'names no channels': [(_, response) => response.end('<tv></tv>'), /no channels/],
    'is not there': [(_, response) => response.writeHead(404).end(guide), /HTTP 404/],
    'breaks off': [
      (_, response) => {
        response.writeHead(200, { 'Content-Length': guide.length }).write(guide.slice(0, 900));
        setTimeout(() => response.destroy(), 20);
      },
      /connection/i,
    ],
  };

  it('says why, and leaves the programmes as they were', async () => {
    let answer: RequestListener;
    const url = `http://${await serve((request, response) => answer(request, response))}/guide.xml`;
    const { forceFetchEpg, events, titlesOf } = await startHost();
    for (const [fault, [bad, message]] of Object.entries(answers)) {
      answer = (_, response) => response.end(testGuide({ title: fault }));
      expect(await forceFetchEpg(url, trusting(url))).toEqual({ success: true });

      answer = bad;
      const result = await forceFetchEpg(` ${url} `, trusting(url));
      expect([fault, result]).toEqual([fault, { success: false, message: expect.stringMatching(message) }]);
      expect(events.at(-1)).toMatchObject({ url, status: 'error', error: result.message });
      expect(await titlesOf('channel1')).toEqual([fault]);
    }
  });

  it('is refused from private networks and with a bad certificate until the user trusts it', async () => {
    const answer: RequestListener = (_, response) => response.end(guide);
    const plain = `http://${await serve(answer)}/guide.xml`;
    const secure = `https://${await serve(answer, (listener) => createSecureServer(CERTIFICATE, listener))}/`;
    const redirect = `http://${await serve((_, response) => response.writeHead(302, { Location: plain }).end())}/`;
    const { fetchEpg, events } = await startHost();

    await fetchEpg([plain, secure, redirect], trusting(secure, `${plain}?`));
    const errors = new Map(events.map((event) => [event.url, [event.errorCode, event.errorHost]]));
    expect(Object.fromEntries(errors)).toEqual({
      [plain]: ['epg-private-network-blocked', undefined],
      [secure]: ['invalid-tls-certificate', '127.0.0.1'],
      [redirect]: ['epg-private-network-blocked', undefined],
    });

    const trust = { ...trusting(plain, secure, redirect), trustedInsecureTlsHosts: ['127.0.0.1'] };
    await fetchEpg([plain, secure, redirect], trust);
    expect(events.slice(-6).filter(({ status }) => status === 'complete')).toHaveLength(3);
  });

  it('comes from a private network when its list lies on the same server', async () => {
    const answer: RequestListener = (_, response) => response.end(guide);
    const [server, other] = [await serve(answer), await serve(answer)];
    const { database, events, fetchEpg } = await startHost();
    const store = (list: string, name: string) => {
      const content = parseM3u(`#EXTM3U url-tvg="http://${name}"\n#EXTINF:-1,One\nhttp://tv.example/1`);
      const record = createM3uPlaylistRecord('List', content, `http://${list}`, 'URL');
      return database.ask('storeM3uPlaylist', new TextEncoder().encode(JSON.stringify(record)));
    };
    await store(`${server}/list.m3u`, `${server}/own.xml`);
    await store(`${server}/list.m3u`, `${other}/beside.xml`);
    await store('tv.example/list.m3u', `${server}/from-outside.xml`);
    const guides = [`${server}/own.xml`, `${other}/beside.xml`, `${server}/from-outside.xml`];
    await fetchEpg(
      guides.map((each) => `http://${each}`),
      trustNobody,
    );
    const outcomes = new Map(events.map(({ url, status }) => [url.split('/').at(-1), status]));
    expect(Object.fromEntries(outcomes)).toEqual({
      'own.xml': 'complete',
      'beside.xml': 'error',
      'from-outside.xml': 'error',
    });
  });
});

describe('guide sources', () => {
  function writeGuide(folder: string, name: string, title = name): string {
    const path = join(folder, `${name}.xml`);
    writeFileSync(path, testGuide({ title }));
    return path;
  }

  it('are imported, and again only when they are no longer fresh', async () => {
    const { folder, events, fetchEpg, checkEpgFreshness } = await startHost();
    const [a, b] = ['a', 'b'].map((name) => writeGuide(folder, name));
    const missing = join(folder, 'missing.xml');
    expect(await fetchEpg([a, b, ` ${a}`], trustNobody)).toEqual({ success: true });
    const stats = { totalChannels: 2, totalPrograms: 144 };
    expect(events.filter(({ url }) => url === b)).toEqual([
      { url: b, status: 'loading', generation: 2 },
      { url: b, status: 'complete', generation: 2, stats },
    ]);

    events.length = 0;
    expect(await fetchEpg([a, missing], trustNobody)).toEqual({ success: true });
    expect(await fetchEpg([missing], trustNobody)).toEqual({
      success: false,
      message: `The file ${missing} was not found`,
    });
    expect(events.filter(({ url }) => url === a)).toEqual([]);

    const soon = new Date(Date.now() + 1000);
    utimesSync(b, soon, soon);
    expect(await checkEpgFreshness([` ${a}`, b, missing], 12)).toEqual({
      freshUrls: [` ${a}`],
      staleUrls: [b, missing],
    });
    expect(await checkEpgFreshness([a], 0)).toEqual({ freshUrls: [], staleUrls: [a] });
  });

  it('are not held up by one that is slow', async () => {
    const address = await serve((request, response) => {
      if (request.url === '/slow') response.write('<tv>');
      else response.end(testGuide({ title: request.url }));
    });
    const [slow, quick] = ['slow', 'quick'].map((name) => `http://${address}/${name}`);
    const { fetchEpg, titlesOf, folder, end } = await startHost();
    const fetching = fetchEpg([slow, quick], trusting(slow, quick));
    await expect.poll(() => titlesOf('channel1')).toEqual(['/quick']);
    await end();
    expect(await fetching).toEqual({ success: true });
    expect(readdirSync(join(folder, 'fetched-guides'))).toEqual([]);
  });

  it('count as far as they go when there is no better one', async () => {
    const { folder, events, forceFetchEpg, titlesOf } = await startHost();
    const source = join(folder, 'guide.xml');
    const write = (title: string, length?: number) =>
      writeFileSync(source, testGuide({ title }).slice(0, length));
    write('Without its last tag', -'</tv>'.length);
    expect(await forceFetchEpg(source, trustNobody)).toEqual({ success: true });
    expect(events.at(-1)).toMatchObject({ status: 'complete', stats: { isCut: true } });
    write('Again without', -'</tv>'.length);
    expect(await forceFetchEpg(source, trustNobody)).toEqual({ success: true });
    write('Cut in the middle', 9000);
    expect(await forceFetchEpg(source, trustNobody)).toMatchObject({ success: false });
    expect(await titlesOf('channel1')).toEqual(['Again without']);
  });

  it('begin anew when they are asked for again, and end when they are no longer listed', async () => {
    let requests = 0;
    const url = `http://${await serve((_, response) => {
      requests++;
      if (requests === 2) response.end(testGuide());
      else response.write('<tv>');
    })}/`;
    const { events, forceFetchEpg, reconcileEpgSources } = await startHost();
    const first = forceFetchEpg(url, trusting(url));
    await expect.poll(() => requests).toBe(1);
    const second = forceFetchEpg(url, trusting(url));
    expect(await Promise.all([first, second])).toEqual([{ success: true }, { success: true }]);
    expect(events.map(({ status, generation }) => [status, generation])).toContainEqual(['complete', 2]);
    expect(events.filter(({ status }) => status === 'cancelled')).toEqual([]);

    const third = forceFetchEpg(url, trusting(url));
    await expect.poll(() => requests).toBe(3);
    await reconcileEpgSources([]);
    expect(await third).toMatchObject({ success: false });
    expect(events.at(-1)).toEqual({ url, status: 'cancelled', generation: 3 });
  });

  it('lose their programmes at once when they are cleared or no longer listed', async () => {
    const host = await startHost();
    const [a, b] = ['a', 'b'].map((name) => writeGuide(host.folder, name));
    await host.reconcileEpgSources([a, b]);
    await host.fetchEpg([a, b], trustNobody);
    expect(await host.titlesOf('channel1')).toEqual(['a']);
    await host.clearEpgDataForSource(` ${a} `);
    expect(await host.titlesOf('channel1')).toEqual(['b']);
    await host.reconcileEpgSources([a]);
    expect(await host.titlesOf('channel1')).toEqual([]);

    await host.fetchEpg([a], trustNobody);
    expect(await host.titlesOf('channel1')).toEqual(['a']);
    expect(await host.clearEpgData()).toEqual({ success: true });
    expect(await host.titlesOf('channel1')).toEqual([]);
    expect(await host.checkEpgFreshness([a], 12)).toEqual({ freshUrls: [], staleUrls: [a] });
  });

  it('give their room back to the disk when they go, also while another one stays', async () => {
    const { folder, fetchEpg, clearEpgData, clearEpgDataForSource, titlesOf } = await startHost();
    const source = join(folder, 'guide.xml');
    const size = () =>
      ['', '-wal'].reduce((bytes, part) => bytes + statSync(join(folder, `guide.sqlite${part}`)).size, 0);
    const other = writeGuide(folder, 'other');
    writeFileSync(source, testGuide({ channels: 100, programs: 300 }));
    await fetchEpg([source], trustNobody);
    expect(await titlesOf('channel100')).toEqual(['Programme']);
    await fetchEpg([other], trustNobody);
    const before = size();
    await clearEpgDataForSource(source);
    await expect.poll(size).toBeLessThan(before / 4);
    expect(await titlesOf('channel1')).toEqual(['other']);
    await clearEpgData();
    await expect.poll(size).toBeLessThan(before / 10);
    await fetchEpg([source], trustNobody);
    expect(await titlesOf('channel100')).toEqual(['Programme']);
  });
});

describe('after a host was killed', () => {
  /** Rows of guides that no source uses. */
  function countUnusedRows(folder: string): number {
    const guide = openGuide(folder);
    const { rows = -1 } =
      guide.first<{ rows: number }>`
        SELECT (SELECT count(*) FROM epg_channels WHERE data_number NOT IN (SELECT data_number FROM epg_guides))
          + (SELECT count(*) FROM epg_programs WHERE channel_id NOT IN (SELECT id FROM epg_channels)) AS rows` ??
      {};
    guide.close();
    return rows;
  }

  it('there is the earlier guide or the finished one, and nothing else', async () => {
    const folder = newFolder();
    let finished = 0;
    for (const delay of [0, 80, 160, 240]) {
      const host = fork(join(import.meta.dirname, 'importing-host.ts'), [folder, String(finished + 1)]);
      host.on('message', (number) => (finished = Number(number)));
      await once(host, 'message');
      await pause(delay);
      host.kill('SIGKILL');
      await once(host, 'exit');

      const { titlesOf, database, end } = await startHost(folder);
      const titles = await Promise.all(['channel1', 'channel100'].map(titlesOf));
      const [[title]] = titles;
      expect(titles).toEqual([[title], [title]]);
      expect(Number(/\d+$/.exec(title)?.[0])).toBeGreaterThanOrEqual(finished);
      expect(await database.ask('getChannelPrograms', 'channel100')).toHaveLength(300);
      await expect.poll(() => countUnusedRows(folder)).toBe(0);
      await end();
    }
  });
});

it('begins anew with a stored guide that is damaged', async () => {
  const folder = newFolder();
  const first = await startHost(folder);
  const source = join(folder, 'guide.xml');
  writeFileSync(source, testGuide({ channels: 20, title: 'Old' }));
  await first.fetchEpg([source], trustNobody);
  await first.end();

  const path = join(folder, 'guide.sqlite');
  const damages = [
    () => writeFileSync(path, 'not a database'),
    // Far in, where nobody looks at the start.
    () => {
      const file = openSync(path, 'r+');
      for (let page = 12; page < 60; page++) writeSync(file, Buffer.alloc(4096, 7), 0, 4096, page * 4096);
      closeSync(file);
    },
  ];
  for (const damage of damages) {
    damage();
    const host = await startHost(folder);
    await expect.poll(() => host.titlesOf('channel20')).toEqual([]);
    expect(readdirSync(folder)).toContain('guide.sqlite.damaged');
    expect(await host.forceFetchEpg(source, trustNobody)).toEqual({ success: true });
    expect(await host.titlesOf('channel20')).toEqual(['Old']);
    await host.end();
  }
});
