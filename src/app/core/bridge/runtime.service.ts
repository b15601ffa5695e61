import { Injectable } from '@angular/core';
import { desktopBridge, offersOperations } from './bridge-access';

/** Tells what this build can do. Every answer is worked out at the moment it is read. */
@Injectable({ providedIn: 'root' })
export class RuntimeService {
  get isDesktopShell(): boolean {
    return desktopBridge() !== undefined;
  }

  get isMacOS(): boolean {
    return desktopBridge()?.platform === 'darwin';
  }

  get usesCustomWindowControls(): boolean {
    const platform = desktopBridge()?.platform;
    return (
      (platform === 'win32' || platform === 'linux') &&
      offersOperations(
        'getWindowState',
        'onWindowStateChange',
        'minimizeWindow',
        'toggleMaximizeWindow',
        'closeWindow',
      )
    );
  }

  get supportsStartupWindowMode(): boolean {
    return offersOperations('updateSettings', 'toggleFullScreenWindow');
  }

  /** Whether the program can replace itself by a newer version. */
  get supportsSelfUpdate(): boolean {
    return offersOperations('checkForAppUpdate', 'downloadAppUpdate', 'installAppUpdate');
  }

  // Programme guide

  get supportsEpgImport(): boolean {
    return offersOperations('fetchEpg');
  }

  get supportsEpgProgress(): boolean {
    return offersOperations('onEpgProgress');
  }

  get supportsEpgFilePicker(): boolean {
    return offersOperations('openEpgFileDialog');
  }

  get supportsEpgProgramLookup(): boolean {
    return offersOperations('getChannelPrograms');
  }

  get supportsEpgCurrentProgramBatch(): boolean {
    return offersOperations('getCurrentProgramsBatch');
  }

  get supportsEpgChannelMetadata(): boolean {
    return offersOperations('getEpgChannelMetadata');
  }

  get supportsEpgSourceFreshness(): boolean {
    return offersOperations('checkEpgFreshness');
  }

  get supportsEpgDataManagement(): boolean {
    return offersOperations('forceFetchEpg', 'clearEpgData', 'clearEpgDataForSource');
  }

  get supportsEpgGuide(): boolean {
    return offersOperations('getEpgProgramsForChannels', 'getEpgProgramCoverage');
  }

  get supportsEpgProgramSearch(): boolean {
    return offersOperations('searchEpgPrograms');
  }

  get supportsEpgMapping(): boolean {
    return offersOperations('searchEpgChannels');
  }

  get supportsEpg(): boolean {
    return (
      this.supportsEpgImport &&
      this.supportsEpgProgramLookup &&
      this.supportsEpgSourceFreshness &&
      this.supportsEpgDataManagement &&
      this.supportsEpgGuide &&
      this.supportsEpgProgramSearch
    );
  }

  // Downloads, recordings, players

  get supportsDownloads(): boolean {
    return offersOperations(
      'downloadsStart',
      'downloadsCancel',
      'downloadsPause',
      'downloadsResume',
      'downloadsRetry',
      'downloadsRedownloadMissing',
      'downloadsRemove',
      'downloadsGetList',
      'downloadsGet',
      'downloadsGetDefaultFolder',
      'downloadsSelectFolder',
      'downloadsRevealFile',
      'downloadsPlayFile',
      'downloadsClearCompleted',
      'onDownloadsUpdate',
    );
  }

  get supportsRecordings(): boolean {
    return offersOperations(
      'recordingsGetList',
      'recordingsGet',
      'recordingsStop',
      'recordingsRemove',
      'recordingsUpdatePrograms',
      'recordingsRevealFile',
      'recordingsPlayFile',
      'onRecordingsUpdate',
    );
  }

  get supportsRemoteControl(): boolean {
    return offersOperations('updateRemoteControlStatus', 'onChannelChange', 'onRemoteControlCommand');
  }

  get supportsManagedExternalPlayers(): boolean {
    return offersOperations('openInMpv', 'openInVlc');
  }

  get supportsEmbeddedMpv(): boolean {
    return offersOperations('prepareEmbeddedMpv');
  }

  // Sources and their data

  get supportsPortalConnectivityGuard(): boolean {
    return offersOperations('updateSettings', 'resetHostConnectivityGuard');
  }

  get supportsSourceHealth(): boolean {
    return offersOperations('probeM3uSource');
  }

  get supportsPlaylistRefresh(): boolean {
    return offersOperations('autoUpdatePlaylists');
  }

  get supportsAppPlaylistStorage(): boolean {
    return offersOperations(
      'dbGetAppPlaylists',
      'dbGetAppPlaylist',
      'dbUpsertAppPlaylist',
      'dbDeletePlaylist',
    );
  }

  get supportsAppStateStorage(): boolean {
    return offersOperations('dbGetAppState', 'dbSetAppState');
  }

  get supportsPortalActivityStorage(): boolean {
    return offersOperations(
      'dbGetGlobalRecentlyAdded',
      'dbAddFavorite',
      'dbRemoveFavorite',
      'dbGetFavorites',
      'dbReorderGlobalFavorites',
      'dbGetRecentItems',
      'dbAddRecentItem',
      'dbClearPlaylistRecentItems',
      'dbRemoveRecentItem',
      'dbRemoveRecentItemsBatch',
      'dbGetContentByXtreamId',
    );
  }

  get supportsPlaybackPositionStorage(): boolean {
    return offersOperations(
      'dbSavePlaybackPosition',
      'dbSavePlaybackPositionsBatch',
      'dbGetPlaybackPosition',
      'dbGetSeriesPlaybackPositions',
      'dbGetAllPlaybackPositions',
      'dbClearPlaybackPosition',
      'dbClearPlaybackPositionsBatch',
    );
  }

  get supportsXtreamSqliteDataSource(): boolean {
    return (
      this.supportsAppStateStorage &&
      this.supportsPlaybackPositionStorage &&
      offersOperations(
        'dbDeletePlaylist',
        'dbGetCategories',
        'dbGetAllCategories',
        'dbUpdateCategoryVisibility',
        'dbGetContentPart',
        'dbGetFirstContent',
        'dbSearchContent',
        'dbGetContentByXtreamId',
        'dbAddFavorite',
        'dbRemoveFavorite',
        'dbIsFavorite',
        'dbGetFavorites',
        'dbGetRecentItems',
        'dbAddRecentItem',
        'dbRemoveRecentItem',
        'dbClearPlaylistRecentItems',
      )
    );
  }

  /** Whether films and series of an Xtream account have pages of their own. */
  get supportsXtreamSectionNavigation(): boolean {
    return !this.isDesktopShell || this.supportsXtreamSqliteDataSource || offersOperations('xtreamRequest');
  }
}
