import { InjectionToken, type Signal, type Type } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type {
  ExternalPlayerSession,
  PlaybackPosition,
  PlaybackPositionKey,
} from '~common/players/player-records';
import type { VideoPlayer } from '~common/settings/app-settings';
import type { PortalCatalogFacade } from '~/portal/category/portal-catalog-facade';

/** Whether streams play in the page, and the way to mpv and VLC. */
export interface PortalPlayer {
  /** Without a player: whether the one of the settings plays in the page. */
  isEmbeddedPlayer(player?: VideoPlayer): boolean;
  /**
   * Opens the external player of the settings. Answers its session, and nothing where the page is to play the stream
   * itself. The notice about the other window is left out unless asked for.
   */
  openResolvedPlayback(
    playback: ResolvedPlayback,
    suppressNotice?: boolean,
  ): Promise<ExternalPlayerSession | undefined>;
  /** Opens this player, whatever the settings say. */
  openExternalPlayback(
    playback: ResolvedPlayback,
    player: ExternalPlayerSession['player'],
  ): Promise<ExternalPlayerSession | undefined>;
}

/** The stream that runs in mpv or VLC. */
export interface ExternalPlayback {
  /** As last reported, also after its end. */
  readonly activeSession: Signal<ExternalPlayerSession | null>;
  /** The session whose card is shown: neither closed nor dismissed. */
  readonly visibleSession: Signal<ExternalPlayerSession | null>;
  /** Hides the card; the player goes on. */
  dismissActiveSession(): void;
  /** Only hides the card of a session that can't be closed. Rejects when closing fails. */
  closeSession(session: ExternalPlayerSession | null): Promise<void>;
}

type ContentType = PlaybackPosition['contentType'];

/**
 * Where films and episodes of any portal were left. Reading one position or those of a series answers nothing after a
 * failure, and saving or clearing one logs it; the other methods reject.
 */
export interface PortalPlaybackPositions {
  getPlaybackPosition(
    playlistId: string,
    contentId: number,
    contentType: ContentType,
  ): Promise<PlaybackPosition | null>;
  getSeriesPlaybackPositions(playlistId: string, seriesXtreamId: number): Promise<PlaybackPosition[]>;
  getAllPlaybackPositions(playlistId: string): Promise<PlaybackPosition[]>;
  savePlaybackPosition(playlistId: string, position: PlaybackPosition): Promise<void>;
  clearPlaybackPosition(playlistId: string, contentXtreamId: number, contentType: ContentType): Promise<void>;
  savePlaybackPositionOrThrow(playlistId: string, position: PlaybackPosition): Promise<void>;
  clearPlaybackPositionOrThrow(
    playlistId: string,
    contentXtreamId: number,
    contentType: ContentType,
  ): Promise<void>;
  savePlaybackPositionsBatch(playlistId: string, positions: PlaybackPosition[]): Promise<void>;
  clearPlaybackPositionsBatch(playlistId: string, items: PlaybackPositionKey[]): Promise<void>;
}

export const PORTAL_PLAYER = new InjectionToken<PortalPlayer>('PORTAL_PLAYER');
export const PORTAL_EXTERNAL_PLAYBACK = new InjectionToken<ExternalPlayback>('PORTAL_EXTERNAL_PLAYBACK');
export const PORTAL_PLAYBACK_POSITIONS = new InjectionToken<PortalPlaybackPositions>(
  'PORTAL_PLAYBACK_POSITIONS',
);

/** Given by each route that shows a grid of films or series. */
export const PORTAL_CATALOG_FACADE = new InjectionToken<PortalCatalogFacade>('PORTAL_CATALOG_FACADE');
/** Shows the selected title in place of the grid. Null where titles have pages of their own. */
export const PORTAL_CATALOG_DETAIL_COMPONENT = new InjectionToken<Type<unknown> | null>(
  'PORTAL_CATALOG_DETAIL_COMPONENT',
  { factory: () => null },
);
