/*
 * Measures the download of a file by the host's own code, in time against a bare HTTP copy and in
 * memory. Loaded as a module, the code offers the two measurements; forked with the word provider
 * it serves a gigabyte, and forked with the word download it fetches that gigabyte once. Each
 * child answers with a single message: the provider with its address, the downloader with the
 * bytes its memory grew by. setUp therefore waits for the provider's message before anything can
 * be fetched.
 */
import { fork } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { createWriteStream, mkdtempSync, rmSync } from 'node:fs';
import { createServer, get } from 'node:http';
import type { IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { receiveFile } from '../host/desktop/downloads/receive-file.ts';
import { AddressRules } from '../host/net/address-rules.ts';
import type { Measurement } from './measurement.ts';

const GIGABYTE = 1e9;

interface Input {
  provider: ChildProcess;
  url: string;
  folder: string;
}

/**
 * The provider sends its address only once it listens, so the address can be used as soon as it
 * arrives. In a process of its own, it does not share the thread that is being timed.
 */
async function setUp(): Promise<Input> {
  const provider = fork(import.meta.filename, ['provider']);
  const [url] = (await once(provider, 'message')) as [string];
  return { provider, url, folder: mkdtempSync(join(tmpdir(), 'tivox-bench-')) };
}

function tearDown({ provider, folder }: Input): void {
  provider.kill();
  rmSync(folder, { recursive: true });
}

async function download(url: string, folder: string): Promise<void> {
  const file = join(folder, 'download');
  const rules = new AddressRules({ privateAddresses: true, allowedHosts: [] });
  await receiveFile(url, file, { rules }, () => undefined);
  rmSync(file);
}

/**
 * With flush, the data is brought to the disk before the file closes, so that this is part of the
 * reference's time.
 */
async function copy({ url, folder }: Input): Promise<void> {
  const file = join(folder, 'copy');
  const [answer] = (await once(get(url), 'response')) as [IncomingMessage];
  await pipeline(answer, createWriteStream(file, { flush: true }));
  rmSync(file);
}

export const measurement: Measurement<Input>[] = [
  {
    name: 'Downloading 1 GB, against copying the bare answer to a file',
    setUp,
    run: ({ url, folder }) => download(url, folder),
    limit: { times: 1.25, reference: copy },
    tearDown,
  },
  {
    name: 'The memory that downloading 1 GB takes',
    setUp,
    // A new process for each run, so that memory kept from earlier work cannot hide the growth.
    // The answer is in bytes, and 150,000,000 of them are the 150 megabytes of the limit.
    async run({ url, folder }) {
      const [bytes] = (await once(fork(import.meta.filename, ['download', url, folder]), 'message')) as [
        number,
      ];
      return bytes / 1e6;
    },
    limit: { megabytes: 150 },
    tearDown,
  },
];

// In a process of its own, this file is one of the two sides.
const [role, url, folder] = process.argv.slice(2);
// process.send exists only in a process forked with a channel, so importing this module starts no
// server.
if (process.send && role === 'provider') {
  const part = Buffer.alloc(1e6, '\0film');
  const server = createServer(async (_request, response) => {
    response.writeHead(200, { 'Content-Length': GIGABYTE });
    // 1,000 parts of 1,000,000 bytes add up to exactly the Content-Length sent before.
    for (let sent = 0; sent < GIGABYTE; sent += part.length) {
      // write answers false when its buffer is full; without the wait for drain, the gigabyte
      // would pile up in the provider's memory.
      if (!response.write(part)) await once(response, 'drain');
    }
    response.end();
  });
  // Port 0 lets the system choose a free port, which is why the address has to be sent back.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  process.send(`http://127.0.0.1:${(server.address() as AddressInfo).port}/film.mkv`);
}
if (process.send && role === 'download') {
  // Taken after the modules are loaded, so that only what the download adds is counted.
  const before = process.memoryUsage.rss();
  let most = before;
  // What the system calls the most counts the process that has started this one, too.
  const watch = setInterval(() => (most = Math.max(most, process.memoryUsage.rss())), 5);
  await download(url, folder);
  clearInterval(watch);
  process.send(most - before);
}
