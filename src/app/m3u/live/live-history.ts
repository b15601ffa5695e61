/*
 * Writes a watched channel to the playlist's stored history first and then copies the resulting
 * history into the store. The store thus gets what was really stored, including entries from
 * before, and not just the new one.
 */
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import type { M3uChannel, M3uRecentEntry } from '~common/playlists/playlist';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';

/** Puts channels that were watched into the history of their source. */
@Injectable({ providedIn: 'root' })
export class M3uLiveHistory {
  private readonly playlists = inject(PlaylistsService);
  private readonly store = inject(Store);

  async record(playlistId: string, channel: M3uChannel): Promise<void> {
    const stored = await this.playlists.addM3uRecentlyViewed(playlistId, toRecentEntry(channel));
    // With nothing stored, the state in the store stays as it was.
    if (!stored) return;
    const playlist = { _id: playlistId, recentlyViewed: stored.recentlyViewed ?? [] };
    // Stored already; a second writing could undo what was added since.
    this.store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist, persist: false }));
  }
}

/**
 * The address serves as the entry's `id`, while the channel's own id goes to `channel_id`. A name
 * of blanks only falls back to `tvg.name`, then to the address. Empty optional values add no key.
 */
function toRecentEntry({ id, name, url, tvg, group }: M3uChannel, now = new Date()): M3uRecentEntry {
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
