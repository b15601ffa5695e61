/** A channel of one guide: ids such as "2" are in many. */
export interface GuideChannelChoice {
  id: string;
  /** Address or path of the guide; empty for any. */
  source: string;
}

/** Under this text the host finds the channel, in place of an id or a name. */
export function guideChannelKey({ id, source }: GuideChannelChoice): string {
  return JSON.stringify([id, source]);
}

/** Null for a text that is an id or a name. */
export function readGuideChannelKey(key: string): GuideChannelChoice | null {
  if (!key.startsWith('["')) return null;
  try {
    const [id, source] = JSON.parse(key) as unknown[];
    return typeof id === 'string' && typeof source === 'string' ? { id, source } : null;
  } catch {
    return null;
  }
}
