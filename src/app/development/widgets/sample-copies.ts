/*
 * Builds the copies of a film around the caller's list. Play, pin and check are only passed back
 * to the caller.
 */
import { signal } from '@angular/core';
import type { FilmCopies } from '~/player/movie-copies/film-copies';

/** Copies that tell what is asked of them. */
export function sampleCopies(
  sources: FilmCopies['sources'],
  ask: (action: 'play' | 'pin' | 'check', id: string) => void,
): FilmCopies {
  // Kept here and not passed on: setAutoFailover() writes it, and the returned object exposes the
  // same signal.
  const autoFailoverEnabled = signal(false);
  return {
    sources,
    autoFailoverEnabled,
    matchKind: signal('title-year' as const),
    autoFailoverSupported: signal(true),
    playbackLive: signal(false),
    play: (id) => ask('play', id),
    togglePin: (id) => ask('pin', id),
    check: (id) => ask('check', id),
    setAutoFailover: (isOn) => autoFailoverEnabled.set(isOn),
  };
}
