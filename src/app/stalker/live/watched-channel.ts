import { inject, Injectable } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { LastWatchedChannel } from '~/core/startup/last-watched-channel';
import { type ChannelForm, WatchedChannel } from '~/player/live/watched-channel';
import { buildPlaybackSessionKey, type PlaybackSessionKey } from '~/player/playback/playback-session-key';
import { StalkerStore } from '../catalog/stalker.store';
import type { StalkerLiveChannel } from './live-channels';

/** What the live page of a portal watches: a channel, or a radio station. */
@Injectable()
export class StalkerWatchedChannel extends WatchedChannel<StalkerLiveChannel> {
  private readonly store = inject(StalkerStore);

  protected sessionKeyOf({ id }: StalkerLiveChannel): PlaybackSessionKey {
    const [sourceId = '', type] = [this.store.currentPlaylist()?._id, this.store.selectedContentType()];
    // Both are numbered on their own.
    return buildPlaybackSessionKey({
      kind: 'live',
      sourceId,
      contentId: type === 'itv' ? id : `${type}:${id}`,
    });
  }

  protected formOf(): ChannelForm {
    return this.store.selectedContentType() === 'radio' ? 'radio' : 'other';
  }

  protected findStream(channel: StalkerLiveChannel): Promise<ResolvedPlayback> {
    return this.formOf() === 'radio'
      ? this.store.resolveRadioPlayback(channel)
      : this.store.resolveItvPlayback(channel);
  }

  protected async findProgram(): Promise<null> {
    return null;
  }

  protected recorderOf(channel: StalkerLiveChannel): () => Promise<void> {
    return this.store.liveRecorderOf(channel);
  }

  protected lastWatched({ id: contentId }: StalkerLiveChannel): LastWatchedChannel | null {
    const sourceId = this.store.currentPlaylist()?._id;
    return sourceId && this.formOf() !== 'radio' ? { provider: 'stalker', sourceId, contentId } : null;
  }

  protected override onChange(channel: StalkerLiveChannel | null): void {
    this.store.setSelectedChannel(channel ?? undefined);
  }
}
