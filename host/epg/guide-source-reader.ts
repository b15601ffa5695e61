import { createReadStream } from 'node:fs';
import { STATUS_CODES } from 'node:http';
import { Readable, pipeline } from 'node:stream';
import { fileURLToPath } from 'node:url';
import { constants, createGunzip } from 'node:zlib';
import type { EpgTrustOptions } from '../../common/bridge/bridge-records.ts';
import { SECURITY_ERROR_CODES, epgSourceReferenceKind } from '../../common/epg/epg-source-reference.ts';
import { VLC_USER_AGENT } from '../../common/portals/stalker-box.ts';
import { AddressRules } from '../net/address-rules.ts';
import { guardedRequest } from '../net/guarded-request.ts';
import type { GuardedAnswer, RequestLimits } from '../net/guarded-request.ts';
import { RequestFailure } from '../net/request-failure.ts';

type Bytes = AsyncIterable<Uint8Array>;

/** Guides of whole continents have a gigabyte. A small file can unpack to any size. */
const MOST_BYTES = 2 ** 32;
/** Some servers put their guide together before they answer. */
const LIMITS: RequestLimits = { bytes: MOST_BYTES, connect: 10_000, silence: 60_000, whole: 3_600_000 };

const publicAddresses = new AddressRules({ privateAddresses: false, allowedHosts: [] });
const confirmedAddress = new AddressRules({ privateAddresses: true, allowedHosts: [], confirmed: true });

/**
 * The text of a guide from the web or from a file, unpacked, in pieces. Whoever stops before the end aborts
 * the signal.
 */
export async function* readGuideSource(
  source: string,
  trust: EpgTrustOptions,
  signal: AbortSignal,
): AsyncGenerator<string> {
  const kind = epgSourceReferenceKind(source);
  if (!kind) throw new Error('This is neither a web address nor the full path of a file');
  const packed = kind === 'remote' ? fetchGuide(source, trust, signal) : readFile(guidePath(source), signal);
  yield* decode(unpack(packed));
}

/** Where a local source lies. */
export function guidePath(source: string): string {
  return URL.parse(source)?.protocol === 'file:' ? fileURLToPath(source) : source;
}

async function* fetchGuide(address: string, trust: EpgTrustOptions, signal: AbortSignal): Bytes {
  const url = URL.parse(address);
  if (!url) throw new Error('This web address is not valid');
  let answer: GuardedAnswer;
  try {
    answer = await guardedRequest(url, {
      rules: trust.trustedPrivateNetworkEpgUrls.includes(address) ? confirmedAddress : publicAddresses,
      trustedTlsHosts: trust.trustedInsecureTlsHosts,
      limits: LIMITS,
      headers: { 'User-Agent': VLC_USER_AGENT },
      signal,
    });
  } catch (error) {
    if (!(error instanceof RequestFailure) || error.code !== 'ERR_IP_BLOCKED') throw error;
    throw new RequestFailure('refused', 'This guide comes from a private network', {
      code: SECURITY_ERROR_CODES.EpgPrivateNetworkBlocked,
    });
  }
  const { status } = answer;
  if (status < 200 || status > 299) {
    answer.close();
    throw new RequestFailure('http', `${url.host} answered: ${status} ${STATUS_CODES[status] ?? ''}`, {
      status,
    });
  }
  yield* answer.body;
}

async function* readFile(path: string, signal: AbortSignal): Bytes {
  try {
    yield* createReadStream(path, { signal });
  } catch (error) {
    const { name, code } = error as NodeJS.ErrnoException;
    if (name === 'AbortError') throw error;
    throw new Error(`The file ${path} ${code === 'ENOENT' ? 'was not found' : "can't be read"}`);
  }
}

/** Guides are packed as files, whatever the server says of them. */
async function* unpack(bytes: Bytes): Bytes {
  const { beginning, all } = await lookAhead(bytes);
  if (!isPacked(beginning)) {
    yield* all;
    return;
  }
  // A cut one is read as far as it goes; the text then lacks its end.
  const unpacked = pipeline(
    Readable.from(all),
    createGunzip({ finishFlush: constants.Z_SYNC_FLUSH }),
    () => undefined,
  );
  try {
    const inner = await lookAhead(unpacked);
    if (isPacked(inner.beginning)) throw new Error('The guide is packed twice');
    yield* inner.all;
  } catch (error) {
    if (!String((error as NodeJS.ErrnoException).code).startsWith('Z_')) throw error;
    throw new Error("The guide is damaged: it can't be unpacked");
  }
}

function isPacked(beginning: Buffer): boolean {
  return beginning[0] === 0x1f && beginning[1] === 0x8b;
}

async function* decode(bytes: Bytes): AsyncGenerator<string> {
  const { beginning, all } = await lookAhead(bytes);
  const decoder = new TextDecoder(encodingOf(beginning));
  let length = 0;
  for await (const chunk of all) {
    length += chunk.length;
    if (length > MOST_BYTES) throw new Error('The guide is too large');
    yield decoder.decode(chunk, { stream: true });
  }
  yield decoder.decode();
}

/** The bytes say better than the declaration whether it is UTF-16: many guides were converted later. */
function encodingOf(beginning: Buffer): string {
  const start = beginning.toString('latin1');
  if (/^(?:\xff\xfe|<\0)/.test(start)) return 'utf-16le';
  if (/^(?:\xfe\xff|\0<)/.test(start)) return 'utf-16be';
  const declared = /^\s*<\?xml[^>]*?\sencoding\s*=\s*["']([^"']+)/.exec(start)?.[1] ?? 'utf-8';
  try {
    const { encoding } = new TextDecoder(declared.trim());
    return encoding.startsWith('utf-16') ? 'utf-8' : encoding;
  } catch {
    return 'utf-8';
  }
}

const BEGINNING = 256;

/** The first bytes, and all of them once more. */
async function lookAhead(bytes: Bytes): Promise<{ beginning: Buffer; all: Bytes }> {
  const chunks = bytes[Symbol.asyncIterator]();
  let beginning = Buffer.alloc(0);
  while (beginning.length < BEGINNING) {
    const { done, value } = await chunks.next();
    if (done) break;
    beginning = Buffer.concat([beginning, value]);
  }
  return {
    beginning: beginning.subarray(0, BEGINNING),
    all: (async function* () {
      yield beginning;
      yield* { [Symbol.asyncIterator]: () => chunks };
    })(),
  };
}
