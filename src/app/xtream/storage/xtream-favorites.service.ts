/*
 * Passes favourites through to whichever data source is provided, and gives its rows the shape of
 * a favourites list. Nothing is kept here, so each call asks the source again and its errors reach
 * the caller.
 */
import { inject, Injectable } from '@angular/core';
import type { XtreamCollectionRow } from '~common/portals/xtream-records';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';

export interface XtreamFavoriteItem extends Pick<
  XtreamCollectionRow,
  'playlist_id' | 'type' | 'title' | 'poster_url' | 'added_at' | 'category_id' | 'xtream_id'
> {
  content_id: number;
}

/** The favourites of an account's live channels. */
@Injectable({ providedIn: 'root' })
export class XtreamFavoritesService {
  private readonly dataSource = inject(XtreamDataSource);

  addToFavorites(item: { content_id: number; playlist_id: string; backdrop_url?: string }): Promise<void> {
    return this.dataSource.addFavorite(item.content_id, item.playlist_id, item.backdrop_url);
  }

  removeFromFavorites(contentId: number, playlistId: string): Promise<void> {
    return this.dataSource.removeFavorite(contentId, playlistId);
  }

  isFavorite(contentId: number, playlistId: string): Promise<boolean> {
    return this.dataSource.isFavorite(contentId, playlistId);
  }

  async getFavorites(playlistId: string): Promise<XtreamFavoriteItem[]> {
    const rows = await this.dataSource.getFavorites(playlistId);
    // The row's id is handed out as content_id, the value that removing and checking expect. The
    // playlist is the one asked for, and a category that is missing or unreadable becomes 0.
    return rows.map(({ id, type, title, poster_url, added_at, category_id, xtream_id }) => ({
      content_id: id,
      playlist_id: playlistId,
      ...{ type, title, poster_url, added_at, xtream_id },
      category_id: Number(category_id) || 0,
    }));
  }
}
