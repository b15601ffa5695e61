import { InjectionToken } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';

export interface XtreamAccountInfoData {
  playlist: PlaylistMeta;
  /** Sizes of the catalogue, where they are known. */
  liveStreamsCount?: number;
  vodStreamsCount?: number;
  seriesCount?: number;
}

export interface StalkerAccountInfoData {
  playlist: PlaylistMeta;
}

/** What pages may ask of the frame around them. */
export interface WorkspaceShellActions {
  openGlobalSearch(query?: string): void;
  openGlobalRecent(): void;
  /** Whether there is an account to show for the source. */
  offersAccountInfo(playlist: PlaylistMeta): boolean;
  openAccountInfo(data: XtreamAccountInfoData): void;
  openStalkerAccountInfo(data: StalkerAccountInfoData): void;
}

export const WORKSPACE_SHELL_ACTIONS = new InjectionToken<WorkspaceShellActions>('WORKSPACE_SHELL_ACTIONS');

/** What runs on the catalogues of the sources. */
export interface SourceImports {
  /** Whether the source is being imported or refreshed. Reads signals. */
  isSourceBusy(playlistId: string): boolean;
}

/** Given by the frame; inject it as optional. */
export const SOURCE_IMPORTS = new InjectionToken<SourceImports>('SOURCE_IMPORTS');

/** Told while something covers the player that is embedded in the window. Returns the function that ends it. */
export const PLAYER_COVER = new InjectionToken<{ acquireExternalModalSurface(): () => void }>(
  'PLAYER_COVER',
  { factory: () => ({ acquireExternalModalSurface: () => () => undefined }) },
);
