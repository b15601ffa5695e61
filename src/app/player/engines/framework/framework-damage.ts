import type Player from 'video.js/dist/types/player';
import type { StreamRequest } from '../streaming/stream-request';

interface StreamingTech {
  vhs?: { playlists: { media(): { targetDuration: number } | undefined } };
}

/** The browser gives up at a damaged piece of an HLS stream. What comes behind it is good. */
export function skipDamage(player: Player, { isLive, signal }: StreamRequest): void {
  player.on('error', () => {
    const { vhs } = player.tech(true) as unknown as StreamingTech;
    const pieceSeconds = vhs?.playlists.media()?.targetDuration;
    if (player.error()?.code !== MediaError.MEDIA_ERR_DECODE || !pieceSeconds) return;
    const behind = (player.currentTime() ?? 0) + pieceSeconds;
    const reload = (): void => {
      if (signal.aborted) return;
      player.src(player.currentSource());
      if (!isLive) player.one('loadedmetadata', () => player.currentTime(behind));
    };
    // A channel would begin with the same piece until the next one has come.
    setTimeout(reload, isLive ? pieceSeconds * 1000 : 0);
  });
}
