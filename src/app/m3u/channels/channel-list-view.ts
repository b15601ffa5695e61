/** The lists of an M3U source's channels. */
export const CHANNEL_LIST_VIEWS = ['all', 'groups', 'favorites', 'recent'] as const;
export type ChannelListView = (typeof CHANNEL_LIST_VIEWS)[number];
