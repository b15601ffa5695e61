import type Player from 'video.js/dist/types/player';

interface StreamingTech {
  vhs: { xhr: { onResponse(listener: ResponseListener): void } };
  on(event: string, listener: () => void): void;
}
type ResponseListener = (
  request: { uri?: string },
  error: unknown,
  response?: { statusCode: number; body?: unknown },
) => void;

const NETWORK_ERROR = 2;
/** So often it may ask for a stream that stands still. */
const MOST_RETRIES = 5;

/**
 * Ends what the framework would wait for without a word: web pages in place of a playlist, which it takes for a channel
 * that has not begun, and streams that break off.
 */
export function refuseHopelessStreams(player: Player, url: string): void {
  player.one('xhr-hooks-ready', () => {
    const tech = player.tech(true) as unknown as StreamingTech;
    tech.vhs.xhr.onResponse(({ uri }, _, response) => {
      const isAnswer = uri === url && response?.statusCode === 200 && typeof response.body === 'string';
      if (isAnswer && !/^\s*#EXT/.test(String(response.body))) player.error(NETWORK_ERROR);
    });
    let retries = 0;
    player.on('timeupdate', () => (retries = 0));
    tech.on('retryplaylist', () => {
      retries += 1;
      if (retries > MOST_RETRIES) player.error(NETWORK_ERROR);
    });
  });
}
