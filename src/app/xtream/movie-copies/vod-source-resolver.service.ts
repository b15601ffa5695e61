/*
 * Turns a copy of a film into a playback that a player can open, together with the copy enriched
 * by its provider's details. The path runs from the playlist to its account, then to the film's
 * details, its category, its file and at last the stream address; a missing playlist, account,
 * film or address ends it with null. File endings seen earlier are remembered by copy id and stand
 * in when the provider's details can't be read.
 */
import { inject, Injectable } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { XtreamCredentials, XtreamVodInfo } from '~common/portals/xtream-answers';
import { createLogger } from '~/core/logging/logger';
import { applyVodInfoMetadata, readVodInfoMetadata } from '~/player/movie-copies/vod-info-metadata';
import type { VodSourceCandidate } from '~/player/movie-copies/vod-source';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { xtreamAccountOf } from '~/playlists/xtream/xtream-account-of';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import { XtreamDataSource, type XtreamPlace } from '~/playlists/xtream/xtream-data-source';
import { XtreamUrlService } from '~/playlists/xtream/xtream-url.service';
import { findFilmFile } from '../film-file';

export interface ResolvedVodSource {
  playback: ResolvedPlayback;
  /** The copy with what its provider says about the file. */
  candidate: VodSourceCandidate;
}

/** Makes a copy of a film playable. */
@Injectable({ providedIn: 'root' })
export class VodSourceResolver {
  private readonly playlists = inject(PlaylistsService);
  private readonly dataSource = inject(XtreamDataSource);
  private readonly api = inject(XtreamApiService);
  private readonly urls = inject(XtreamUrlService);
  private readonly logger = createLogger('VodSourceResolver');

  /** File endings by copy. With them a film plays also while its provider gives no details. */
  private readonly containers = new Map<string, string>();

  /** Never rejects; null for a copy that can't be played. */
  async resolve(
    copy: VodSourceCandidate,
    { startTime }: { startTime?: number } = {},
  ): Promise<ResolvedVodSource | null> {
    if (copy.portalType !== 'xtream') return null;
    const playlist = await this.loadPlaylist(copy.playlistId);
    const account = xtreamAccountOf(playlist);
    const film = account && (await this.loadDetails(account, copy));
    if (!playlist || !film) return null;
    const { playlistId, contentId, rawTitle, posterUrl } = copy;
    const place = await this.placeOf(copy, film);
    // The callback looks the film up under its category, so the place has to be known first.
    // Without a category it answers null and sends no request.
    const file = await findFilmFile([film], async () => {
      const { providerCategoryId } = place;
      if (providerCategoryId === undefined) return null;
      return this.api.getVodStream(account, contentId, providerCategoryId, { suppressErrorLog: true });
    });
    const streamUrl = this.urls.constructVodUrl(account, file);
    if (!streamUrl) return null;

    const { userAgent, referrer, origin } = playlist;
    return {
      playback: {
        streamUrl,
        title: rawTitle,
        thumbnail: posterUrl ?? null,
        isLive: false,
        startTime,
        contentInfo: { playlistId, contentXtreamId: contentId, contentType: 'vod' },
        userAgent,
        referer: referrer,
        origin,
        place,
      },
      candidate: applyVodInfoMetadata(copy, readVodInfoMetadata(film)),
    };
  }

  private async loadPlaylist(playlistId: string): Promise<PlaylistMeta | undefined> {
    // A playlist that can't be read becomes undefined, which resolve turns into null.
    try {
      return await this.playlists.getPlaylistById(playlistId);
    } catch (error) {
      this.logger.warn('Loading the alternative playlist failed:', error);
      return undefined;
    }
  }

  /** By this the parental lock finds it. The catalogue's category counts, as it does in lists. */
  private async placeOf(
    { playlistId, contentId }: VodSourceCandidate,
    { movie_data }: XtreamVodInfo,
  ): Promise<XtreamPlace> {
    const listed = await this.dataSource.findPlace(playlistId, 'movie', contentId);
    // If the catalogue says 7 and the provider 9, the result is 7; without a category in the
    // catalogue it is 9. A null from the provider becomes undefined, the value resolve tests for.
    const providerCategoryId = listed?.providerCategoryId ?? movie_data?.category_id ?? undefined;
    // The category stands after the spread, so a listed place that has none can't overwrite the
    // one taken from the details.
    return { source: 'xtream', playlistId, type: 'movie', ...listed, providerCategoryId };
  }

  private async loadDetails(
    account: XtreamCredentials,
    { id, contentId }: VodSourceCandidate,
  ): Promise<XtreamVodInfo | null> {
    try {
      const film = await this.api.getVodInfo(account, contentId, { suppressErrorLog: true });
      const container = film?.movie_data?.container_extension;
      // Remembered on each successful answer, so the fallback below uses the latest ending known
      // for this copy.
      if (container) this.containers.set(id, String(container));
      return film;
    } catch (error) {
      this.logger.warn('Reading alternative VOD details failed:', error);
      // If "mkv" was seen before, a failed request still gives a minimal film with the content id
      // and that ending, and resolve goes on. If nothing was seen, the copy counts as not
      // playable.
      const container = this.containers.get(id);
      return container ? { movie_data: { stream_id: contentId, container_extension: container } } : null;
    }
  }
}
