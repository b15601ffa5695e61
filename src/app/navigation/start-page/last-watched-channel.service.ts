import { Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { type LastWatchedChannel, readLastWatchedChannel } from '~/core/startup/last-watched-channel';
import type { WorkspaceProvider, WorkspaceSection } from '../workspace-route';

const LIVE_SECTION_BY_PROVIDER: Record<WorkspaceProvider, WorkspaceSection> = {
  xtreams: 'live',
  stalker: 'itv',
  playlists: 'all',
};

@Injectable({ providedIn: 'root' })
export class LastWatchedChannelService {
  private toResume: LastWatchedChannel | null = null;

  /** The live page of the source watched last, or null when it is none of the given ones. */
  resolveBootToLastChannelPath(playlists: PlaylistMeta[]): string | null {
    const channel = readLastWatchedChannel();
    if (!channel || !playlists.some(({ _id }) => _id === channel.sourceId)) return null;
    this.toResume = channel;
    return `/workspace/${channel.provider}/${channel.sourceId}/${LIVE_SECTION_BY_PROVIDER[channel.provider]}`;
  }

  /** The channel with which the program has opened this source, until the page has taken it over. */
  channelToResume(sourceId: string | null): LastWatchedChannel['contentId'] | null {
    return this.toResume && this.toResume.sourceId === sourceId ? this.toResume.contentId : null;
  }

  endResume(): void {
    this.toResume = null;
  }
}
