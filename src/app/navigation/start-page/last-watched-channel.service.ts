import { Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { readLastWatchedChannel } from '~/core/startup/last-watched-channel';
import type { WorkspaceProvider, WorkspaceSection } from '../workspace-route';

const LIVE_SECTION_BY_PROVIDER: Record<WorkspaceProvider, WorkspaceSection> = {
  xtreams: 'live',
  stalker: 'itv',
  playlists: 'all',
};

@Injectable({ providedIn: 'root' })
export class LastWatchedChannelService {
  /** The live page of the source watched last, or null when it is none of the given ones. */
  resolveBootToLastChannelPath(playlists: PlaylistMeta[]): string | null {
    const channel = readLastWatchedChannel();
    if (!channel || !playlists.some(({ _id }) => _id === channel.sourceId)) return null;
    return `/workspace/${channel.provider}/${channel.sourceId}/${LIVE_SECTION_BY_PROVIDER[channel.provider]}`;
  }
}
