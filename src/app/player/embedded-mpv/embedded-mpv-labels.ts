import type { EmbeddedMpvTrack } from '~common/players/player-records';
import type { Translator } from '~/core/locale/translator';

/** The track's own name, else its language, else its number; and whether it is what the stream begins with. */
export function embeddedMpvTrackLabel(
  { title, language, defaultTrack }: EmbeddedMpvTrack,
  index: number,
  kind: 'AUDIO' | 'SUBTITLE',
  translate: Translator,
): string {
  const name =
    title || language || translate(`EMBEDDED_MPV.PLAYER.${kind}_TRACK_FALLBACK`, { index: index + 1 });
  return defaultTrack ? `${name} · ${translate('EMBEDDED_MPV.PLAYER.TRACK_DEFAULT')}` : name;
}
