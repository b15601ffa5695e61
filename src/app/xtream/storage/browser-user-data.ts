import { Injectable } from '@angular/core';
import type { PlaybackPosition, PlaybackPositionKey } from '~common/players/player-records';
import type { XtreamCollectionRow } from '~common/portals/xtream-records';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';

/** What is shown of a favourite or recent title before its catalogue is there. */
export type TitleSnapshot = Omit<XtreamCollectionRow, 'added_at' | 'viewed_at' | 'position'>;

interface Entry {
  /** Content id. */
  id: number;
  /** Absent where nothing showed a name for it. */
  title?: TitleSnapshot;
}
export interface FavoriteEntry extends Entry {
  addedAt: string;
}
export interface RecentEntry extends Entry {
  viewedAt: string;
}

const KINDS = {
  favorites: 'xtream-favorites',
  recent: 'xtream-recent',
  positions: 'xtream-positions',
  server: 'xtream-server',
} as const;
type Kind = keyof typeof KINDS;

const MOST_RECENT_ITEMS = 50;

/**
 * Favourites, recent items and positions of the web version. Each has a place of its own in the local storage: a change
 * is one write, so that two windows lose nothing, and it is done when a page that closes makes it. What the browser
 * refuses to store throws.
 */
@Injectable({ providedIn: 'root' })
export class BrowserUserData {
  /** In the order of adding. */
  favorites(playlistId: string): FavoriteEntry[] {
    return this.readAll<FavoriteEntry>('favorites', playlistId).sort((a, b) => order(a.addedAt, b.addedAt));
  }

  addFavorite(playlistId: string, id: number, title?: TitleSnapshot): void {
    if (this.isFavorite(playlistId, id)) return;
    this.write('favorites', playlistId, id, { id, addedAt: new Date().toISOString(), title });
  }

  isFavorite(playlistId: string, id: number): boolean {
    return localStorage.getItem(keyOf('favorites', playlistId, id)) !== null;
  }

  removeFavorite(playlistId: string, id: number): void {
    localStorage.removeItem(keyOf('favorites', playlistId, id));
  }

  /** Newest first. */
  recentItems(playlistId: string): RecentEntry[] {
    return this.readAll<RecentEntry>('recent', playlistId).sort((a, b) => order(b.viewedAt, a.viewedAt));
  }

  addRecentItem(playlistId: string, id: number, title?: TitleSnapshot): void {
    this.write('recent', playlistId, id, { id, viewedAt: new Date().toISOString(), title });
    for (const old of this.recentItems(playlistId).slice(MOST_RECENT_ITEMS)) {
      this.removeRecentItem(playlistId, old.id);
    }
  }

  removeRecentItem(playlistId: string, id: number): void {
    localStorage.removeItem(keyOf('recent', playlistId, id));
  }

  clearRecentItems(playlistId: string): void {
    this.clear('recent', playlistId);
  }

  /** Newest first. */
  positions(playlistId: string): PlaybackPosition[] {
    return this.readAll<PlaybackPosition>('positions', playlistId).sort((a, b) =>
      order(b.updatedAt, a.updatedAt),
    );
  }

  position(playlistId: string, title: PlaybackPositionKey): PlaybackPosition | null {
    return parse<PlaybackPosition>(localStorage.getItem(keyOf('positions', playlistId, positionId(title))));
  }

  savePosition(playlistId: string, position: PlaybackPosition): void {
    const updatedAt = position.updatedAt ?? new Date().toISOString();
    this.write('positions', playlistId, positionId(position), { ...position, updatedAt });
  }

  clearPosition(playlistId: string, title: PlaybackPositionKey): void {
    localStorage.removeItem(keyOf('positions', playlistId, positionId(title)));
  }

  /** Of all favourites and recent items; undefined where it is still to be learned. */
  titles(playlistId: string): ReadonlyMap<number, TitleSnapshot | undefined> {
    const titles = new Map<number, TitleSnapshot | undefined>();
    for (const { id, title } of [...this.recentItems(playlistId), ...this.favorites(playlistId)])
      titles.set(id, titles.has(id) ? titles.get(id) && title : title);
    return titles;
  }

  changeTitle(
    playlistId: string,
    id: number,
    change: (title: TitleSnapshot | undefined) => TitleSnapshot | undefined,
  ): void {
    for (const kind of ['favorites', 'recent'] as const) {
      const entry = parse<Entry>(localStorage.getItem(keyOf(kind, playlistId, id)));
      if (entry) this.write(kind, playlistId, id, { ...entry, title: change(entry.title) });
    }
  }

  /** Has to be called before titles are shown: another server has other ones under the same ids. */
  followServer(playlistId: string, serverUrl: string): void {
    const key = keyOf('server', playlistId, '');
    const before = readLocalText(key);
    if (before === serverUrl) return;
    const ids = before === null ? [] : this.titles(playlistId).keys();
    for (const id of ids) this.changeTitle(playlistId, id, () => undefined);
    writeLocalText(key, serverUrl);
  }

  forget(playlistId: string): void {
    for (const kind of Object.keys(KINDS) as Kind[]) this.clear(kind, playlistId);
  }

  private clear(kind: Kind, playlistId: string): void {
    for (const key of keysOf(kind, playlistId)) localStorage.removeItem(key);
  }

  private readAll<Value>(kind: Kind, playlistId: string): Value[] {
    return keysOf(kind, playlistId)
      .map((key) => parse<Value>(localStorage.getItem(key)))
      .filter((value) => value !== null);
  }

  private write(kind: Kind, playlistId: string, id: string | number, value: object): void {
    localStorage.setItem(keyOf(kind, playlistId, id), JSON.stringify(value));
  }
}

function keyOf(kind: Kind, playlistId: string, id: string | number): string {
  return `${KINDS[kind]}:${playlistId}:${id}`;
}

function keysOf(kind: Kind, playlistId: string): string[] {
  const beginning = keyOf(kind, playlistId, '');
  return Object.keys(localStorage).filter((key) => key.startsWith(beginning));
}

function positionId({ contentType, contentXtreamId }: PlaybackPositionKey): string {
  return `${contentType}:${contentXtreamId}`;
}

function parse<Value>(text: string | null): Value | null {
  try {
    const value: unknown = JSON.parse(text ?? 'null');
    return typeof value === 'object' ? (value as Value) : null;
  } catch {
    return null;
  }
}

function order(a = '', b = ''): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}
