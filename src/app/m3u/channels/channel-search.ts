import type { M3uChannel } from '~common/playlists/playlist';
import { normalizeSearchText } from '~common/text/plain-text';

/** For short lists that mix groups, whose titles count too. The text is in the form of `normalizeSearchText`, trimmed. */
export function findChannels(channels: readonly M3uChannel[], text: string): readonly M3uChannel[] {
  if (!text) return channels;
  return channels.filter(({ name, group }) => normalizeSearchText(`${name} ${group.title}`).includes(text));
}
