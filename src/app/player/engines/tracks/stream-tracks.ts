import type { PlayerTrack } from '../../controller/player-controller';
import type { PlayerEngineStats } from '../../controller/player-engine-hooks';

/** Tracks of one kind, of which one is chosen. */
export interface TrackList {
  list(): readonly PlayerTrack[];
  /** Ignores what is not in the list. */
  select(id: number): void;
}

/** What whoever plays a stream knows about it. Subtitles are not here: all libraries hand them to the media element. */
export interface StreamTracks {
  readonly audio: TrackList;
  /** Selected is the level that the user fixed; -1 makes the choice automatic again. */
  readonly quality: TrackList;
  readStats(): PlayerEngineStats | null;
}

const NONE: TrackList = { list: () => [], select: () => undefined };

export const NO_TRACKS: StreamTracks = { audio: NONE, quality: NONE, readStats: () => null };

/** Its own name, else its language. Empty for one that has neither; the controls number it. */
export function trackLabel(...names: (string | null | undefined)[]): string {
  return names.find(Boolean) ?? '';
}
