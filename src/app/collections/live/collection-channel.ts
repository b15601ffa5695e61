import { computed, inject, Injectable, signal } from '@angular/core';
import { Subject } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import type { ResolvedPlayback } from '~common/playback-records';
import type { M3uChannel } from '~common/playlists/playlist';
import { isDashUrl } from '~common/players/stream-container';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { RecentDataService } from '~/library/collections/recent-data.service';
import { type ArchiveSearch, type ChannelForm, WatchedChannel } from '~/player/live/watched-channel';
import { buildPlaybackSessionKey, type PlaybackSessionKey } from '~/player/playback/playback-session-key';
import { isRadioChannel } from '~common/playlists/channel-kind';
import { isRadioItem } from '../resolver/channel-resolver';
import { StreamResolver } from '../resolver/stream-resolver.service';
import { CollectionArchive } from './collection-archive';

/** What a page of favourites or history watches. */
@Injectable()
export class CollectionChannel extends WatchedChannel<UnifiedCollectionItem> {
  private readonly resolver = inject(StreamResolver);
  private readonly archive = inject(CollectionArchive);
  private readonly recent = inject(RecentDataService);

  private readonly recorded = new Subject<UnifiedCollectionItem>();
  /** Channels as they stand in the history now. */
  readonly recorded$ = this.recorded.asObservable();

  /** The last channel of a list that was looked up there. */
  private readonly found = signal<{ uid: string; channel: M3uChannel } | null>(null);
  readonly uid = computed(() => this.channel()?.uid ?? null);
  /** As its list has it; null for channels of portals. */
  readonly m3uChannel = computed(() => {
    const item = this.channel();
    return item && this.listedAs(item);
  });

  async copyAddress(program: EpgProgram): Promise<void> {
    const [item, live] = [this.channel(), this.live()];
    if (item && live) await this.archive.copy(this.describe(item, live), program);
  }

  /** The same as where its source is open: a recording goes on from one page to the other. */
  protected sessionKeyOf(item: UnifiedCollectionItem): PlaybackSessionKey {
    const { playlistId: sourceId, uid, m3uChannel, channelId, xtreamId, stalkerId } = item;
    const portalId = stalkerId && isRadioItem(item) ? `radio:${stalkerId}` : stalkerId;
    const contentId = m3uChannel?.id || channelId || xtreamId || portalId || uid;
    return buildPlaybackSessionKey({ kind: 'live', sourceId, contentId });
  }

  protected formOf(item: UnifiedCollectionItem): ChannelForm {
    const channel = this.listedAs(item);
    if (channel ? isRadioChannel(channel) : isRadioItem(item)) return 'radio';
    return isDashUrl(channel?.url ?? item.streamUrl) ? 'dash' : 'other';
  }

  protected async findStream(item: UnifiedCollectionItem): Promise<ResolvedPlayback> {
    try {
      const { playback, channel } = await this.resolver.resolveLiveDetail(item);
      if (channel) this.found.set({ uid: item.uid, channel });
      return playback;
    } catch (error) {
      // Of that the user hears from whoever takes the source off the list.
      if ((error as Error).message === 'source_removed') this.stop();
      throw error;
    }
  }

  protected findProgram(
    item: UnifiedCollectionItem,
    program: EpgProgram,
    search: ArchiveSearch,
  ): Promise<string | null> {
    return this.archive.find(this.describe(item, search.live), program, search);
  }

  protected recorderOf(item: UnifiedCollectionItem): () => Promise<void> {
    return async () => this.recorded.next(await this.recent.recordLivePlayback(item));
  }

  /** The program begins with the pages of a source. */
  protected lastWatched(): null {
    return null;
  }

  /** Its list may have been read again. */
  protected override isOutdated(watched: UnifiedCollectionItem, chosen: UnifiedCollectionItem): boolean {
    return watched.streamUrl !== chosen.streamUrl;
  }

  private listedAs({ uid, m3uChannel }: UnifiedCollectionItem): M3uChannel | null {
    const found = this.found();
    return m3uChannel ?? (found?.uid === uid ? found.channel : null);
  }

  private describe(item: UnifiedCollectionItem, playback: ResolvedPlayback) {
    return { item, playback, channel: this.listedAs(item) };
  }
}
