/*
 * Turns the player's state into a titled list of options, and the id of a chosen one back into a
 * command. Both ways have to agree on the ids: tracks and speeds become text and are read as
 * numbers again, while aspect ratios stay text.
 */
import type { Translator } from '~/core/locale/translator';
import type { PlaybackState } from '../../controls/controlled-player';
import type { PlayerCommands, PlayerPreset, PlayerTrack } from '../../controller/player-controller';

export type DockPanelKind = 'audio' | 'subtitle' | 'speed' | 'aspect';

/** The options of one kind, which take the place of the control bar while the user chooses. */
export interface EmbeddedMpvDockPanel {
  kind: DockPanelKind;
  title: string;
  chips: EmbeddedMpvDockChip[];
}

export interface EmbeddedMpvDockChip {
  /**
   * Must be unique within a panel, since the template tracks its buttons by it.
   */
  id: string;
  label: string;
  selected: boolean;
}

const SUBTITLE_OFF_CHIP_ID = 'off';

const TITLES: Readonly<Record<DockPanelKind, string>> = {
  audio: 'AUDIO_TRACKS',
  subtitle: 'SUBTITLES',
  speed: 'PLAYBACK_SPEED',
  aspect: 'ASPECT_RATIO',
};

export function dockPanelOf(
  kind: DockPanelKind,
  state: PlaybackState,
  translate: Translator,
): EmbeddedMpvDockPanel {
  const text = (name: string): string => translate(`EMBEDDED_MPV.PLAYER.${name}`);
  const tracks = (list: readonly PlayerTrack[]): EmbeddedMpvDockChip[] =>
    list.map(({ id, label, selected }) => ({ id: String(id), label, selected }));
  // A speed of 1.5 gets the id "1.5". If the chosen value isn't in the list, no option is
  // selected.
  const presets = (list: readonly PlayerPreset<number | string>[], chosen: number | string) =>
    list.map(({ value, label }) => ({
      id: String(value),
      label: value === 'no' ? text('ASPECT_DEFAULT') : label,
      selected: value === chosen,
    }));
  const off = { id: SUBTITLE_OFF_CHIP_ID, label: text('SUBTITLES_OFF'), selected: !state.subtitlesEnabled };
  // Functions, so that only the list asked for is built.
  const chips: Record<DockPanelKind, () => EmbeddedMpvDockChip[]> = {
    audio: () => tracks(state.audioTracks),
    subtitle: () => [off, ...tracks(state.subtitleTracks)],
    speed: () => presets(state.speedPresets, state.playbackSpeed),
    aspect: () => presets(state.aspectPresets, state.aspectRatio),
  };
  return { kind, title: text(TITLES[kind]), chips: chips[kind]() };
}

export function chooseDockChip(kind: DockPanelKind, id: string, commands: PlayerCommands): void {
  // The option for no subtitles has no number and is sent as -1; read as a number, its id would
  // give NaN.
  if (kind === 'audio') commands.setAudioTrack(Number(id));
  else if (kind === 'subtitle') commands.setSubtitleTrack(id === SUBTITLE_OFF_CHIP_ID ? -1 : Number(id));
  else if (kind === 'speed') commands.setPlaybackSpeed(Number(id));
  else commands.setAspectRatio(id);
}
