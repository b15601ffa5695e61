import type { ResolvedPlayback } from '~common/playback-records';
import type { EpgProgram } from '~common/guide-records';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { isRadioChannel } from '~common/playlists/channel-kind';

/** A channel of a collection as players need it. */
export interface LiveItemDetail {
  playback: ResolvedPlayback;
  /** As its list has it; null for channels of portals. */
  channel: M3uChannel | null;
}

/** What differs between the kinds of sources. The items are channels of the given source. */
export interface ChannelResolver {
  /** Rejects when the channel can't be played. */
  resolve(item: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<LiveItemDetail>;
  /** By what the imported guides know a channel, unless the user chose another one; empty when they can't. */
  guideKeyOf(item: UnifiedCollectionItem): string;
  /** By what its source keeps that choice. */
  chosenNameOf(item: UnifiedCollectionItem): string | number | undefined;
}

/** A portal has a guide of its own. */
export interface PortalChannelResolver extends ChannelResolver {
  /** The next programmes, in their order. */
  nextPrograms(item: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<EpgProgram[]>;
  allPrograms(item: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<EpgProgram[]>;
}

/** Histories don't say it of every station, but their addresses may. */
export function isRadioItem({ radio = '', streamUrl: url = '' }: UnifiedCollectionItem): boolean {
  return isRadioChannel({ radio, url });
}
