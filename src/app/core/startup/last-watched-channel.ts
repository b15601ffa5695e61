/*
 * Keeps one channel as JSON in local storage, and hands it back only when each field passes a
 * check, since the stored value may be missing, damaged or of another shape.
 */
import { readLocalJson, writeLocalJson } from '~/core/storage/local-storage';

const KEY = 'tivox-last-watched-channel-v1';
const PROVIDERS = ['xtreams', 'stalker', 'playlists'] as const;

/** The channel with which the next start may begin. */
export interface LastWatchedChannel {
  /** The kind of source, as addresses name it. */
  provider: (typeof PROVIDERS)[number];
  sourceId: string;
  contentId: string | number;
}

export function saveLastWatchedChannel({ provider, sourceId, contentId }: LastWatchedChannel): void {
  // Picks the three fields, so further properties of the object passed in aren't stored.
  writeLocalJson(KEY, { provider, sourceId, contentId });
}

export function readLastWatchedChannel(): LastWatchedChannel | null {
  // Stored JSON needn't be an object: for the string "stalker" the fields read below are
  // undefined, and the result is null.
  const stored = (readLocalJson(KEY) ?? {}) as { [Field in keyof LastWatchedChannel]?: unknown };
  const { sourceId, contentId } = stored;
  const provider = PROVIDERS.find((known) => known === stored.provider);
  const hasContent = typeof contentId === 'string' || typeof contentId === 'number';
  return provider && typeof sourceId === 'string' && sourceId !== '' && hasContent
    ? { provider, sourceId, contentId }
    : null;
}
