import type { ContentPlace } from '~common/content-place';
import type { PlaybackPosition, PlaybackPositionKey } from '~common/players/player-records';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import type {
  CatalogListing,
  CategoryType,
  ContentType,
  ResultPage,
  XtreamCategoryRow,
  XtreamCollectionRow,
  XtreamContentRow,
} from '~common/portals/xtream-records';
import type { TmdbMetadataPatch } from '~common/title-metadata';
import type { XtreamSection } from './sections';

/** What an import does at the moment. */
export type XtreamLoadPhase = 'loading-categories' | 'loading-live' | 'loading-movies' | 'loading-series';

export interface XtreamImportOptions {
  /** Ends the import, which then rejects with an `AbortError`. */
  signal?: AbortSignal;
  onPhaseChange?: (phase: XtreamLoadPhase | 'saving-content') => void;
  /** How many titles are kept by now, and how many there are. */
  onProgress?: (done: number, total: number) => void;
}

export type XtreamPlace = Extract<ContentPlace, { source: 'xtream' }>;
/** With the categories as a row of the catalogue has them. */
type ListedTitle = Pick<XtreamContentRow, 'type' | 'category_id' | 'more_categories'>;
/** As a page shows a title that gets into favourites or history: the web version keeps that with its entry there. */
export type ShownTitle = Partial<
  Pick<
    XtreamContentRow,
    | ('title' | 'poster_url' | 'backdrop_url' | 'category_id' | 'more_categories')
    | ('tv_archive' | 'tv_archive_duration')
  >
>;

/**
 * Keeps everything about Xtream accounts but their records: catalogue, favourites, history and positions. The positions may
 * be those of any other source too.
 *
 * Favourites and history name a title by its content id (`id` of its row), everything else by the provider's id. A
 * change that could not be stored rejects.
 */
export abstract class XtreamDataSource {
  /** Removes all that is kept for a source. */
  abstract deletePlaylist(playlistId: string): Promise<void>;

  // The catalogue. Only an import fetches titles; everything else answers from what is kept.

  /** Whether the section is kept whole and was not marked for a refresh. */
  abstract isImported(playlistId: string, section: XtreamSection): Promise<boolean>;
  /**
   * Fetches categories and titles of a section. What was kept before stays until all has come, and also when the server
   * has no titles. Rejects with a `xtreamRefusalCode` when the server answers with a reason instead.
   */
  abstract importSection(
    playlistId: string,
    credentials: XtreamCredentials,
    section: XtreamSection,
    options?: XtreamImportOptions,
  ): Promise<void>;
  /** Lets the next opening import the catalogue again, and keeps it until then. */
  abstract requestRefresh(playlistId: string): Promise<void>;

  /** Without hidden and withheld ones. */
  abstract getCategories(playlistId: string, section: XtreamSection): Promise<XtreamCategoryRow[]>;
  /** Hidden and locked ones too. Before the first import the web version asks the server for them alone. */
  abstract getAllCategories(playlistId: string, type: CategoryType): Promise<XtreamCategoryRow[]>;

  /** In the provider's order, without titles of withheld categories. */
  abstract getContent(playlistId: string, section: XtreamSection): Promise<XtreamContentRow[]>;
  /** Some of the titles that the listing begins with, in any order; none where the whole section comes as fast. */
  async getFirstContent(
    _playlistId: string,
    _section: XtreamSection,
    _listing: CatalogListing,
  ): Promise<XtreamContentRow[]> {
    return [];
  }
  /** Titles that begin with the term come first. */
  abstract searchContent(
    playlistId: string,
    term: string,
    types: ContentType[],
    excludeHidden: boolean,
    page: ResultPage,
  ): Promise<XtreamContentRow[]>;
  /** Without a type the first title with this id. */
  abstract getContentByXtreamId(
    xtreamId: number,
    playlistId: string,
    type?: ContentType,
  ): Promise<XtreamContentRow | null>;
  /** By this the parental lock finds a title, or a category, whatever is kept of the catalogue. Never rejects. */
  abstract placeOf(playlistId: string, title: ListedTitle): Promise<XtreamPlace>;
  /** The same of a title whose categories only the catalogue knows; null when it is not there. */
  async findPlace(playlistId: string, type: ContentType, xtreamId: number): Promise<XtreamPlace | null> {
    const title = await this.getContentByXtreamId(xtreamId, playlistId, type).catch(() => null);
    return title && this.placeOf(playlistId, title);
  }
  abstract setContentMetadataIfMissing(
    contentId: number,
    playlistId: string,
    metadata: TmdbMetadataPatch,
  ): Promise<void>;

  abstract getFavorites(playlistId: string): Promise<XtreamCollectionRow[]>;
  abstract addFavorite(contentId: number, playlistId: string, shown?: ShownTitle): Promise<void>;
  abstract removeFavorite(contentId: number, playlistId: string): Promise<void>;
  abstract isFavorite(contentId: number, playlistId: string): Promise<boolean>;

  /** Newest first. */
  abstract getRecentItems(playlistId: string): Promise<XtreamCollectionRow[]>;
  abstract addRecentItem(contentId: number, playlistId: string, shown?: ShownTitle): Promise<void>;
  abstract removeRecentItem(contentId: number, playlistId: string): Promise<void>;
  abstract clearRecentItems(playlistId: string): Promise<void>;

  abstract savePlaybackPosition(playlistId: string, position: PlaybackPosition): Promise<void>;
  abstract getPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<PlaybackPosition | null>;
  abstract getSeriesPlaybackPositions(
    playlistId: string,
    seriesXtreamId: number,
  ): Promise<PlaybackPosition[]>;
  /** Rejects after a failure, as the two batches do. */
  abstract getAllPlaybackPositions(playlistId: string): Promise<PlaybackPosition[]>;
  abstract clearPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<void>;
  abstract savePlaybackPositionsBatch(playlistId: string, positions: PlaybackPosition[]): Promise<void>;
  abstract clearPlaybackPositionsBatch(playlistId: string, items: PlaybackPositionKey[]): Promise<void>;
}
