/*
 * Boils the capabilities and the current state of a player down to flags and labels. The groups on
 * offer are worked out first, and the flags about subtitles, sound, speed and picture each need
 * their own group, so a setting that the player does not offer never counts as changed.
 */
import type { PlayerCapabilities } from '../../controller/player-controller';
import type { PlaybackState } from '../controlled-player';
import { formatPlaybackSpeed } from '../player-labels';
import { settingsGroupAvailability, type PlayerSettingsGroup } from '../player-controls-menus';

/** Which settings a player offers, and what the control bar tells of them. */
export interface PlayerSettingsSummary {
  groups: Record<PlayerSettingsGroup, boolean>;
  isAvailable: boolean;
  areSubtitlesOn: boolean;
  /** Of the subtitles that are shown. */
  subtitleLabel: string | null;
  speedLabel: string;
  isSpeedChanged: boolean;
  /** Something about sound or subtitles, or about the picture, is not as usual. */
  changes: { tracks: boolean; picture: boolean };
}

export function summarizePlayerSettings(
  capabilities: PlayerCapabilities,
  state: PlaybackState,
): PlayerSettingsSummary {
  const groups = settingsGroupAvailability(capabilities, state);
  const areSubtitlesOn = groups.subtitles && state.subtitlesEnabled;
  const isSpeedChanged = groups.speed && state.playbackSpeed !== 1;
  // An audio track counts as changed only from index 1 on: the first track gives 0 and no selected
  // track gives -1, and both pass as usual.
  return {
    groups,
    isAvailable: Object.values(groups).includes(true),
    areSubtitlesOn,
    subtitleLabel: (areSubtitlesOn && state.subtitleTracks.find(({ selected }) => selected)?.label) || null,
    speedLabel: formatPlaybackSpeed(state.playbackSpeed),
    isSpeedChanged,
    changes: {
      tracks: areSubtitlesOn || (groups.audio && state.audioTracks.findIndex(({ selected }) => selected) > 0),
      picture:
        isSpeedChanged ||
        (groups.aspect && state.aspectRatio !== defaultAspect(state)) ||
        (groups.quality && !state.qualityAutoEnabled),
    },
  };
}

/**
 * The first preset is the usual one. Without presets it is 'no', so an aspectRatio of 'no' is then
 * unchanged.
 */
export function defaultAspect({ aspectPresets }: PlaybackState): string {
  return aspectPresets.at(0)?.value ?? 'no';
}
