/*
 * Joins the file picker, the tracks made from files and the look of subtitles into hooks for a
 * player engine. A picked file becomes a track, which is chosen at once before the change is
 * announced.
 */
import type { PlayerEngineHooks } from '../../controller/player-engine-hooks';
import type { SubtitleTracks } from '../tracks/subtitle-tracks';
import { pickSubtitleFile } from './subtitle-file-picker';
import { SubtitleFiles } from './subtitle-files';
import { SubtitleLook } from './subtitle-look';

/** Lets the user add subtitle files, shift them in time, and choose how subtitles look. */
export function subtitleFileHooks(
  video: HTMLVideoElement,
  subtitles: SubtitleTracks,
  onChange: () => void,
): PlayerEngineHooks {
  const files = new SubtitleFiles(video);
  const look = new SubtitleLook(video);
  return {
    addExternalSubtitleFile: async () => {
      const file = await pickSubtitleFile();
      if (!file) return;
      subtitles.choose(files.add(file));
      onChange();
    },
    getSubtitleDelay: () => files.delaySeconds,
    setSubtitleDelay: (seconds) => files.setDelay(seconds),
    // The delay moves only cues from added files, so there is nothing to adjust while none of
    // those is shown.
    canAdjustSubtitleDelay: () => files.areShown(),
    getSubtitleStyle: () => look.current(),
    setSubtitleStyle: (style) => look.set(style),
  };
}
