/*
 * Supplies the choices for the video player and the stream format, with the players depending on
 * what the environment supports.
 */
import { StreamFormat, type VideoPlayer } from '~common/settings/app-settings';
import type { SettingsChoiceOption } from '../layout/settings-choice-option';

type PlayerOption = SettingsChoiceOption<VideoPlayer>;

const WEB_PLAYER_OPTIONS: readonly PlayerOption[] = [
  { value: 'html5', labelKey: 'SETTINGS.PLAYER_HTML5' },
  { value: 'videojs', labelKey: 'SETTINGS.PLAYER_VIDEOJS' },
  { value: 'artplayer', labelKey: 'SETTINGS.PLAYER_ARTPLAYER' },
];

const EXTERNAL_PLAYER_OPTIONS: readonly PlayerOption[] = [
  { value: 'mpv', labelKey: 'SETTINGS.PLAYER_MPV' },
  { value: 'vlc', labelKey: 'SETTINGS.PLAYER_VLC' },
];

/**
 * The web players are in each result, followed by the embedded one and then the external ones.
 * With embeddedMpv true and externalPlayers false, the values are html5, videojs, artplayer and
 * embedded-mpv. The result is a new array, so a caller can't change the shared lists through it.
 */
export function buildPlayerOptions(supports: {
  embeddedMpv: boolean;
  externalPlayers: boolean;
}): PlayerOption[] {
  return [
    ...WEB_PLAYER_OPTIONS,
    ...(supports.embeddedMpv
      ? [{ value: 'embedded-mpv' as const, labelKey: 'SETTINGS.PLAYER_EMBEDDED_MPV' }]
      : []),
    ...(supports.externalPlayers ? EXTERNAL_PLAYER_OPTIONS : []),
  ];
}

export const STREAM_FORMAT_OPTIONS: readonly SettingsChoiceOption<StreamFormat>[] = [
  { value: StreamFormat.AutoStreamFormat, labelKey: 'EMBEDDED_MPV.PLAYER.QUALITY_AUTO' },
  // These are called the same in all languages.
  ...[StreamFormat.M3u8StreamFormat, StreamFormat.TsStreamFormat].map((value) => ({
    value,
    labelKey: value,
  })),
];
