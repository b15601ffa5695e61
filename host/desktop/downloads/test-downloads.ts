/*
 * Gives tests a provider on this machine and a `Downloads` to run against it. `provide` serves
 * prepared answers such as `film` or `stalled`, `newDownloads` puts a test library behind the
 * downloads, and `reaches` waits until an entry has the wanted status. Both the server and the
 * downloads register their own end with the running test, so they have to be made within one.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { onTestFinished } from 'vitest';
import type { DownloadItem, DownloadRequest } from '../../../common/downloads/download.ts';
import type { DatabaseThreads } from '../../database/database-threads.ts';
import type { TestLibrary } from '../../database/test-library.ts';
import { newLibrary } from '../../database/test-library.ts';
import { AddressRules } from '../../net/address-rules.ts';
import { WatchedStreams } from '../watched-streams.ts';
import { Downloads } from './downloads.ts';

export type Answer = (request: IncomingMessage, response: ServerResponse) => void;

/** A provider that answers each request with the next of these; the last one stays. */
export async function provide(...answers: Answer[]): Promise<{ url: string; asked: IncomingMessage[] }> {
  const asked: IncomingMessage[] = [];
  const server = createServer((request, response) => {
    asked.push(request);
    // With answers A and B, the first request takes A out of the list, and B then serves the
    // second and all later ones.
    const answer = answers.length > 1 ? answers.shift() : answers[0];
    answer?.(request, response);
  });
  onTestFinished(() => {
    // `close` alone would wait for open connections, and a stalled answer never ends its own.
    server.closeAllConnections();
    server.close();
  });
  // Port 0 lets the system choose a free one, which `address()` knows only once the server
  // listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/film.mkv`, asked };
}

interface Habits {
  ranges?: boolean;
  /** The connection breaks after so many bytes. */
  cutAfter?: number;
  hasLength?: boolean;
}

export const film =
  (content: Buffer, { ranges = true, cutAfter, hasLength = true }: Habits = {}): Answer =>
  (request, response) => {
    // Of 1000 bytes, `bytes=100-` gets status 206, a length of 900 and `bytes 100-999/1000`.
    // Without a range, or with one from 0, the whole film comes with 200.
    const from = ranges ? Number(/bytes=(\d+)-/.exec(request.headers.range ?? '')?.[1] ?? 0) : 0;
    if (hasLength) response.setHeader('Content-Length', content.length - from);
    if (from > 0) {
      response.setHeader('Content-Range', `bytes ${from}-${content.length - 1}/${content.length}`);
    }
    response.writeHead(from > 0 ? 206 : 200);
    // `cutAfter` counts from the start of this answer, not of the film. The headers still promise
    // the whole rest, so the client can tell that bytes are lacking.
    const part = content.subarray(from, cutAfter === undefined ? undefined : from + cutAfter);
    if (cutAfter === undefined) response.end(part);
    else response.write(part, () => setTimeout(() => response.destroy(), 20));
  };

/** Begins and never goes on. */
export const stalled: Answer = (_request, response) => {
  response.writeHead(200, { 'Content-Length': 1000 });
  response.write('some bytes');
};

interface Surroundings {
  library?: TestLibrary;
  watched?: WatchedStreams;
  /** What the page answers to each question for a link. */
  links?: string[];
}

export async function newDownloads({
  library = newLibrary(),
  watched = new WatchedStreams(50),
  links = [],
}: Surroundings = {}) {
  // Calls the library's function of the same name directly, in place of a message to a thread.
  const database = {
    ask: async (name: keyof TestLibrary, ...args: never[]) =>
      (library[name] as (...args: never[]) => unknown)(...args),
  } as unknown as DatabaseThreads;
  const downloads = new Downloads({
    database,
    watched,
    rules: new AddressRules({ privateAddresses: true, allowedHosts: [] }),
    trustedTlsHosts: () => [],
    onUpdate: () => {},
    // Each question uses up one link; when none is left, the answer is null.
    onLinkWanted: (id) => downloads.giveLink(id, links.shift() ?? null, { Cookie: 'mac=box' }),
    pauses: [10, 10],
    rest: 50,
  });
  onTestFinished(() => downloads.end());
  await downloads.load();
  return { downloads, library, watched };
}

export const requestOf = (
  url: string,
  downloadFolder: string,
  more: Partial<DownloadRequest> = {},
): DownloadRequest => ({
  playlistId: 'p',
  contentType: 'vod',
  xtreamId: 1,
  title: 'The long film',
  url,
  downloadFolder,
  headers: {},
  ...more,
});

/** Resolves with the entry once it has this status. */
export async function reaches(
  downloads: Downloads,
  status: DownloadItem['status'],
  id = 1,
): Promise<DownloadItem> {
  for (;;) {
    const item = await downloads.get(id);
    // Looked at before the failure below, so that a test can also wait for `failed`. There is no
    // time limit here: the test's own has to end a wait in vain.
    if (item?.status === status) return item;
    if (item?.status === 'failed') throw new Error(item.errorMessage);
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
}
