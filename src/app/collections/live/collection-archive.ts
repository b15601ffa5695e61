/*
 * Finds the address of a past programme for a channel in a collection, to play it or to copy it. A
 * channel with a playlist record is answered from that record; an Xtream item is first described
 * as a past programme, with its live address, and then searched for. Whatever is neither ends in
 * null. The function at the end tells by the same split how many days back a channel goes.
 */
import { inject, Injectable } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { ArchiveCopyService } from '~/epg/catchup/archive-copy.service';
import { ChannelArchive } from '~/playlists/channels/channel-archive.service';
import { catchupDaysOf, hasCatchup } from '~/playlists/channels/channel-catchup';
import { getXtreamArchiveDays, isXtreamCatchupAvailable } from '~/widgets/channels/xtream-catchup';
import { type PastProgram, XtreamPastPrograms } from '~/xtream/live/past-programs.service';
import type { LiveItemDetail } from '../resolver/channel-resolver';
import { StreamResolver } from '../resolver/stream-resolver.service';

/**
 * The channel field decides the route in this class: when it is set, the item's source type is not
 * looked at.
 */
type Channel = LiveItemDetail & { item: UnifiedCollectionItem };

/** Past programmes of channels of any source. Stalker portals have none here. */
@Injectable()
export class CollectionArchive {
  private readonly resolver = inject(StreamResolver);
  private readonly lists = inject(ChannelArchive);
  private readonly pastPrograms = inject(XtreamPastPrograms);
  private readonly copies = inject(ArchiveCopyService);

  /** The address of a programme; null when there is none. */
  async find(
    channel: Channel,
    program: EpgProgram,
    search: Parameters<XtreamPastPrograms['find']>[1],
  ): Promise<string | null> {
    if (channel.channel) return this.lists.addressOf(channel.channel, program);
    // Null for an item that is not from Xtream, which ends the search. A search that fails counts
    // as nothing found, but an error in the description itself reaches the caller.
    const past = await this.describe(channel, program);
    return past && this.pastPrograms.find(past, search).catch(() => null);
  }

  async copy(channel: Channel, program: EpgProgram): Promise<void> {
    // The lookup is handed over as a function, so the copy service decides when it runs. It takes
    // no search from the player, unlike find.
    await this.copies.copy(async () => {
      if (channel.channel) return this.lists.addressOf(channel.channel, program);
      const past = await this.describe(channel, program);
      return past && this.pastPrograms.findBesidePlayer(past);
    }, channel.item.playlistId);
  }

  private async describe({ item, playback }: Channel, program: EpgProgram): Promise<PastProgram | null> {
    if (item.sourceType !== 'xtream') return null;
    return this.resolver.describePastProgram(item, program, playback.streamUrl);
  }
}

/** How far back a channel can be watched: null where it can't, 0 days where the end is not known. */
export function archiveDaysOf(
  item: UnifiedCollectionItem,
  channel: LiveItemDetail['channel'],
): number | null {
  // The playlist record has the last word: without catch-up there the answer is null, even if the
  // item has archive fields.
  if (channel) return hasCatchup(channel) ? catchupDaysOf(channel) : null;
  const archive = { tv_archive: item.tvArchive, tv_archive_duration: item.tvArchiveDuration };
  return isXtreamCatchupAvailable(archive) ? getXtreamArchiveDays(archive) : null;
}
