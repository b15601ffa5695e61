/*
 * Takes `Downloads` through films that arrive whole, in parts, wrongly or not at all, from local
 * servers that answer by a script. Each test provides the answers, starts one or two requests and
 * waits until an entry reaches a state; then it compares the files, the entry and the requests the
 * server was asked. Entries are found by number, 1 for the first one started. The last answer of a
 * script also serves the requests after it.
 */
import { spawnSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import {
  chmodSync,
  existsSync,
  readFileSync,
  readdirSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, it, onTestFinished } from 'vitest';
import { newFolder } from '../../database/test-library.ts';
import { film, newDownloads, provide, reaches, requestOf, stalled } from './test-downloads.ts';
import type { Answer } from './test-downloads.ts';

/**
 * Random bytes, so that a part from another file or from the wrong place shows when the result is
 * compared.
 */
const content = randomBytes(300_000);
const other = randomBytes(300_000);
/**
 * A complete film of its own, but far shorter than the 300,000 bytes that are wanted.
 */
const notice = film(randomBytes(1000), { ranges: false });
const refuse =
  (status: number): Answer =>
  (_request, response) =>
    response.writeHead(status).end();
/** Begins the rest some thousand bytes before it was asked to, and breaks off. */
const otherPart: Answer = (_request, response) => {
  // Promises the 200,000 bytes from 100,000 on but sends only 50,000 of them. The short wait lets
  // these arrive before the connection is destroyed.
  response.writeHead(206, { 'Content-Range': `bytes 100000-299999/300000`, 'Content-Length': 200_000 });
  response.write(content.subarray(100_000, 150_000), () => setTimeout(() => response.destroy(), 20));
};
/**
 * No status is set, so the text arrives with 200 as if it were the film.
 */
const text =
  (body: string): Answer =>
  (_request, response) =>
    response.end(body);

// Each row has the answers in order and the number of requests they should take. With another
// film's first 200,000 bytes on disk, for example, the second request shows that the rest does not
// fit, and a third is needed to get the right film.
it.each<[string, Answer[], number]>([
  ['at once', [film(content)], 1],
  ['without a length', [film(content, { hasLength: false })], 1],
  ['after the connection broke', [film(content, { cutAfter: 200_000 }), film(content)], 2],
  [
    'after it broke, from a server without ranges',
    [film(content, { cutAfter: 200_000 }), film(content, { ranges: false })],
    2,
  ],
  ['after a server was overloaded', [refuse(503), film(content)], 2],
  ['when the rest belongs to another file', [film(other, { cutAfter: 200_000 }), film(content)], 3],
  [
    'after a refusal with the status of success',
    [film(content, { cutAfter: 200_000 }), text('Too many connections'), film(content)],
    3,
  ],
  ['after an empty answer', [film(content, { cutAfter: 200_000 }), text(''), film(content)], 3],
  ['after another film, such as a notice', [film(content, { cutAfter: 200_000 }), notice, film(content)], 3],
  [
    'from a server without lengths and ranges',
    [
      film(content, { cutAfter: 200_000, hasLength: false }),
      film(content, { ranges: false, hasLength: false }),
    ],
    2,
  ],
])('stores a whole film %s', async (_, answers, requests) => {
  const folder = newFolder();
  const { url, asked } = await provide(...answers);
  const { downloads } = await newDownloads();
  expect(await downloads.start(requestOf(url, folder))).toEqual({ success: true });
  const { filePath, bytesDownloaded } = await reaches(downloads, 'completed');
  expect(filePath).toBe(join(folder, 'The long film.mkv'));
  expect(readFileSync(filePath ?? '').equals(content)).toBe(true);
  expect(bytesDownloaded).toBe(content.length);
  // The `.part` file must be gone too.
  expect(readdirSync(folder)).toEqual(['The long film.mkv']);
  // An exact count also shows a request that was not needed.
  expect(asked).toHaveLength(requests);
});

// These answers end the download with an error; the ones in the next table only make it wait.
it.each<[string, Answer, string]>([
  ['a playlist', text('#EXTM3U\n#EXT-X-VERSION:3'), 'a playlist instead'],
  ['an answer that it is gone', refuse(404), 'no longer has the file'],
])('takes %s for no film', async (_, answer, message) => {
  const folder = newFolder();
  const { url } = await provide(answer);
  const { downloads } = await newDownloads();
  await downloads.start(requestOf(url, folder));
  await expect(reaches(downloads, 'completed')).rejects.toThrow(message);
  // A part may stay, but nothing may stand under a film's own name.
  expect(readdirSync(folder).filter((name) => !name.endsWith('.part'))).toEqual([]);
});

it.each<[string, Answer, string]>([
  ['refuses', refuse(403), 'refused the download (403)'],
  ['sends a message', text('{"error":"Too many connections"}'), 'a message instead'],
  ['sends nothing', text(''), 'sent nothing'],
  ['breaks off', (_request, response) => response.destroy(), 'No connection'],
])('waits with all that is queued while the provider %s', async (_, answer, message) => {
  const folder = newFolder();
  // Eight bad answers come before the film, so the downloads have to keep trying well after the
  // first failure.
  const { url, asked } = await provide(...Array<Answer>(8).fill(answer), film(content));
  const { downloads } = await newDownloads();
  for (const xtreamId of [1, 2]) await downloads.start(requestOf(url, folder, { xtreamId }));
  const errorMessage = expect.stringContaining(message) as string;
  // The entry stays queued and carries the reason why it waits.
  await expect.poll(() => downloads.get(1)).toMatchObject({ status: 'queued', errorMessage });
  const items = await Promise.all([reaches(downloads, 'completed', 1), reaches(downloads, 'completed', 2)]);
  // The reason is cleared once the film has come.
  expect(items.map((item) => item.errorMessage)).toEqual([undefined, undefined]);
  // Eight bad answers and one good one for each of the two films make ten.
  expect(asked).toHaveLength(10);
});

it('takes a new link with its headers each time where links expire', async () => {
  const folder = newFolder();
  const old = await provide(refuse(403));
  // The 403 would be the answer to a second use of this link, which must not happen.
  const first = await provide(film(content, { cutAfter: 200_000 }), refuse(403));
  const second = await provide(film(content));
  const { downloads } = await newDownloads({ links: [first.url, second.url] });
  await downloads.start(requestOf(old.url, folder, { portalLink: { cmd: '/media/7.mpg' } }));
  const { filePath } = await reaches(downloads, 'completed');
  expect(readFileSync(filePath ?? '').equals(content)).toBe(true);
  // The address in the request is not asked at all, and each new link exactly once.
  expect([old, first, second].map(({ asked }) => asked.length)).toEqual([0, 1, 1]);
  // At least five digits mean that it goes on at byte 10,000 or later, so the part from the first
  // link was kept.
  expect(second.asked[0].headers).toMatchObject({
    range: expect.stringMatching(/^bytes=\d{5,}-$/),
    cookie: 'mac=box',
  });
});

it('keeps what has come when only another film is sent', async () => {
  const folder = newFolder();
  // The notice is also the answer to each later try, so the right film never comes.
  const { url } = await provide(film(content, { cutAfter: 200_000 }), notice);
  const { downloads } = await newDownloads();
  await downloads.start(requestOf(url, folder));
  await expect
    .poll(async () => (await downloads.get(1))?.errorMessage)
    .toBe('The provider sent another file than before');
  // Up to 200,000 bytes were sent; the lower bound leaves room for some that were lost when the
  // connection broke.
  expect(statSync(join(folder, 'The long film.mkv.part')).size).toBeGreaterThan(100_000);
});

it.each<[string, Answer]>([
  ['ignores where to go on', film(content, { cutAfter: 50_000, ranges: false })],
  ['sends another part', otherPart],
  ['sends the rest of another file', film(other)],
])('keeps what has come when a provider %s', async (_, answer) => {
  const folder = newFolder();
  // After the wrong answer comes the right film, but from its start and only 50,000 bytes of it.
  // That is less than what is on disk and must not replace it.
  const fromStart = film(content, { cutAfter: 50_000, ranges: false });
  const { url, asked } = await provide(
    film(content, { cutAfter: 200_000 }),
    answer,
    fromStart,
    film(content),
  );
  const { downloads } = await newDownloads();
  await downloads.start(requestOf(url, folder));
  const { filePath } = await reaches(downloads, 'completed');
  expect(readFileSync(filePath ?? '').equals(content)).toBe(true);
  // The last request begins at the same byte as the second, so the answers between them neither
  // cut nor lengthened the part.
  expect(asked.at(-1)?.headers.range).toBe(asked[1].headers.range);
});

it('waits for the disk on which a download has begun', async () => {
  const folder = newFolder();
  // The second answer stalls, which leaves time to pause while a part is on disk.
  const { url, asked } = await provide(film(content, { cutAfter: 200_000 }), stalled, film(content));
  const { downloads } = await newDownloads();
  await downloads.start(requestOf(url, folder));
  // The second request goes out only after the first connection broke, so by then the part exists.
  while (asked.length < 2) await pause(5);
  await downloads.pause(1);
  // Stands for a disk that is unplugged: the folder is gone from its path, but its content is
  // kept.
  renameSync(folder, `${folder}-unplugged`);
  const elsewhere = newFolder();
  // Another folder is accepted but not used, since the part lies in the first one.
  expect(await downloads.resume(1, elsewhere)).toEqual({ success: true });
  // The message has to name the folder that is missing.
  await expect.poll(async () => (await downloads.get(1))?.errorMessage).toMatch(folder);
  renameSync(`${folder}-unplugged`, folder);
  const { filePath } = await reaches(downloads, 'completed');
  expect(filePath).toBe(join(folder, 'The long film.mkv'));
  expect(readdirSync(elsewhere)).toEqual([]);
  // A range shows that it went on with the part and did not begin again.
  expect(asked[2].headers.range).toBeDefined();
});

it('keeps titles apart that share a name, and never touches a file that is there', async () => {
  const folder = newFolder();
  writeFileSync(join(folder, 'The long film.mkv'), 'mine');
  const { url } = await provide(film(content));
  const { downloads } = await newDownloads();
  // The titles differ in id and playlist but give the same file name, and both are started at
  // once.
  const requests = [1, 2].map((xtreamId) => requestOf(url, folder, { xtreamId, playlistId: `p${xtreamId}` }));
  await Promise.all(requests.map((request) => downloads.start(request)));
  await Promise.all([reaches(downloads, 'completed', 1), reaches(downloads, 'completed', 2)]);
  // The name is taken by the user's file, so the two films get (2) and (3).
  expect(readdirSync(folder).sort()).toEqual([
    'The long film (2).mkv',
    'The long film (3).mkv',
    'The long film.mkv',
  ]);
  expect(readFileSync(join(folder, 'The long film.mkv'), 'utf8')).toBe('mine');
});

it('refuses a title that is there or on its way, until its file is gone', async () => {
  const folder = newFolder();
  const { url } = await provide(film(content));
  const { downloads } = await newDownloads();
  const request = requestOf(url, folder);
  // The second start does not wait for the first, so the title has to count as taken while the
  // first is still being entered.
  const [, second] = await Promise.all([downloads.start(request), downloads.start(request)]);
  expect(second).toMatchObject({ success: false, reason: 'already-in-progress' });
  const { filePath = '' } = await reaches(downloads, 'completed');
  expect(await downloads.start(request)).toMatchObject({ reason: 'already-downloaded' });
  rmSync(filePath);
  // The file is looked for again when the entry is read, so a deletion outside the program is
  // noticed.
  expect(await downloads.get(1)).toMatchObject({ fileAvailability: 'missing' });
  // The same title can be loaded again under its old entry, and the file returns to the same path.
  expect(await downloads.redownloadMissing(1)).toEqual({ success: true });
  await reaches(downloads, 'completed');
  expect(existsSync(filePath)).toBe(true);
});

it('loads one title of a source at a time, and what is removed leaves nothing behind', async () => {
  const folder = newFolder();
  // A stalled answer never ends by itself, so the states below change only through the calls of
  // the test.
  const { url } = await provide(stalled);
  const { downloads } = await newDownloads();
  for (const xtreamId of [1, 2]) await downloads.start(requestOf(url, folder, { xtreamId }));
  await reaches(downloads, 'downloading', 1);
  expect(await downloads.get(2)).toMatchObject({ status: 'queued' });
  expect(await downloads.pause(1)).toEqual({ success: true });
  // Pausing the first makes room for the second, with nothing else to start it.
  await reaches(downloads, 'downloading', 2);
  await downloads.cancel(2);
  // Cancelling deletes the part of the second at once, while the paused one keeps its part to go
  // on with.
  expect(readdirSync(folder)).toEqual(['The long film.mkv.part']);
  await downloads.remove(1);
  // Also clears the cancelled entry, as the empty list below shows.
  expect(await downloads.clearCompleted('p')).toEqual({ success: true });
  expect(await downloads.list()).toEqual([]);
  expect(readdirSync(folder)).toEqual([]);
});

it('waits while the provider still counts the download before', async () => {
  const folder = newFolder();
  // The second download starts after the first is done and meets the refusal. It has to wait and
  // ask again, not fail.
  const { url } = await provide(film(content), refuse(458), film(content));
  const { downloads } = await newDownloads();
  for (const xtreamId of [1, 2]) await downloads.start(requestOf(url, folder, { xtreamId }));
  await reaches(downloads, 'completed', 1);
  await reaches(downloads, 'completed', 2);
});

it('makes room for a viewer of the same account, and goes on afterwards', async () => {
  const folder = newFolder();
  const { url, asked } = await provide(stalled, film(content));
  const { downloads, watched } = await newDownloads();
  await downloads.start(requestOf(url, folder));
  while (asked.length < 1) await new Promise((resolve) => setTimeout(resolve, 5));
  // False, because no download uses that host and so none had to stop.
  expect(await watched.begin('player', 'http://elsewhere.example/live/1.ts')).toBe(false);
  expect(await downloads.get(1)).toMatchObject({ status: 'downloading' });
  // The same host with another path counts as the same account. When `begin` answers, the download
  // is already back in the queue.
  expect(await watched.begin('player', url.replace('film.mkv', 'live/1.ts'))).toBe(true);
  expect(await downloads.get(1)).toMatchObject({ status: 'queued' });
  // The server has to see the connection close, since an open one would still count for the
  // provider.
  await expect.poll(() => asked[0].destroyed).toBe(true);
  watched.end('player');
  await reaches(downloads, 'completed');
  // True although nothing runs now: the provider may still count the connection that has just
  // ended.
  const mayBeCounted = await watched.begin('player', url);
  expect(mayBeCounted, 'a download that has ended by itself').toBe(true);
});

it('leaves a viewer alone whose provider only the new link names', async () => {
  const folder = newFolder();
  const { url, asked } = await provide(film(content));
  // The viewer watches at the provider's host, but the request below names only the portal. The
  // conflict can be seen only when the new link is there.
  const { downloads, watched } = await newDownloads({ links: [url, url] });
  await watched.begin('player', url);
  const request = { portalLink: { cmd: '/media/7.mpg' } };
  await downloads.start(requestOf('http://portal.example/', folder, request));
  // The link is fetched and kept in the entry, but the download goes back to the queue without
  // using it.
  await expect.poll(async () => (await downloads.get(1))?.url).toBe(url);
  await reaches(downloads, 'queued');
  // Not one request may reach the provider while the viewer is there.
  expect(asked).toEqual([]);
  watched.end('player');
  const { filePath } = await reaches(downloads, 'completed');
  expect(filePath).toBe(join(folder, 'The long film.mkv'));
});

it('goes on after a restart with what was not finished', async () => {
  const folder = newFolder();
  const { url, asked } = await provide(film(content, { cutAfter: 200_000 }), stalled, film(content));
  const { downloads, library } = await newDownloads();
  await downloads.start(requestOf(url, folder));
  // With the second request out, the first 200,000 bytes have been sent and the entry is in the
  // middle of its work.
  while (asked.length < 2) await new Promise((resolve) => setTimeout(resolve, 5));

  // As after a crash: the entry still says that it runs.
  const { downloads: next } = await newDownloads({ library });
  const { status, bytesDownloaded = 0 } = (await next.get(1)) ?? {};
  expect(status).toBe('queued');
  expect(bytesDownloaded).toBeGreaterThan(100_000);
  // The first one ends only after `next` has read the entry, so its end cannot have tidied the
  // entry beforehand.
  await downloads.end();
  const { filePath } = await reaches(next, 'completed');
  expect(readFileSync(filePath ?? '').equals(content)).toBe(true);
  // The third request comes from `next` and goes on behind the part that was there.
  expect(asked[2].headers.range).toBeDefined();
});

/**
 * False also where there is no `mount` command, since the status is then null.
 */
const mount = (...args: string[]): boolean => spawnSync('mount', args).status === 0;

it('waits with all that is queued while the disk is full, and then goes on with what has come', async ({
  skip,
}) => {
  const folder = newFolder();
  // 200k are 204,800 bytes, too few for the film's 300,000, so the disk fills up in the middle of
  // it.
  const isSmall = mount('-t', 'tmpfs', '-o', 'size=200k', 'tmpfs', folder);
  if (!isSmall) skip('Only the administrator can have a small disk');
  onTestFinished(() => void spawnSync('umount', [folder]));
  const { url, asked } = await provide(film(content));
  const { downloads } = await newDownloads();
  for (const xtreamId of [1, 2]) await downloads.start(requestOf(url, folder, { xtreamId }));
  await expect.poll(async () => (await downloads.get(1))?.errorMessage).toBe('The disk is full');
  // Time in which a wrong second request would show up in `asked`.
  await pause(200);
  const waiting = await downloads.list();
  // Only the download that met the full disk carries the message; the other waits without one.
  expect(waiting.map(({ status, errorMessage }) => [status, errorMessage])).toEqual([
    ['queued', 'The disk is full'],
    ['queued', undefined],
  ]);
  expect(asked).toHaveLength(1);

  // Growing the disk keeps its files. One megabyte has room for both films, 600,000 bytes in all.
  expect(mount('-o', 'remount,size=1m', folder)).toBe(true);
  const { filePath } = await reaches(downloads, 'completed', 1);
  expect(readFileSync(filePath ?? '').equals(content)).toBe(true);
  // The second request has a range, so what had come before the disk was full is used.
  expect(asked[1].headers.range).toBeDefined();
  await reaches(downloads, 'completed', 2);
});

// Each row spoils the folder in its own way before the download starts. The second is left out
// where `getuid` is missing or gives 0. Mode 0o500 lets the owner list and enter the folder but
// not write to it.
it.each<[string, (folder: string) => void]>([
  ['is gone', (folder) => rmSync(folder, { recursive: true })],
  // Root can write everywhere, and Windows knows no such folders.
  ...(!process.getuid?.()
    ? []
    : ([['is read-only', (folder) => chmodSync(folder, 0o500)]] as [string, (folder: string) => void][])),
])('says so when the folder %s, and can try again elsewhere', async (_, spoil) => {
  const folder = newFolder();
  const { url } = await provide(film(content));
  const { downloads } = await newDownloads();
  spoil(folder);
  // The start itself fails and names the folder, so the user hears of it at once.
  expect(await downloads.start(requestOf(url, folder))).toMatchObject({
    success: false,
    error: expect.stringContaining(folder),
  });
  // The failed start has still left an entry, which can be retried with another folder.
  expect(await downloads.retry(1, newFolder())).toEqual({ success: true });
  await reaches(downloads, 'completed');
});
