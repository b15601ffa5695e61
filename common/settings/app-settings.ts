/** Languages of the interface by the names that the texts under `LANGUAGES` use. */
export const AppLanguage = {
  ARABIC: 'ar',
  MOROCCAN_ARABIC: 'ary',
  ENGLISH: 'en',
  KOREAN: 'ko',
  RUSSIAN: 'ru',
  GERMAN: 'de',
  SPANISH: 'es',
  CHINESE: 'zh',
  TRADITIONAL_CHINESE: 'zhtw',
  FRENCH: 'fr',
  ITALIAN: 'it',
  TURKISH: 'tr',
  JAPANESE: 'ja',
  DUTCH: 'nl',
  BELARUSIAN: 'by',
  POLISH: 'pl',
  PORTUGUESE: 'pt',
  GREEK: 'el',
  HUNGARIAN: 'hu',
} as const;
/**
 * The union of the values, such as 'ar' or 'zhtw', not of the upper-case names. It is derived from
 * the constant, and `normalizeSettings` takes its choices from there too, so a language added to
 * the constant is accepted in both places.
 */
export type AppLanguage = (typeof AppLanguage)[keyof typeof AppLanguage];

/** The stream format asked of Xtream servers. */
export const StreamFormat = {
  AutoStreamFormat: 'auto',
  TsStreamFormat: 'ts',
  M3u8StreamFormat: 'm3u8',
} as const;
/**
 * Derived from the values like `AppLanguage`: a format added to the constant is at once part of
 * the type and valid in stored settings.
 */
export type StreamFormat = (typeof StreamFormat)[keyof typeof StreamFormat];

/**
 * The list `WEB_PLAYERS` in the settings rules repeats these by hand. A player added only here
 * compiles, but a stored choice of it is replaced by the default.
 */
export type WebPlayer = 'videojs' | 'html5' | 'artplayer';
/**
 * `isWebPlayer` narrows this to the players of the page; the three others stand by name in the
 * reader of `player`.
 */
export type VideoPlayer = WebPlayer | 'embedded-mpv' | 'mpv' | 'vlc';
/**
 * The reader of `theme` repeats these values, and nothing checks that its list is complete. The
 * same holds for `StartupBehavior`, `CoverSize` and `EpgViewMode`: a new value belongs in both
 * places.
 */
export type Theme = 'LIGHT_THEME' | 'DARK_THEME' | 'SYSTEM_THEME';
export type StartupBehavior = 'first-view' | 'restore-last-view';
export type StartupWindowMode = 'normal' | 'maximized' | 'fullscreen';
export type UpdateChannel = 'stable' | 'nightly';
export type CoverSize = 'small' | 'medium' | 'large';
export type EpgViewMode = 'timeline' | 'list';
/** In minutes; 0 locks again only at the next start. */
export type ParentalLockRelockMinutes = 0 | 5 | 15 | 30 | 60;

/** Which rows the dashboard shows. */
export interface DashboardRailsSettings {
  /**
   * Each row falls back on its own: a stored record with nothing but `hero: false` still shows the
   * eight other rows.
   */
  hero: boolean;
  continueWatching: boolean;
  liveFavorites: boolean;
  recentlyWatchedLive: boolean;
  favoriteMoviesAndSeries: boolean;
  recentSources: boolean;
  xtreamRecentlyAdded: boolean;
  tmdbTrending: boolean;
  tmdbRecommendations: boolean;
}

export interface TmdbSettings {
  enabled: boolean;
  apiKey: string;
}

/**
 * A new field needs an entry in `DEFAULT_SETTINGS`, from which `normalizeSettings` takes the names
 * to keep. It needs a reader as well when not every value of its kind is valid, or when it holds
 * an object or a list.
 */
