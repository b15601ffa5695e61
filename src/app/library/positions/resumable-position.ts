import { computed, resource, type Signal } from '@angular/core';
import type { PlaybackPosition } from '~common/players/player-records';
import { positionWatchState } from './watch-state';

type Position = PlaybackPosition | null | undefined;

/** A copy of a film in some source. */
export interface FilmCopy {
  id: string;
  playlistId: string;
  contentId: number;
  /** The one that the user prefers. */
  isPinned: boolean;
}

export interface PrimaryActionState {
  /** Null also while that of a preferred copy is being read. */
  position: Signal<PlaybackPosition | null>;
  hasPosition: Signal<boolean>;
  /** The preferred copy, when it is not the one that the page shows. */
  foreignPin: Signal<FilmCopy | null>;
}

/** Begun, not finished, and of known length. */
export function hasResumablePosition(position: Position): boolean {
  return positionWatchState(position) === 'in-progress';
}

/** Where a film goes on, in seconds; null where it begins at its start. */
export function resumeSecondsOf(position: Position): number | null {
  return position && hasResumablePosition(position) ? position.positionSeconds : null;
}

/** Where the main button of a film resumes: it plays the preferred copy, so that copy's position counts. */
export function createPrimaryActionState({
  sources,
  routePlaylistId,
  routeContentId,
  routePosition,
  livePosition,
  load,
}: {
  sources: Signal<readonly FilmCopy[]>;
  /** The film that the page shows. */
  routePlaylistId: Signal<string | null | undefined>;
  routeContentId: Signal<number | null | undefined>;
  routePosition: Signal<Position>;
  /** The position saved last, of whichever copy plays. */
  livePosition: Signal<Position>;
  load: (copy: FilmCopy) => Promise<PlaybackPosition | null>;
}): PrimaryActionState {
  const foreignPin = computed(
    () => {
      const pinned = sources().find((copy) => copy.isPinned);
      const isShown = pinned?.playlistId === routePlaylistId() && pinned?.contentId === routeContentId();
      return pinned && !isShown ? pinned : null;
    },
    // The list is made anew at every change of any copy.
    { equal: (a, b) => a?.id === b?.id },
  );
  const stored = resource({
    params: () => foreignPin() ?? undefined,
    loader: ({ params: copy }) => load(copy),
  });
  const position = computed(() => {
    const pin = foreignPin();
    if (!pin) return routePosition() ?? null;
    if (!stored.hasValue()) return null;
    const live = livePosition();
    const isOfPin = live?.playlistId === pin.playlistId && live.contentXtreamId === pin.contentId;
    return isOfPin ? live : stored.value();
  });
  return { position, hasPosition: computed(() => hasResumablePosition(position())), foreignPin };
}
