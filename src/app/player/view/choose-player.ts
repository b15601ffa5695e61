import type { ResolvedPlayback } from '~common/playback-records';
import type { VideoPlayer } from '~common/settings/app-settings';
import { isWebPlayer } from '~common/settings/settings-rules';
import { isPlaybackExternallyTransferable } from '../controller/resolved-playback';
import { isUnsupportedAudioCodec } from '../playback/declared-audio-codec';

/** Whether the provider names a sound that browsers can't play, but mpv can. */
export function wantsEmbeddedMpv(playback: ResolvedPlayback): boolean {
  return isUnsupportedAudioCodec(playback.declaredAudioCodec) && isPlaybackExternallyTransferable(playback);
}

/**
 * The player for a stream, which may be another one than the user chose for all. Null as long as that depends on whether
 * there is an mpv (undefined).
 */
export function choosePlayer(
  chosen: VideoPlayer,
  playback: ResolvedPlayback,
  hasEmbeddedMpv: boolean | undefined,
): VideoPlayer | null {
  // mpv gets no keys.
  if (chosen === 'embedded-mpv') return isPlaybackExternallyTransferable(playback) ? chosen : 'videojs';
  if (!isWebPlayer(chosen) || !wantsEmbeddedMpv(playback)) return chosen;
  if (hasEmbeddedMpv === undefined) return null;
  return hasEmbeddedMpv ? 'embedded-mpv' : chosen;
}
