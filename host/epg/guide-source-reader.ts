import { isAscii } from 'node:buffer';
import { createReadStream, mkdirSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { dirname } from 'node:path';
import { Readable, pipeline } from 'node:stream';
import { fileURLToPath } from 'node:url';
import { constants, createGunzip } from 'node:zlib';
import { SECURITY_ERROR_CODES, epgSourceReferenceKind } from '../../common/epg/epg-source-reference.ts';
import { VLC_USER_AGENT } from '../../common/portals/stalker-box.ts';
import { decoderOfOldText } from '../../common/text/decode-text.ts';
import { hostText } from '../../common/text/host-texts.ts';
import { AddressRules, portOf } from '../net/address-rules.ts';
import { guardedRequest } from '../net/guarded-request.ts';
import type { GuardedAnswer, RequestLimits } from '../net/guarded-request.ts';
import { RequestFailure } from '../net/request-failure.ts';
import type { GuideFetchCall } from './guide-import-worker.ts';

type Bytes = AsyncIterable<Uint8Array>;

/** Guides of whole continents have a gigabyte. A small file can unpack to any size. */
const MOST_BYTES = 2 ** 32;
/** Some servers put their guide together before they answer. */
const LIMITS: RequestLimits = { bytes: MOST_BYTES, connect: 10_000, silence: 60_000, whole: 3_600_000 };

const confirmedAddress = new AddressRules({ privateAddresses: true, allowedHosts: [], confirmed: true });

/** The text of a guide in a file, unpacked, in pieces. Whoever stops before the end aborts the signal. */
export function readGuide(path: string, signal: AbortSignal): AsyncGenerator<string> {
  return decode(unpack(readFile(path, signal)));
}

/** Where a local source lies. */
export function guidePath(source: string): string {
  if (!epgSourceReferenceKind(source))
    throw new Error(hostText('This is neither a web address nor the full path of a file'));
  return URL.parse(source)?.protocol === 'file:' ? fileURLToPath(source) : source;
}

/** Whoever has a list from his own network wants its guide too. A list from elsewhere must not lead in there. */
function rulesFor(lists: string[]): AddressRules {
  const addresses = lists.map((list) => URL.parse(list)).filter((url) => url !== null);
  const allowedHosts = addresses.map((url) => `${url.hostname}:${portOf(url)}`);
  return new AddressRules({ privateAddresses: false, allowedHosts });
}

/** Brings a guide from the web into a file. Answers why it broke off, if it did: what has come may do. */
export async function fetchGuide(
  call: GuideFetchCall,
  signal: AbortSignal,
  throwIfFull: () => void,
): Promise<RequestFailure | undefined> {
  const { path } = call;
  const { body } = await requestGuide(call, signal);
  mkdirSync(dirname(path), { recursive: true });
  const file = await open(path, 'w');
  try {
    for await (const chunk of body) {
      throwIfFull();
      await file.write(chunk);
    }
    return undefined;
  } catch (error) {
    if (error instanceof RequestFailure && error.kind !== 'too-large') return error;
    throw error;
  } finally {
    await file.close();
  }
}

async function requestGuide(
  { address, lists, trust }: GuideFetchCall,
  signal: AbortSignal,
): Promise<GuardedAnswer> {
  const url = URL.parse(address);
  if (!url) throw new Error(hostText('This web address is not valid'));
  let answer: GuardedAnswer;
  try {
    answer = await guardedRequest(url, {
      rules: trust.trustedPrivateNetworkEpgUrls.includes(address) ? confirmedAddress : rulesFor(lists),
      trustedTlsHosts: trust.trustedInsecureTlsHosts,
      limits: LIMITS,
      headers: { 'User-Agent': VLC_USER_AGENT },
      signal,
    });
  } catch (error) {
    if (!(error instanceof RequestFailure) || error.code !== 'ERR_IP_BLOCKED') throw error;
    throw new RequestFailure('refused', hostText('This guide comes from a private network'), {
      code: SECURITY_ERROR_CODES.EpgPrivateNetworkBlocked,
    });
  }
  const { status } = answer;
  if (status < 200 || status > 299) {
    answer.close();
    const { host } = url;
    throw new RequestFailure('http', hostText('{{host}} answered with HTTP {{status}}', { host, status }), {
      status,
    });
  }
  return answer;
}

async function* readFile(path: string, signal: AbortSignal): Bytes {
  try {
    yield* createReadStream(path, { signal });
  } catch (error) {
    const { name, code } = error as NodeJS.ErrnoException;
    if (name === 'AbortError') throw error;
    const text = code === 'ENOENT' ? 'The file {{path}} was not found' : "The file {{path}} can't be read";
    throw new Error(hostText(text, { path }));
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
    if (isPacked(inner.beginning)) throw new Error(hostText('The guide is packed twice'));
    yield* inner.all;
  } catch (error) {
    if (!String((error as NodeJS.ErrnoException).code).startsWith('Z_')) throw error;
    throw new Error(hostText("The guide is damaged: it can't be unpacked"));
  }
}

function isPacked(beginning: Buffer): boolean {
  return beginning[0] === 0x1f && beginning[1] === 0x8b;
}

/** From its first letter beyond ASCII on, so much of a guide shows how it is written. */
const SAMPLE_BYTES = 2 ** 18;

async function* decode(bytes: Bytes): AsyncGenerator<string> {
  const { beginning, all } = await lookAhead(bytes);
  let decoder = utf16Decoder(beginning);
  let sample = Buffer.alloc(0);
  let length = 0;
  for await (const chunk of all) {
    length += chunk.length;
    if (length > MOST_BYTES) throw new Error(hostText('The guide is too large'));
    if (decoder) {
      yield decoder.decode(chunk, { stream: true });
      continue;
    }
    sample = Buffer.concat([sample, chunk]);
    if (isAscii(sample)) {
      // The same in all other encodings.
      yield sample.toString('latin1');
    } else {
      if (sample.length < SAMPLE_BYTES) continue;
      decoder = decoderFor(sample, beginning);
      yield decoder.decode(sample, { stream: true });
    }
    sample = Buffer.alloc(0);
  }
  decoder ??= decoderFor(sample, beginning);
  yield decoder.decode(sample);
}

/** The bytes say better than the declaration whether it is UTF-16: many guides were converted later. */
function utf16Decoder(beginning: Buffer): TextDecoder | undefined {
  const start = beginning.toString('latin1');
  if (/^(?:\xff\xfe|<\0)/.test(start)) return new TextDecoder('utf-16le');
  if (/^(?:\xfe\xff|\0<)/.test(start)) return new TextDecoder('utf-16be');
  return undefined;
}

/**
 * What is UTF-8 is read as such, whatever it is declared to be. A letter cut in half by its provider doesn't
 * make it anything else.
 */
function decoderFor(sample: Buffer, beginning: Buffer): TextDecoder {
  const letters = sample.toString().match(/[^\0-\x7f]/g) ?? [];
  const faulty = letters.filter((letter) => letter === '\ufffd');
  if (faulty.length <= letters.length / 2) return new TextDecoder();
  const declared = /^\s*<\?xml[^>]*?\sencoding\s*=\s*["']([^"']+)/.exec(beginning.toString('latin1'))?.[1];
  try {
    const decoder = new TextDecoder(declared?.trim());
    if (!decoder.encoding.startsWith('utf-')) return decoder;
  } catch {
    // An encoding that nobody knows.
  }
  return decoderOfOldText(sample);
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
