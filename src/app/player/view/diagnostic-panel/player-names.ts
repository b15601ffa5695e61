/*
 * Gives the display names for the players a recommendation can point to and for the sources that
 * report a failure; the Record types turn a missing key into a compile error.
 */
import type { PlaybackIssueSource } from '../../diagnostics/playback-diagnostic';
import type { RecommendationTarget } from '../../diagnostics/playback-recommendations';

export const PLAYER_NAMES: Readonly<Record<RecommendationTarget, string>> = {
  videojs: 'Video.js',
  html5: 'HTML5',
  artplayer: 'ArtPlayer',
  'embedded-mpv': 'Embedded MPV',
  mpv: 'MPV',
  vlc: 'VLC',
};

/** Who found a failure. */
export const ISSUE_SOURCE_NAMES: Readonly<Record<PlaybackIssueSource, string>> = {
  vhs: 'Video.js / VHS',
  hls: 'hls.js',
  mpegts: 'mpegts.js',
  shaka: 'Shaka Player',
  native: 'Native media element',
  mpv: 'MPV',
  source: 'Stream metadata',
};
