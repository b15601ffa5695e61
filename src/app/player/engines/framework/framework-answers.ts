import type Player from 'video.js/dist/types/player';
import { noteReadable } from '../../diagnostics/browser-access';
import { sentInsteadOfPlaylist } from '../../diagnostics/playback-diagnostic';
import { followOlderLists } from '../streaming/older-lists';
import { Refusals } from '../streaming/refusals';
import type { StreamRequest } from '../streaming/stream-request';

interface StreamingTech {
  vhs: {
    xhr: { onResponse(listener: ResponseListener): void };
    playlists: { pause(): void; load(isLater: boolean): void };
  };
  on(event: string, listener: () => void): void;
}
type ResponseListener = (
  request: { uri?: string },
  error: unknown,
  response?: { statusCode: number; body?: unknown },
) => void;

const NETWORK_ERROR = 2;

/**
 * Reads the answers that the framework's streaming engine gets, and ends what it would try forever without a word: web
 * pages in place of a playlist, which it takes for a channel that has not begun, and streams that the server refuses.
 */
export function followAnswers(player: Player, request: StreamRequest): void {
  const { url, carried } = request;
  const tech = player.tech(true) as unknown as StreamingTech;
  const takeList = followOlderLists(request);
  let refusal = { status: 0, isSegment: false };
  // Again when the stream is loaded anew.
  player.on('xhr-hooks-ready', () =>
    tech.vhs.xhr.onResponse(({ uri }, _, response) => {
      const { statusCode: status = 0, body } = response ?? {};
      const isSegment = body instanceof ArrayBuffer;
      if (status > 0) noteReadable(url);
      if (status >= 400) refusal = { status, isSegment };
      else if (isSegment) carried?.read(body);
      else if (typeof body === 'string' && uri !== undefined && takeList(uri, body)) {
        // It would look for its place in this one and find none.
        tech.vhs.playlists.pause();
        tech.vhs.playlists.load(true);
      }
      const sentInstead = uri === url && status === 200 && !isSegment && sentInsteadOfPlaylist(body);
      if (sentInstead) player.error({ code: NETWORK_ERROR, metadata: { sentInstead } } as never);
    }),
  );
  const refusals = new Refusals();
  player.on('timeupdate', () => refusals.forget());
  tech.on('retryplaylist', () => {
    const { status, isSegment } = refusal;
    if (!refusals.isFinal(status)) return;
    const error = { code: NETWORK_ERROR, status, metadata: { errorType: 'networkbadstatus', isSegment } };
    player.error(error as never);
  });
}
