import type { ServerResponse } from 'node:http';
import { send } from '../http.ts';
import type { Exchange } from '../http.ts';

/** An account or a box that streams are counted for. */
export interface Viewer {
  readonly habits: readonly string[];
  openStreams: number;
  /** How long a stream counts after its end, where only one is allowed. */
  countedSeconds: number;
}

/** Counts streams as providers do. */
export class Seats<V extends Viewer> {
  readonly #taken = new Map<V, { path: string; until: number }>();
  readonly #streams = new Map<V, Set<ServerResponse>>();

  /** Whether a stream of this viewer counts now. */
  isTaken(viewer: V): boolean {
    return (this.#taken.get(viewer)?.until ?? 0) > Date.now();
  }

  /** True when this is one stream too many, and has its answer. */
  refuse(exchange: Exchange, viewer: V): boolean {
    const { path, response } = exchange;
    const { habits } = viewer;
    const other = this.#taken.get(viewer);
    const isStrict = habits.includes('strict-count');
    const isOther = other?.path !== path || isStrict;
    if (habits.includes('one-stream') && other && isOther && other.until > Date.now()) {
      const isMute = habits.includes('mute-refusals');
      if (isMute) response.removeHeader('Access-Control-Allow-Origin');
      send(exchange, 'text/html', '', isMute ? 200 : isStrict ? 403 : 458);
      return true;
    }
    const streams = this.#streams.get(viewer) ?? new Set();
    this.#streams.set(viewer, streams);
    if (habits.includes('takes-over')) for (const stream of streams) stream.destroy();
    const own = { path, until: Infinity };
    this.#taken.set(viewer, own);
    viewer.openStreams = streams.add(response).size;
    response.on('close', () => {
      streams.delete(response);
      viewer.openStreams = streams.size;
      own.until = Date.now() + viewer.countedSeconds * 1000;
    });
    return false;
  }
}
