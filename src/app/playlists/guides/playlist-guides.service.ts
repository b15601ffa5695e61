import { inject, Injectable } from '@angular/core';
import { filterEnabledEpgUrls } from '~common/playlists/epg-urls';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { EpgService } from '~/core/epg/epg.service';
import { SettingsStore } from '~/core/settings/settings.store';

/** While channels of a list are shown, its guide is asked for again. */
export const NEXT_GUIDE_MS = 6 * 3_600_000;

/** Imports the guide sources that M3U lists bring along; the host passes over those that are fresh. */
@Injectable({ providedIn: 'root' })
export class PlaylistGuides {
  private readonly settings = inject(SettingsStore);
  private readonly epg = inject(EpgService);
  /** By list and what it says of its guides. */
  private readonly importedAt = new Map<string, number>();

  async import(playlist: PlaylistMeta): Promise<void> {
    const { epgUrls = [], manualEpgUrls = [], disabledEpgUrls = [] } = playlist;
    if (epgUrls.length === 0) return;
    this.importedAt.set(guidesOf(playlist), Date.now());
    await this.settings.loadSettings();
    // Those of the settings are imported for all lists.
    const excluded = [...this.settings.epgUrl(), ...disabledEpgUrls];
    const urls = filterEnabledEpgUrls(epgUrls, excluded, manualEpgUrls);
    if (urls.length === 0) return;
    await this.epg.fetchEpg(urls);
  }

  /** For pages with channels of many lists. They may call it as often as they like: a guide that failed is left alone. */
  keepUpToDate(playlist: PlaylistMeta): void {
    const importedAt = this.importedAt.get(guidesOf(playlist)) ?? -Infinity;
    if (Date.now() - importedAt >= NEXT_GUIDE_MS) void this.import(playlist);
  }
}

/** Tells whether a list, or what it says of its guides, is another one. */
export function guidesOf(playlist: PlaylistMeta | null): string {
  return JSON.stringify([
    playlist?._id,
    playlist?.epgUrls,
    playlist?.manualEpgUrls,
    playlist?.disabledEpgUrls,
  ]);
}
