/*
 * Keeps the one open popover of the controls in a single signal and works out which popovers a
 * player can offer. Menu and settings group are set and cleared together, so a group cannot
 * outlive its menu.
 */
import { computed, signal } from '@angular/core';
import type { PlayerCapabilities } from '../controller/player-controller';
import type { PlaybackState } from './controlled-player';

export type PlayerMenu = 'volume' | 'settings' | 'stats';
export type PlayerSettingsGroup = 'audio' | 'subtitles' | 'quality' | 'speed' | 'aspect';

/** Which popover of the controls is open; there is never more than one. */
export class PlayerControlsMenus {
  private readonly shown = signal<{ menu: PlayerMenu; group: PlayerSettingsGroup | null } | null>(null);

  readonly open = computed(() => this.shown()?.menu ?? null);
  /** The settings group that the user asked for. */
  readonly settingsFocus = computed(() => this.shown()?.group ?? null);

  show(menu: PlayerMenu, group: PlayerSettingsGroup | null = null): void {
    this.shown.set({ menu, group });
  }

  toggle(menu: PlayerMenu): void {
    if (this.open() === menu) this.close();
    else this.show(menu);
  }

  /** Closes whatever is open, or only the named one. Tells whether something was. */
  close(menu = this.open()): boolean {
    // Without an argument the default is the open menu, or null when there is none. close('stats')
    // while the settings are open changes nothing and returns false.
    if (menu === null || this.open() !== menu) return false;
    this.shown.set(null);
    return true;
  }
}

export function settingsGroupAvailability(
  capabilities: PlayerCapabilities,
  { audioTracks, subtitleTracks, qualityLevels }: PlaybackState,
): Record<PlayerSettingsGroup, boolean> {
  // One audio track or one quality level leaves nothing to choose, so these need two. One subtitle
  // track is enough, and a player that takes external subtitles needs none.
  return {
    audio: capabilities.audioTracks && audioTracks.length > 1,
    subtitles: (capabilities.subtitles && subtitleTracks.length > 0) || capabilities.externalSubtitles,
    quality: capabilities.qualityLevels && qualityLevels.length > 1,
    speed: capabilities.playbackSpeed,
    aspect: capabilities.aspectRatio,
  };
}

export function menuAvailability(
  capabilities: PlayerCapabilities,
  state: PlaybackState,
): Record<PlayerMenu, boolean> {
  // The settings count as available as soon as one of their groups is.
  return {
    volume: capabilities.volume,
    settings: Object.values(settingsGroupAvailability(capabilities, state)).includes(true),
    stats: capabilities.streamStats,
  };
}
