/*
 * Turns one request to `player_api.php` into JSON bytes or a failure with a reason.
 * `requestXtream` builds the address and headers, leaves the call to `askPortal`, and sorts what
 * comes back: JSON passes through unchanged, an empty answer becomes `null`, and anything else
 * throws a `RequestFailure`, worded by the server itself where its answer is short and readable.
 */
import { readText } from '../../common/portals/fields.ts';
import type { XtreamRequest } from '../../common/portals/portal-requests.ts';
import { VLC_USER_AGENT } from '../../common/portals/stalker-box.ts';
import { hostText } from '../../common/text/host-texts.ts';
import type { RequestLimits } from './guarded-request.ts';
import { askPortal } from './portal-request.ts';
import type { PortalOptions } from './portal-request.ts';
import { PROVIDER_MOVED, RequestFailure } from './request-failure.ts';

/**
 * Counted in bytes, before decoding: 256 may still be a reason, 257 are not.
 */
const LONGEST_REASON = 256;
/** Whole catalogues, which servers need a minute to put together. */
const LARGE_LISTS = new Set(['get_live_streams', 'get_vod_streams', 'get_series']);

export interface XtreamOptions extends PortalOptions {
  listLimits: RequestLimits;
}

type Request = Pick<XtreamRequest, 'url' | 'params' | 'macAddress' | 'userAgent'>;

/** The server's answer, in JSON; null when there is nothing in it. */
export async function requestXtream(
  { url, params, macAddress, userAgent }: Request,
  { listLimits, ...options }: XtreamOptions,
): Promise<Uint8Array> {
  const target = new URL(url);
  // `/tv//` becomes `/tv/player_api.php`, and a bare `/` leaves no double slash.
  target.pathname = `${target.pathname.replace(/\/+$/, '')}/player_api.php`;
  const headers = {
    'User-Agent': userAgent || VLC_USER_AGENT,
    ...(macAddress && { Cookie: `mac=${macAddress}` }),
  };
  const isList = LARGE_LISTS.has(params['action']);
  // Spread last, so that for large lists these limits win over those in `options`.
  const { json, beginning } = await askPortal(target, params, headers, {
    ...options,
    ...(isList && { isSlow: true, limits: listLimits }),
  });
  if (json) return json;
  // So some servers answer what they don't know.
  if (beginning.length === 0) return Buffer.from('null');
  const text = new TextDecoder().decode(beginning);
  // A short page would otherwise pass as a reason, and its markup would be read as words.
  const isPage = /^\s*<(?:!doctype|html)/i.test(text);
  // Some say in words why they don't answer.
  const reason = isPage || beginning.length > LONGEST_REASON ? '' : readText(text);
  if (reason !== '') throw new RequestFailure('unreadable', reason, { code: 'xtream-no-list' });
  throw new RequestFailure(
    'unreadable',
    hostText('{{host}} did not answer with valid data', { host: target.host }),
    {
      ...(isPage && { code: PROVIDER_MOVED }),
    },
  );
}
