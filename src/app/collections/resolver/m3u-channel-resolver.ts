/*
 * Turns an item of an M3U list into a channel and its playback. The channel comes from the item
 * itself, else from the stored list, else it is built from the few fields of the item. The list
 * read last is kept as a promise, so that overlapping calls for it share one read. Guide key and
 * chosen name need no list and are answered at once.
 */
import { inject, Injectable } from '@angular/core';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { buildChannelPlayback } from '~/m3u/live/watched-channel';
import { guideKeyOf } from '~/playlists/guides/guide-keys';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import type { LiveItemDetail, ChannelResolver } from './channel-resolver';

/** Channels of M3U lists. */
@Injectable({ providedIn: 'root' })
export class M3uChannelResolver implements ChannelResolver {
  private readonly playlists = inject(PlaylistsService);
  /** Lists may be large, and who looks through a history goes from one entry to the next. */
  private lastList?: { key: string; channels: Promise<readonly M3uChannel[]> };

  async resolve(item: UnifiedCollectionItem, playlist: PlaylistMeta): Promise<LiveItemDetail> {
    // A failed read of the list rejects; only a channel that isn't in the list is built from the
    // item.
    const channel = item.m3uChannel ?? (await this.findChannel(item, playlist)) ?? toChannel(item);
    return { playback: buildChannelPlayback(channel, playlist), channel };
  }

  guideKeyOf(item: UnifiedCollectionItem): string {
    return guideKeyOf(item.m3uChannel ?? toChannel(item), undefined);
  }

  chosenNameOf({ m3uChannel, name }: UnifiedCollectionItem): string {
    return m3uChannel?.name ?? name;
  }

  /** Entries may share an address; then the id tells. */
  private async findChannel(
    { streamUrl, channelId }: UnifiedCollectionItem,
    playlist: PlaylistMeta,
  ): Promise<M3uChannel | undefined> {
    const channels = await this.channelsOf(playlist);
    // If two entries share the address and have the ids 'a' and 'b', channelId 'b' takes the
    // second and an unknown id the first. Without a match by address the id alone decides, so a
    // channel whose address has changed is still found.
    const sameAddress = channels.filter(({ url }) => url === streamUrl);
    return (
      sameAddress.find(({ id }) => id === channelId) ??
      sameAddress[0] ??
      channels.find(({ id }) => id === channelId)
    );
  }

  private async channelsOf({ _id: id, updateDate }: PlaylistMeta): Promise<readonly M3uChannel[]> {
    // With the date in the key, an updated list is read anew.
    const key = `${id} ${updateDate}`;
    if (this.lastList?.key !== key) {
      const channels = this.playlists
        .getPlaylist(id, { raw: false })
        .then((playlist) => playlist?.playlist?.items ?? []);
      this.lastList = { key, channels };
    }
    // Held here because another call may replace lastList during the wait.
    const list = this.lastList;
    try {
      return await list.channels;
    } catch (error) {
      // A failed read is dropped, so the next call tries again. The comparison spares a list that
      // took its place meanwhile.
      if (this.lastList === list) this.lastList = undefined;
      throw error;
    }
  }
}

/** What the history knows of a channel that its list no longer has. */
function toChannel(item: UnifiedCollectionItem): M3uChannel {
  // These defaults step in for undefined only, while ?? below also covers null.
  const { name, radio = '', groupTitle: title = '', tvgName = name } = item;
  return {
    id: item.channelId ?? '',
    name,
    url: item.streamUrl ?? '',
    raw: '',
    radio,
    timeshift: '',
    epgParams: '',
    group: { title },
    tvg: { id: item.tvgId ?? '', name: tvgName, url: '', logo: item.logo ?? '', rec: '' },
    catchup: { type: '', days: '', source: '' },
    http: { 'user-agent': '', referrer: '', origin: '' },
  };
}
