/*
 * Connects the general watching of a live channel with the store and the archive of an Xtream
 * account. The base class is given a session key, a stream, an archive address and a history
 * recorder for a channel, all built from the channel's id and the store's current playlist. In the
 * other direction, a change of channel is written back to the store, which then loads or clears
 * the guide.
 */
import { inject, Injectable } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import type { ResolvedPlayback } from '~common/playback-records';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import type { LastWatchedChannel } from '~/core/startup/last-watched-channel';
import { type ArchiveSearch, type ChannelForm, WatchedChannel } from '~/player/live/watched-channel';
import { buildPlaybackSessionKey, type PlaybackSessionKey } from '~/player/playback/playback-session-key';
import { isRadioStation } from '../store/catalog-list';
import { XtreamStore } from '../store/xtream.store';
import { XtreamArchive } from './live-archive';

/** What the live page of an account watches. */
@Injectable()
export class XtreamWatchedChannel extends WatchedChannel<XtreamContentRow> {
  private readonly store = inject(XtreamStore);
  private readonly archive = inject(XtreamArchive);

  protected sessionKeyOf({ xtream_id: contentId }: XtreamContentRow): PlaybackSessionKey {
    return buildPlaybackSessionKey({ kind: 'live', sourceId: this.store.playlistId() ?? '', contentId });
  }

  protected formOf(channel: XtreamContentRow): ChannelForm {
    return isRadioStation(channel) ? 'radio' : 'other';
  }

  /**
   * The store answers null when it has nothing to play. That becomes a rejection, so a resolved
   * promise always carries a playback.
   */
  protected async findStream(channel: XtreamContentRow): Promise<ResolvedPlayback> {
    const playback = await this.store.getLivePlayback(channel);
    if (!playback) throw new Error('nothing_to_play');
    return playback;
  }

  protected findProgram(
    channel: XtreamContentRow,
    program: EpgProgram,
    search: ArchiveSearch,
  ): Promise<string | null> {
    return this.archive.find(channel, program, search);
  }

  /**
   * The playlist is read now and not when the returned function runs, so a channel watched in one
   * source is not filed under another that was opened in between.
   */
  protected recorderOf({ xtream_id: xtreamId }: XtreamContentRow): () => Promise<void> {
    const playlistId = this.store.playlistId() ?? '';
    return () => this.store.addRecentItem({ playlistId, type: 'live', xtreamId });
  }

  /**
   * Without a playlist there is nothing to come back to, so the answer is null instead of an entry
   * with an empty source.
   */
  protected lastWatched({ xtream_id: contentId }: XtreamContentRow): LastWatchedChannel | null {
    const sourceId = this.store.playlistId();
    return sourceId ? { provider: 'xtreams', sourceId, contentId } : null;
  }

  protected override onChange(channel: XtreamContentRow | null): void {
    // Another page may have chosen a film meanwhile.
    if (!channel && this.store.selectedItem()?.type !== 'live') return;
    this.store.setSelectedItem(channel);
    if (channel) void this.store.loadEpg();
    else this.store.clearEpg();
  }
}
