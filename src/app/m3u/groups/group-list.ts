import type { M3uChannel } from '~common/playlists/playlist';
import { normalizeSearchText } from '~common/text/plain-text';
import { nameOrder } from '~/core/locale/formats';
import type { Translator } from '~/core/locale/translator';
import type { HeadingOf } from '~/widgets/channels/channel-heading';
import { findChannelsByName } from '~/widgets/channels/channel-search';

/** Channels that belong together. Those without a group are in the one with an empty title. */
export interface ChannelGroup {
  /** As it stands in the list; groups are known by it. */
  title: string;
  channels: readonly M3uChannel[];
}

/** In the order of the list, behind groups that are named by a number alone. */
export function groupChannelsByTitle(channels: readonly M3uChannel[]): ChannelGroup[] {
  const groups = Object.groupBy(channels, ({ group }) => group.title);
  return Object.entries(groups).map(([title, members = []]) => ({ title, channels: members }));
}

/** By the digits in their titles, taken together as one number; then those without digits. */
export function sortGroups(groups: readonly ChannelGroup[]): ChannelGroup[] {
  const compare = nameOrder();
  return groups
    .map((group) => ({ group, number: Number(group.title.replace(/\D/g, '') || Infinity) }))
    .sort((a, b) => (a.number === b.number ? compare(a.group.title, b.group.title) : a.number - b.number))
    .map(({ group }) => group);
}

/** The groups whose titles have the text, and of the others the channels that have it in their names. */
export function searchGroups(
  groups: readonly ChannelGroup[],
  text: string,
  headingOf: HeadingOf<M3uChannel>,
): readonly ChannelGroup[] {
  if (!text) return groups;
  return groups
    .map((group) =>
      hasInTitle(group, text)
        ? group
        : { ...group, channels: findChannelsByName(group.channels, text, headingOf) },
    )
    .filter(({ channels }) => channels.length > 0);
}

/** Takes a text in the form of `normalizeSearchText`, trimmed. */
export function hasInTitle({ title }: Pick<ChannelGroup, 'title'>, text: string): boolean {
  return normalizeSearchText(title).includes(text);
}

/** Providers like to shout: "UK: SPORTS" is shown as "Uk: Sports". */
export function groupDisplayName(title: string, translate: Translator): string {
  return title === ''
    ? translate('CHANNELS.UNGROUPED')
    : title.replace(
        /([\p{L}\p{N}])([\p{L}\p{N}\p{M}]*)/gu,
        (_word, first: string, rest: string) => first.toUpperCase() + rest.toLowerCase(),
      );
}

/** The title of the group to show: that of a channel just chosen, else the one shown before, else the first. */
export function chooseGroup(
  groups: readonly ChannelGroup[],
  { shown, ofChannel, isNewChannel }: { shown?: string; ofChannel?: string; isNewChannel: boolean },
): string | undefined {
  const titles = groups.map(({ title }) => title);
  const candidates = isNewChannel ? [ofChannel, shown] : [shown, ofChannel];
  return candidates.find((title) => title !== undefined && titles.includes(title)) ?? titles[0];
}
