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
 * it has come and lies on the disk. Rejects with a `RequestFailure`, or with the error of the file. The part goes only
 * for the same film: one of the size that was announced before.
 */
export async function receiveFile(
  url: string,
  path: string,
  request: FileRequest,
  onBytes: OnBytes,
): Promise<number> {
  const file = await open(path, constants.O_RDWR | constants.O_CREAT);
  try {
    const { body, at, total } = await askForRest(new URL(url), file, request);
    const size = await store(body, file, at, (bytes) => onBytes(bytes, total));
    if (total !== undefined && size !== total) {
      throw new RequestFailure('connection', hostText('The connection ended before the file did'));
    }
    await file.datasync();
    return size;
  } finally {
    await file.close();
  }
}

interface Rest {
  body: Body;
  /** Where in the file its first byte belongs. */
  at: number;
  total?: number;
}

async function askForRest(url: URL, file: FileHandle, request: FileRequest): Promise<Rest> {
  const ask = (range: Record<string, string>): Promise<GuardedAnswer> =>
    guardedRequest(url, {
      ...request,
      limits: LIMITS,
      headers: { ...request.headers, 'Accept-Encoding': 'identity', ...range },
    });
  const { size } = await file.stat();
  const from = Math.max(0, size - OVERLAP);
  let answer = await ask(from > 0 ? { Range: `bytes=${from}-` } : {});
  if (from > 0 && answer.status !== 200) {
    const total = totalOfRange(answer, from);
    const body = new Body(answer);
    if (total !== null && (await body.skip(await read(file, from, size)))) {
      return { body, at: size, total };
    }
    answer.close();
    // Another file, or none that is as long.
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
    const isSame =
      total === undefined || announced === undefined
        ? await body.beginsWith(await read(file, 0, Math.min(size, OVERLAP)))
        : total === announced;
    if (size > 0 && !isSame) {
      throw new RequestFailure('unreadable', hostText('The provider sent another file than before'));
    }
  } catch (error) {
    answer.close();
    throw error;
  }
  await file.truncate(0);
  return { body, at: 0, total };
}

function lengthOf({ headers }: GuardedAnswer): number | undefined {
  const length = headers['content-encoding'] ? NaN : Number(headers['content-length'] ?? NaN);
  return Number.isSafeInteger(length) ? length : undefined;
}

/** Undefined when the server doesn't know it; null when this is not the part that was asked for. */
function totalOfRange({ status, headers }: GuardedAnswer, from: number): number | undefined | null {
  const range = /^bytes (\d+)-\d*\/(\d+|\*)$/i.exec(headers['content-range']?.trim() ?? '');
  if (status !== 206 || !range || Number(range[1]) !== from) return null;
  return range[2] === '*' ? undefined : Number(range[2]);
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

  /** Leaves these bytes out when it begins with them. */
  async skip(bytes: Buffer): Promise<boolean> {
    if (!(await this.beginsWith(bytes))) return false;
    this.#beginning = this.#beginning.subarray(bytes.length);
    return true;
  }

  async *rest(): AsyncGenerator<Uint8Array> {
    if (this.#beginning.length > 0) yield this.#beginning;
    yield* { [Symbol.asyncIterator]: () => this.#chunks };
  }
}
