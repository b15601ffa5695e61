import type Player from 'video.js/dist/types/player';
import { createFrameworkStreamingDiagnostic } from '../../diagnostics/framework-streaming-error';
import { createNativeMediaDiagnostic } from '../../diagnostics/media-element-error';
import type { DiagnosticMetadata, PlaybackDiagnostic } from '../../diagnostics/playback-diagnostic';
import { collectStreamCodecs } from '../../diagnostics/stream-facts';

/** The framework's streaming handler, where it plays the stream. */
interface StreamingTech {
  vhs?: {
    representations?(): { codecs?: { audio?: string; video?: string } }[];
    /** Where it keeps the error that ended it, also when the media element only hears of an end. */
    playlistController_?: { error?: unknown };
  };
}

/** What went wrong in the framework, or in the media element that it plays into. */
export function createFrameworkDiagnostic(player: Player, metadata: DiagnosticMetadata): PlaybackDiagnostic {
  const { vhs } = player.tech(true) as unknown as StreamingTech;
  const error = vhs?.playlistController_?.error ?? player.error();
  if (!vhs) return createNativeMediaDiagnostic(error, metadata);
  const declared = collectStreamCodecs(
    (vhs.representations?.() ?? []).map(({ codecs }) => ({
      audioCodec: codecs?.audio,
      videoCodec: codecs?.video,
    })),
  );
  const isKnown = metadata.audioCodecs.length + metadata.videoCodecs.length > 0;
  return createFrameworkStreamingDiagnostic(error, { ...metadata, ...(!isKnown && declared) });
}
