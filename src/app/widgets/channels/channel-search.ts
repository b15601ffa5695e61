import { effect } from '@angular/core';
import { normalizeSearchText } from '~common/text/plain-text';
import { mapInSlices } from '~/core/async/map-in-slices';
import { channelHeading, type HeadingOf } from './channel-heading';

interface Named {
  readonly name: string;
}

/** The names in the form in which they are compared, made once for each list: it may have 100,000 channels. */
const comparedNames = new WeakMap<readonly Named[], string[]>();
const comparedName = ({ name }: Named): string => normalizeSearchText(name);

/** Makes the names ready before somebody searches, so that the first letter doesn't hold up the page. */
export function prepareChannelSearch(lists: () => readonly (readonly Named[])[]): void {
  effect(() => void prepareNames(lists()));
}

async function prepareNames(lists: readonly (readonly Named[])[]): Promise<void> {
  const missing = lists.filter((channels) => !comparedNames.has(channels));
  const names = await mapInSlices(missing.flat(), comparedName);
  let from = 0;
  for (const channels of missing) comparedNames.set(channels, names.slice(from, (from += channels.length)));
}

/**
 * The channels with the text in their names, without headings, which nobody looks for. The text is in the form of
 * `normalizeSearchText`, and trimmed.
 */
export function findChannelsByName<Channel extends Named>(
  channels: readonly Channel[],
  text: string,
  headingOf: HeadingOf<Channel> = ({ name }) => channelHeading(name),
): readonly Channel[] {
  if (!text) return channels;
  const names = comparedNames.get(channels) ?? channels.map(comparedName);
  comparedNames.set(channels, names);
  return channels.filter((channel, index) => names[index].includes(text) && headingOf(channel) === null);
}
