import { effect, inject, Injectable, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import type { M3uChannel, M3uRecentEntry } from '~common/playlists/playlist';
import { createLogger } from '~/core/logging/logger';
import { saveLastWatchedChannel } from '~/core/startup/last-watched-channel';
import { HistoryGate } from '~/library/history/history-gate';
import { isRadioChannel } from '~/playlists/channels/channel-kind';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { M3uWatchedChannel } from './watched-channel';

/** Puts each channel that is watched into the history of its source. */
@Injectable()
export class M3uLiveHistory {
  private readonly logger = createLogger('M3uLiveHistory');
  private readonly live = inject(M3uWatchedChannel);
  private readonly gate = inject(HistoryGate);
  private readonly playlists = inject(PlaylistsService);
  private readonly store = inject(Store);
  private lastKey = '';

  constructor() {
    effect(() => {
      const [playlistId, channel] = [this.live.playlistId(), this.live.channel()];
      if (playlistId && channel?.url) untracked(() => this.take(playlistId, channel));
    });
  }

  private take(playlistId: string, channel: M3uChannel): void {
    const key = [playlistId, channel.id, channel.url].join('::');
    if (key === this.lastKey) return;
    this.lastKey = key;

    const record = (): void => this.record(playlistId, channel);
    if (!this.live.playsInPage(channel)) record();
    // What plays in the page tells when it really does.
    else this.gate.defer({ sessionKey: this.live.sessionKey(), streamUrls: [channel.url] }, record);
    if (!isRadioChannel(channel))
      saveLastWatchedChannel({ provider: 'playlists', sourceId: playlistId, contentId: channel.id });
  }

  private record(playlistId: string, channel: M3uChannel): void {
    this.playlists.addM3uRecentlyViewed(playlistId, toRecentEntry(channel)).subscribe({
      next: (stored) => {
        if (!stored) return;
        const playlist = { _id: playlistId, recentlyViewed: stored.recentlyViewed ?? [] };
        // Stored already; a second writing could undo what was added since.
        this.store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist, persist: false }));
      },
      error: (error: unknown) => this.logger.warn('Failed to record a watched channel:', error),
    });
  }
}

export function toRecentEntry({ id, name, url, tvg, group }: M3uChannel, now = new Date()): M3uRecentEntry {
  return {
    source: 'm3u',
    id: url,
    url,
    title: name.trim() || tvg.name || url,
    channel_id: id,
    ...(tvg.logo && { poster_url: tvg.logo }),
    ...(tvg.id && { tvg_id: tvg.id }),
    ...(tvg.name && { tvg_name: tvg.name }),
    ...(group.title && { group_title: group.title }),
    category_id: 'live',
    added_at: now.toISOString(),
  };
}
