import { open } from 'node:fs/promises';
import type { SourceHealth } from '../../common/portals/portal-requests.ts';
import { decodeText } from '../../common/text/decode-text.ts';
import { readBody, requireSuccess } from '../net/guarded-request.ts';
import type { GuardedAnswer } from '../net/guarded-request.ts';
import { RequestFailure } from '../net/request-failure.ts';

const TELLING_BYTES = 64;

/** Judges an M3U source by how its list begins, or by how reading it failed. */
export async function judgeM3uSource(beginning: Promise<Uint8Array>): Promise<SourceHealth> {
  try {
    const text = decodeText(await beginning);
    return beginsLikePlaylist(text)
      ? { state: 'active', reason: 'available', confirmedInactive: false }
      : { state: 'unavailable', reason: 'invalid', confirmedInactive: false };
  } catch (error) {
    const { kind, status } = error instanceof RequestFailure ? error : {};
    if (status === 401 || status === 403) {
      return { state: 'inactive', reason: 'auth', confirmedInactive: false };
    }
    const reason = kind === 'timeout' ? 'timeout' : 'unknown';
    return { state: 'unavailable', reason, confirmedInactive: false };
  }
}

/** Not a page or a message in place of the list. */
function beginsLikePlaylist(text: string): boolean {
  return /^\s*(?:#|[a-z]+:\/\/)/i.test(text);
}

/** MPEG-TS or an HLS playlist. */
export function beginsLikeStream(beginning: Uint8Array): boolean {
  return beginning[0] === 0x47 || /^\s*#EXTM3U/.test(decodeText(beginning));
}

/** No picture takes less, and hardly any radio. */
const LEAST_BYTES_A_SECOND = 8000;

/** How long a stream can be at most, where that is known. Some servers answer with a short clip that says why. */
export function longestStreamSeconds(beginning: Uint8Array, length: number): number | undefined {
  if (beginning[0] === 0x47) return length > 0 ? length / LEAST_BYTES_A_SECOND : undefined;
  const list = decodeText(beginning);
  if (!list.includes('#EXT-X-ENDLIST')) return undefined;
  return [...list.matchAll(/^#EXTINF:([\d.]+)/gm)].reduce((sum, [, seconds]) => sum + Number(seconds), 0);
}

export function readBeginning(answer: GuardedAnswer): Promise<Uint8Array> {
  return readBody(requireSuccess(answer), TELLING_BYTES);
}

export async function readFileBeginning(path: string): Promise<Uint8Array> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(TELLING_BYTES), 0, TELLING_BYTES, 0);
    return buffer.subarray(0, bytesRead);
  } finally {
    await file.close();
  }
}
