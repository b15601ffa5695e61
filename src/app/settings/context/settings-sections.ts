/** What a device may lack, and with it some settings. */
export type SettingsCapability =
  'desktop' | 'playlist-management' | 'self-update' | 'embedded-mpv' | 'recordings';

export interface SettingsSection {
  /** Also its part of the address. */
  id: string;
  navLabelKey: string;
  icon: string;
  /** What the device must be capable of; without that there is no such section. */
  requires?: SettingsCapability;
}

/** In the order in which they are shown. */
export const SETTINGS_SECTIONS: readonly SettingsSection[] = [
  { id: 'general', navLabelKey: 'SETTINGS.NAV_GENERAL', icon: 'tune' },
  { id: 'playback', navLabelKey: 'SETTINGS.NAV_PLAYBACK', icon: 'play_circle' },
  { id: 'epg', navLabelKey: 'SETTINGS.NAV_EPG', icon: 'calendar_month', requires: 'desktop' },
  { id: 'dashboard', navLabelKey: 'SETTINGS.NAV_DASHBOARD', icon: 'dashboard' },
  {
    id: 'remote-control',
    navLabelKey: 'SETTINGS.NAV_REMOTE',
    icon: 'smartphone',
    requires: 'desktop',
  },
  { id: 'tmdb', navLabelKey: 'SETTINGS.NAV_TMDB', icon: 'movie' },
  { id: 'parental', navLabelKey: 'SETTINGS.NAV_PARENTAL', icon: 'family_restroom' },
  { id: 'reset', navLabelKey: 'SETTINGS.NAV_RESET', icon: 'delete_sweep', requires: 'playlist-management' },
  { id: 'about', navLabelKey: 'SETTINGS.NAV_ABOUT', icon: 'info' },
];

/** More words by which the settings of these players are found. */
export const MPV_SEARCH_KEYWORDS: readonly string[] = ['mpv', 'external player'];
export const VLC_SEARCH_KEYWORDS: readonly string[] = ['vlc', 'external player'];