export interface AppSettings {
  player: VideoPlayer;
  webPlayerSharedControls: boolean;
  playerAmbientMode: boolean;
  playerUpNextRail: boolean;
  playerUpNextCard: boolean;
  fullscreenChannelPanel: boolean;
  vodAutoFailover: boolean;
  m3uVodDetails: boolean;
  streamFormat: StreamFormat;
  openStreamOnDoubleClick: boolean;
  language: AppLanguage;
  showCaptions: boolean;
  showDashboard: boolean;
  dashboardRails: DashboardRailsSettings;
  startupBehavior: StartupBehavior;
  bootToLastChannel: boolean;
  startupWindowMode: StartupWindowMode;
  updateChannel: UpdateChannel;
  showExternalPlaybackBar: boolean;
  stripCountryPrefix: boolean;
  theme: Theme;
  /** Empty: looked up on the search path. */
  mpvPlayerPath: string;
  vlcPlayerPath: string;
  /** One argument a line. */
  mpvPlayerArguments: string;
  vlcPlayerArguments: string;
  mpvReuseInstance: boolean;
  vlcReuseInstance: boolean;
  remoteControl: boolean;
  /**
   * From 1 to 65535; anything else becomes 8765 when the settings are normalized.
   */
  remoteControlPort: number;
  /** Empty: the user's folder for downloads. */
  recordingFolder: string;
  embeddedMpvFrameCopy: boolean;
  /** One `key=value` a line. */
  embeddedMpvExtraOptions: string;
  embeddedMpvAutoReconnect: boolean;
  portalConnectivityGuard: boolean;
  coverSize: CoverSize;
  showCoverTitles: boolean;
  /** Guide sources for all playlists: addresses or paths of local files. */
  epgUrl: string[];
  preferUploadedEpgOverXtream: boolean;
  epgViewMode: EpgViewMode;
  /** From -720 to 720. */
  epgOffsetMinutes: number;
  /** Guide addresses that may lie in a private network. */
  trustedPrivateNetworkEpgUrls: string[];
  /** Hosts whose invalid certificate the user accepted: lower case, IPv6 without brackets. */
  trustedInsecureTlsHosts: string[];
  tmdb: TmdbSettings;
  parentalLockEnabled: boolean;
  /**
   * 0 is a real choice, so a test for a falsy value would mistake it for a missing one.
   */
  parentalLockRelockMinutes: ParentalLockRelockMinutes;
  downloadFolder: string;
}

/**
 * Also the pattern for reading stored rows: `sameKinds` keeps just these names, and a value only
 * when it is a boolean like the one here.
 */
export const DEFAULT_DASHBOARD_RAILS: Readonly<DashboardRailsSettings> = {
  hero: true,
  continueWatching: true,
  liveFavorites: true,
  recentlyWatchedLive: true,
  favoriteMoviesAndSeries: true,
  recentSources: true,
  xtreamRecentlyAdded: true,
  tmdbTrending: true,
  tmdbRecommendations: true,
};

/**
 * Both members are checked by kind alone, so any text passes as `apiKey`, the empty one included.
 */
export const DEFAULT_TMDB_SETTINGS: Readonly<TmdbSettings> = { enabled: false, apiKey: '' };

/**
 * Serves as a pattern besides giving the defaults: the kind of each value here decides what kind
 * is accepted from storage. `Readonly` guards only the outermost fields; the lists, `tmdb` and
 * `dashboardRails` could still be changed through a reference, so code that needs a record to edit
 * should take one from `normalizeSettings({})`.
 */
export const DEFAULT_SETTINGS: Readonly<AppSettings> = {
  player: 'videojs',
  webPlayerSharedControls: true,
  playerAmbientMode: false,
  playerUpNextRail: true,
  playerUpNextCard: true,
  fullscreenChannelPanel: true,
  vodAutoFailover: false,
  m3uVodDetails: true,
  streamFormat: 'auto',
  openStreamOnDoubleClick: false,
  language: 'en',
  showCaptions: false,
  showDashboard: true,
  dashboardRails: DEFAULT_DASHBOARD_RAILS,
  startupBehavior: 'first-view',
  bootToLastChannel: false,
  startupWindowMode: 'normal',
  updateChannel: 'stable',
  showExternalPlaybackBar: true,
  stripCountryPrefix: false,
  theme: 'SYSTEM_THEME',
  mpvPlayerPath: '',
  vlcPlayerPath: '',
  mpvPlayerArguments: '',
  vlcPlayerArguments: '',
  mpvReuseInstance: false,
  vlcReuseInstance: false,
  remoteControl: false,
  remoteControlPort: 8765,
  recordingFolder: '',
  embeddedMpvFrameCopy: false,
  embeddedMpvExtraOptions: '',
  embeddedMpvAutoReconnect: true,
  portalConnectivityGuard: true,
  coverSize: 'medium',
  showCoverTitles: true,
  epgUrl: [],
  preferUploadedEpgOverXtream: false,
  epgViewMode: 'timeline',
  epgOffsetMinutes: 0,
  trustedPrivateNetworkEpgUrls: [],
  trustedInsecureTlsHosts: [],
  tmdb: DEFAULT_TMDB_SETTINGS,
  parentalLockEnabled: false,
  parentalLockRelockMinutes: 15,
  downloadFolder: '',
};
