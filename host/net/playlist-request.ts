import { VLC_USER_AGENT } from '../../common/portals/stalker-box.ts';
import { safeDecodeUriComponent } from '../../common/text/loose-values.ts';
import { sanitizePlaylistTitle } from '../../common/text/plain-text.ts';
import { hostText } from '../../common/text/host-texts.ts';
import type { ParseThread, PlaylistText } from '../threads/parse-thread.ts';
import { guardedRequest, readBody, requireSuccess } from './guarded-request.ts';
import type { RequestOptions } from './guarded-request.ts';
import { readingFailure } from './request-failure.ts';

/**
 * In bytes, on average over a list of the largest size. A few megabytes can hold millions of empty entries, whose
 * records would take gigabytes, and the turn of all others.
 */
const SHORTEST_ENTRY = 128;

export interface PlaylistOptions extends Omit<RequestOptions, 'headers' | 'method'> {
  parseThread: ParseThread;
}

export interface PlaylistRequest {
  url: string;
  /** Absent: told from the address. */
  title?: string;
  userAgent?: string;
  referrer?: string;
  origin?: string;
}

/** Fetches an M3U list and makes its record, in JSON. Rejects with the status 422 when there is no channel in it. */
export async function fetchPlaylist(
  { url, title, userAgent, referrer, origin }: PlaylistRequest,
  { parseThread, ...options }: PlaylistOptions,
): Promise<Uint8Array> {
  const target = new URL(url);
  const headers = {
    'User-Agent': userAgent || VLC_USER_AGENT,
    ...(referrer && { Referer: referrer }),
    ...(origin && { Origin: origin }),
  };
  const answer = await guardedRequest(target, { ...options, headers });
  const bytes = await readBody(requireSuccess(answer));
  const mostChannels = options.limits.bytes / SHORTEST_ENTRY;
  const source = { source: url, kind: 'URL', userAgent } as const;
  const text = { bytes, title: title || titleOf(target), mostChannels, ...source };
  const record = await readPlaylist(parseThread, text, options.signal);
  // The text is gone.
  options.memory?.release();
  options.memory?.take(record.length);
  return record;
}

/** Makes the record of a list, wherever it comes from. */
export async function readPlaylist(
  parseThread: ParseThread,
  text: PlaylistText,
  signal?: AbortSignal,
): Promise<Uint8Array> {
  try {
    return await parseThread.readPlaylist(text, signal);
  } catch (error) {
    throw readingFailure(error, hostText('The playlist holds too many channels'));
  }
}

/** Many lists come from a script, whose name says nothing. */
function titleOf(url: URL): string {
  const file = safeDecodeUriComponent(url.pathname.split('/').at(-1) ?? '');
  return sanitizePlaylistTitle(/\.m3u8?$/i.test(file) ? file : '', url.hostname);
}
