/** The words in which portals refuse a stream. */
const REFUSAL_KEYS: Partial<Record<string, string>> = {
  nothing_to_play: 'PORTALS.CONTENT_NOT_AVAILABLE',
  limit: 'PORTALS.STREAM_LIMIT',
  link_fault: 'PORTALS.LINK_FAULT',
  access_denied: 'PORTALS.NOT_IN_SUBSCRIPTION',
};

/** Why a portal's stream did not start, as the key of a text. An error may bring its own as `messageKey`. */
export function playbackFailureKey(error: unknown): string {
  const { message, messageKey } = (error ?? {}) as { message?: unknown; messageKey?: string };
  return messageKey ?? REFUSAL_KEYS[String(message).toLowerCase()] ?? 'PORTALS.PLAYBACK_ERROR';
}
