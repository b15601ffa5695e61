import { Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { type SourceType, sourceTypeOf } from '~common/playlists/playlist-kind';
import { sanitizePlaylistTitle } from '~common/text/plain-text';
import { countKey } from '~/core/locale/count-key';
import { injectTranslator } from '~/core/locale/translator';
import { playlistDisplayTitle } from '~/playlists/records/playlist-patch';

export const SOURCE_TYPE_KEYS: Record<SourceType, string> = {
  m3u: 'WORKSPACE.DASHBOARD.M3U',
  xtream: 'WORKSPACE.DASHBOARD.XTREAM',
  stalker: 'WORKSPACE.DASHBOARD.STALKER',
};

export interface SourceSummary {
  type: SourceType;
  /** Without the login that an address in its place may hold. */
  name: string;
  /** The kind in words. */
  typeName: string;
  /** The number of channels, or where the portal is; may be empty. */
  detail: string;
}

/** Describes sources for lists. Reads signals: a computed value with it follows the interface language. */
@Injectable({ providedIn: 'root' })
export class SourceSummaries {
  private readonly translate = injectTranslator();

  of(playlist: PlaylistMeta): SourceSummary {
    const type = sourceTypeOf(playlist);
    const untitled = this.translate('WORKSPACE.DASHBOARD.UNTITLED_SOURCE');
    return {
      type,
      name: sanitizePlaylistTitle(playlistDisplayTitle(playlist, untitled), untitled),
      typeName: this.translate(SOURCE_TYPE_KEYS[type]),
      detail: type === 'm3u' ? this.channels(playlist.count) : hostOf(playlist),
    };
  }

  private channels(count = 0): string {
    if (count === 0) return '';
    return this.translate(countKey('WORKSPACE.SHELL.CHANNELS_COUNT_', count), { count });
  }
}

function hostOf({ serverUrl, portalUrl }: PlaylistMeta): string {
  return URL.parse(serverUrl || portalUrl || '')?.host ?? '';
}
