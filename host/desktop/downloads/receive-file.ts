import { constants, open } from 'node:fs/promises';
import type { FileHandle } from 'node:fs/promises';
import { hostText } from '../../../common/text/host-texts.ts';
import { guardedRequest } from '../../net/guarded-request.ts';
import type { GuardedAnswer, RequestOptions } from '../../net/guarded-request.ts';
import { RequestFailure, httpFailure } from '../../net/request-failure.ts';

/** So much of what is there is asked for again: only the same file has the same bytes. */
const OVERLAP = 64 * 1024;
const WRITE_AT_ONCE = 2 ** 18;
const WRITE_EVERY_MS = 500;
/** Enough to see what the answer is. */
const BEGINNING = 512;
/** A film never becomes one: trying again brings the same. */
export const PLAYLIST = 'PLAYLIST';
const LIMITS = { bytes: Infinity, connect: 15_000, silence: 60_000, whole: 2 ** 31 - 1 };

export type FileRequest = Pick<RequestOptions, 'rules' | 'headers' | 'signal' | 'trustedTlsHosts'> & {
  /** The size that an earlier answer has told. */
  announced?: number;
};
export type OnBytes = (bytes: number, total: number | undefined) => void;

/**
 * Stores what the address answers, or the rest of it when a part is there already. Resolves with the size when all of
 * it has come and lies on the disk. Rejects with a `RequestFailure`, or with the error of the file. What has come stays,
 * whatever the server sends next: what it sends once more is written over itself.
 */
export async function receiveFile(
  url: string,
  path: string,
  request: FileRequest,
  onBytes: OnBytes,
): Promise<number> {
  const file = await open(path, constants.O_RDWR | constants.O_CREAT);
  try {
    const { body, at, total = request.announced } = await askForRest(new URL(url), file, request);
    const { size: before } = await file.stat();
    const size = await store(body, file, at, (bytes) => onBytes(Math.max(bytes, before), total));
    if (size !== (total ?? Math.max(size, before))) {
      throw new RequestFailure('connection', hostText('The connection ended before the file did'));
    }
    await file.truncate(size);
    await file.datasync();
    return size;
  } finally {
    await file.close();
  }
}

interface Part {
  /** Where in the file its first byte belongs. */
  at: number;
  /** Of the whole file; undefined when the server doesn't know it. */
  total?: number;
}

async function askForRest(url: URL, file: FileHandle, request: FileRequest): Promise<Part & { body: Body }> {
  const ask = (range: Record<string, string>): Promise<GuardedAnswer> =>
    guardedRequest(url, {
      ...request,
      limits: LIMITS,
      headers: { ...request.headers, 'Accept-Encoding': 'identity', ...range },
    });
  const { size } = await file.stat();
  const goesOn = async (body: Body, at: number): Promise<boolean> =>
    body.beginsWith(await read(file, at, Math.min(size, at + OVERLAP)));
  const from = Math.max(0, size - OVERLAP);
  let answer = await ask(from > 0 ? { Range: `bytes=${from}-` } : {});
  if (from > 0 && answer.status !== 200) {
    const part = partOf(answer);
    const body = new Body(answer);
    if (part && part.at < size && (await goesOn(body, part.at))) return { body, ...part };
    answer.close();
    // Of another file, or of none that is as long.
    if (answer.status !== 206 && answer.status !== 416) throw httpFailure(answer.status);
    answer = await ask({});
  }
  if (answer.status !== 200) {
    answer.close();
    throw httpFailure(answer.status);
  }
  const { announced } = request;
  const total = lengthOf(answer);
  const body = new Body(answer);
  try {
    refuseText(await body.peek(BEGINNING));
    const hasSameBytes = await goesOn(body, 0);
    const isSame = total === undefined || announced === undefined ? hasSameBytes : total === announced;
    if (size > 0 && !isSame) {
      throw new RequestFailure('unreadable', hostText('The provider sent another file than before'));
    }
    // An earlier answer was another one of the same length.
    if (!hasSameBytes) await file.truncate(0);
  } catch (error) {
    answer.close();
    throw error;
  }
  return { body, at: 0, total };
}

function lengthOf({ headers }: GuardedAnswer): number | undefined {
  const length = headers['content-encoding'] ? NaN : Number(headers['content-length'] ?? NaN);
  return Number.isSafeInteger(length) ? length : undefined;
}

/** Some servers send another part than they were asked for. */
function partOf({ status, headers }: GuardedAnswer): Part | undefined {
  const range = /^bytes (\d+)-\d*\/(\d+|\*)$/i.exec(headers['content-range']?.trim() ?? '');
  if (status !== 206 || !range) return undefined;
  return { at: Number(range[1]), total: range[2] === '*' ? undefined : Number(range[2]) };
}

async function read(file: FileHandle, from: number, to: number): Promise<Buffer> {
  const bytes = Buffer.alloc(to - from);
  await file.read(bytes, 0, bytes.length, from);
  return bytes;
}

/** Providers answer many errors with a text, or nothing, and the status of success. */
function refuseText(beginning: Buffer): void {
  if (beginning.length === 0) throw new RequestFailure('unreadable', hostText('The provider sent nothing'));
  if (/^(?:\u00ef\u00bb\u00bf)?\s*#EXTM3U/i.test(beginning.toString('latin1'))) {
    const message = hostText('The provider sent a playlist instead of the file');
    throw new RequestFailure('unreadable', message, { code: PLAYLIST });
  }
  // The head of every film has bytes that no text has.
  if (!beginning.some((byte) => byte < 9 || (byte > 13 && byte < 32))) {
    throw new RequestFailure('unreadable', hostText('The provider sent a message instead of the file'));
  }
}

/** Answers where the file ends then. What has come before a failure is kept. */
async function store(
  body: Body,
  file: FileHandle,
  at: number,
  onBytes: (bytes: number) => void,
): Promise<number> {
  let waiting: Uint8Array[] = [];
  let length = 0;
  let writtenAt = Date.now();
  const write = async (): Promise<void> => {
    const bytes = Buffer.concat(waiting, length);
    waiting = [];
    length = 0;
    for (let done = 0; done < bytes.length;) {
      const { bytesWritten } = await file.write(bytes, done, bytes.length - done, at);
      done += bytesWritten;
      at += bytesWritten;
    }
    writtenAt = Date.now();
    onBytes(at);
  };
  try {
    for await (const chunk of body.rest()) {
      waiting.push(chunk);
      length += chunk.length;
      if (length >= WRITE_AT_ONCE || Date.now() - writtenAt > WRITE_EVERY_MS) await write();
    }
  } finally {
    await write();
  }
  return at;
}

/** The body of an answer whose beginning can be looked at first. */
class Body {
  readonly #chunks: AsyncIterator<Uint8Array>;
  #beginning: Buffer = Buffer.alloc(0);

  constructor(answer: GuardedAnswer) {
    this.#chunks = answer.body[Symbol.asyncIterator]();
  }

  /** Fewer bytes when there are no more. */
  async peek(length: number): Promise<Buffer> {
    while (this.#beginning.length < length) {
      const { done, value } = await this.#chunks.next();
      if (done) break;
      this.#beginning = Buffer.concat([this.#beginning, value]);
    }
    return this.#beginning.subarray(0, length);
  }

  async beginsWith(bytes: Buffer): Promise<boolean> {
    return (await this.peek(bytes.length)).equals(bytes);
  }

  async *rest(): AsyncGenerator<Uint8Array> {
    if (this.#beginning.length > 0) yield this.#beginning;
    yield* { [Symbol.asyncIterator]: () => this.#chunks };
  }
}
