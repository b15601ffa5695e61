import type { M3uChannel } from '~common/playlists/playlist';
import { normalizeSearchText } from '~common/text/plain-text';

/** The names in the form in which they are compared, made once for each list: it may have 100,000 channels. */
const comparedNames = new WeakMap<readonly M3uChannel[], string[]>();

/** The channels with the text in their names. The text is in the form of `normalizeSearchText`, and trimmed. */
export function findChannelsByName(channels: readonly M3uChannel[], text: string): readonly M3uChannel[] {
  if (!text) return channels;
  const names = comparedNames.get(channels) ?? channels.map(({ name }) => normalizeSearchText(name));
  comparedNames.set(channels, names);
  return channels.filter((_channel, index) => names[index].includes(text));
}

/** The same for short lists that mix groups, whose titles count too. */
export function findChannels(channels: readonly M3uChannel[], text: string): readonly M3uChannel[] {
  if (!text) return channels;
  return channels.filter(({ name, group }) => normalizeSearchText(`${name} ${group.title}`).includes(text));
}
