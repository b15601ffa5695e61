/** Why a portal's stream did not start, as the key of a text. */
export function playbackFailureKey(error: unknown): string {
  const { message } = (error ?? {}) as { message?: unknown };
  return message === 'nothing_to_play' ? 'PORTALS.CONTENT_NOT_AVAILABLE' : 'PORTALS.PLAYBACK_ERROR';
}
