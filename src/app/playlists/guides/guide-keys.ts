import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';

type GuideChannels = PlaylistMeta['guideChannels'];

/** The guide channel that the user chose: for a channel of a list by its name, for others by the provider's id. */
export function chosenGuideKey(chosen: GuideChannels, channel: string | number): string | undefined {
  const name = `${channel}`.trim();
  return chosen && Object.hasOwn(chosen, name) ? chosen[name] : undefined;
}

/** The key under which the guide is asked for a channel of a list; empty when it can't know it. */
export function guideKeyOf({ tvg, name }: Pick<M3uChannel, 'tvg' | 'name'>, chosen: GuideChannels): string {
  return chosenGuideKey(chosen, name) ?? (tvg?.id?.trim() || tvg?.name?.trim() || name?.trim() || '');
}
