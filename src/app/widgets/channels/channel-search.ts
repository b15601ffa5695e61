import { normalizeSearchText } from '~common/text/plain-text';

interface Named {
  readonly name: string;
}

/** The names in the form in which they are compared, made once for each list: it may have 100,000 channels. */
const comparedNames = new WeakMap<readonly Named[], string[]>();

/** The channels with the text in their names. The text is in the form of `normalizeSearchText`, and trimmed. */
export function findChannelsByName<Channel extends Named>(
  channels: readonly Channel[],
  text: string,
): readonly Channel[] {
  if (!text) return channels;
  const names = comparedNames.get(channels) ?? channels.map(({ name }) => normalizeSearchText(name));
  comparedNames.set(channels, names);
  return channels.filter((_channel, index) => names[index].includes(text));
}
