import type { M3uChannel } from '~common/playlists/playlist';

/** The text of an entry that only parts a list; null for a channel that can be watched. */
export type HeadingOf<Channel> = (channel: Channel) => string | null;

/** Providers part their lists by channels such as "##### UK #####" that play nothing. Null for a real channel. */
export function channelHeading(name: string): string | null {
  return /^\s*[^\p{L}\p{N}\s]{3,}\s*(.*?)\s*[^\p{L}\p{N}\s]{3,}\s*$/u.exec(name)?.[1] ?? null;
}

/** Lists also write channels like headings. Those have an address of their own, which no other heading has. */
export function headingsOfList(channels: readonly M3uChannel[]): HeadingOf<M3uChannel> {
  const candidates = channels.filter(({ name }) => channelHeading(name) !== null);
  const names = new Map<string, string>();
  const shared = new Set<string>();
  for (const { name, url } of candidates) {
    // One without words is no second entry of the same channel.
    if (names.has(url) && (names.get(url) !== name || channelHeading(name) === '')) shared.add(url);
    names.set(url, name);
  }
  const headings = new Set(
    candidates.filter(({ url }) => shared.has(url) || !hasAddress(url)).map(({ id }) => id),
  );
  return ({ id, name }) => (headings.has(id) ? channelHeading(name) : null);
}

/** False for "http://" or "#". */
function hasAddress(url: string): boolean {
  return /[\p{L}\p{N}]/u.test(url.replace(/^[a-z][a-z\d+.-]*:\/\//i, ''));
}

/** What can be watched of a list. */
export function withoutHeadings<Channel extends { readonly name?: string }>(
  channels: readonly Channel[],
  headingOf: HeadingOf<Channel> = ({ name }) => channelHeading(name ?? ''),
): readonly Channel[] {
  return channels.filter((channel) => headingOf(channel) === null);
}
