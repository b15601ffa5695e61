/*
 * Finds the page of a downloaded title in its playlist and navigates there. Opening first resolves
 * a target: the content id and playlist are checked, then the playlist's kind decides between a
 * lookup in the desktop database and a match among recently viewed portal items. Failures along
 * the way become null or false, so callers can test the result instead of catching.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import type { DownloadItem } from '~common/downloads/download';
import { toTrimmedString } from '~common/text/loose-values';
import { buildStalkerItemLink, buildXtreamItemLink } from '~/library/links/source-links';
import { isSeriesItem } from '~/core/portals/portal-items';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { buildStalkerOpenItem, downloadContentId, type DownloadSourceTarget } from './download-source-target';
import { findPortalItem } from './portal-item-match';

/** Opens a downloaded title in the source that it came from. Nothing rejects: what can't be opened has no target. */
@Injectable()
export class DownloadSourceNavigationService {
  private readonly router = inject(Router);
  private readonly playlists = inject(PlaylistsService);

  /**
   * A quick check without any lookup, so a true answer is no promise: resolving can still end in
   * null, for instance when the stored row has no category.
   */
  canOpen(download: DownloadItem, playlistIds: ReadonlySet<string>): boolean {
    return playlistIds.has(download.playlistId) && downloadContentId(download) !== null;
  }

  async open(download: DownloadItem): Promise<boolean> {
    const target = await this.resolveProviderTarget(download);
    return target !== null && this.navigateResolvedTarget(target);
  }

  async navigateResolvedTarget({ link, state }: DownloadSourceTarget): Promise<boolean> {
    try {
      // The presentation flag comes after the spread, so it wins over a value of the same name in
      // the target's state. Awaiting inside the try is what turns a rejected navigation into
      // false.
      return await this.router.navigate(link, { state: { ...state, detailPresentation: 'provider-only' } });
    } catch {
      return false;
    }
  }

  async resolveProviderTarget(download: DownloadItem): Promise<DownloadSourceTarget | null> {
    const id = downloadContentId(download);
    if (id === null) return null;
    try {
      const playlist = await this.playlists.getPlaylistById(download.playlistId);
      if (!playlist) return null;
      // Both the portal address and the MAC address must be present; any other playlist takes the
      // Xtream path.
      const isStalker = playlist.portalUrl && playlist.macAddress;
      // The await matters: returning the bare promise would let its rejection escape the catch
      // below.
      return await (isStalker ? this.stalkerTarget(download, id) : this.xtreamTarget(download, id));
    } catch {
      return null;
    }
  }

  /** The category of the address is the stored row's, not the provider's. */
  private async xtreamTarget(
    { playlistId, contentType }: DownloadItem,
    itemId: number,
  ): Promise<DownloadSourceTarget | null> {
    // Catch-up downloads never get this far, as they have no content id. For an episode the id is
    // that of its series where known, hence the series lookup.
    const type = contentType === 'episode' ? 'series' : 'movie';
    const row = await askDesktopHost('dbGetContentByXtreamId', itemId, playlistId, type);
    const categoryId = toTrimmedString(row?.category_id);
    return categoryId === '' ? null : buildXtreamItemLink({ playlistId, type, categoryId, itemId });
  }

  private async stalkerTarget(download: DownloadItem, id: number): Promise<DownloadSourceTarget | null> {
    const { playlistId } = download;
    const isEpisode = download.contentType === 'episode';
    // A history that can't be read counts as empty, so the item saved with the download can still
    // serve.
    const watched = await this.playlists.getPortalRecentlyViewed(playlistId).catch(() => []);
    const known = findPortalItem(watched, id, isEpisode ? 'episode' : 'vod') ?? download.portalItem;
    // Some portals list episodes with these too, as they do with series among the films.
    if (known && download.episodeIdentityScope === 'stalker-regular-series') {
      // These go straight to the series pages with the category saved at download time, skipping
      // the film-or-series choice below.
      const categoryId = download.metadataSnapshot?.providerCategoryId;
      return buildStalkerItemLink({ playlistId, type: 'series', categoryId, item: known });
    }
    const item = buildStalkerOpenItem(download, id, known);
    // Happens when no item is known and the download is an episode, or a film without a numeric
    // category.
    if (!item) return null;
    const isVodSeries = isEpisode && isSeriesItem(item);
    const category = toTrimmedString((item as { category_id?: unknown }).category_id);
    // An episode whose item is itself a series is filed under the films. If its category is '*'
    // and the download saved no numeric one, the item gets the fallback 'series', which becomes
    // 'vod' here to agree with the type 'movie'.
    return buildStalkerItemLink({
      playlistId,
      type: isEpisode && !isVodSeries ? 'series' : 'movie',
      categoryId: isVodSeries && category === 'series' ? 'vod' : category,
      item,
    });
  }
}
