import type { Failure } from '../failures.ts';
import { epoch } from './loops.ts';
import type { Scene } from './loops.ts';

/** What makes life hard for players, as real providers send it. */
export interface Habit {
  readonly title: string;
  readonly scene: Scene;
  /** In MPEG-TS too, not in HLS only. */
  readonly hasTransportStream?: boolean;
  /** Length of a film; without it the channel never ends. */
  readonly seconds?: number;
  /** What happens to a request for a segment, or for the list of them. */
  fail?(segment?: number): Failure | undefined;
}

/** For the last 20 seconds of each minute since the start. */
const isAway = () => ((Date.now() - epoch) / 1000) % 60 >= 40;
const inFormat = (title: string, scene: Scene): Habit => ({ title, scene, hasTransportStream: true });

/** By the names in their addresses: `/stream/ac3.m3u8`. */
export const HABITS: Readonly<Record<string, Habit>> = {
  ac3: inFormat('Sound in AC-3', 'ac3'),
  eac3: inFormat('Sound in E-AC-3', 'eac3'),
  mp2: inFormat('Sound in MP2', 'mp2'),
  hevc: inFormat('Picture in HEVC', 'hevc'),
  hevcac3: inFormat('Picture in HEVC, sound in AC-3', 'hevcac3'),
  mpeg2: inFormat('Picture in MPEG-2, sound in MP2', 'mpeg2'),
  interlaced: inFormat('Interlaced picture, sound in AC-3', 'interlaced'),
  smooth: inFormat('High definition with 50 pictures a second', 'smooth'),
  damaged: {
    title: 'One piece in six is damaged',
    scene: 'lagoon',
    fail: (segment = 0) => (segment % 6 === 5 ? 'damaged' : undefined),
  },
  refused: {
    title: 'Lists segments and refuses them (403)',
    scene: 'ember',
    fail: (segment) => (segment === undefined ? undefined : '403'),
  },
  expired: {
    title: 'A film that is refused after 20 seconds (403)',
    scene: 'ember',
    seconds: 120,
    fail: (segment = 0) => (segment >= 5 ? '403' : undefined),
  },
  away: {
    title: 'Its server is away for 20 seconds of each minute',
    scene: 'indigo',
    fail: () => (isAway() ? 'refuse' : undefined),
  },
  silent: {
    title: 'Its server is silent for 20 seconds of each minute',
    scene: 'indigo',
    fail: () => (isAway() ? 'hang' : undefined),
  },
};
