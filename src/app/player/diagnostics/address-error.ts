import { isWithoutAnswer, playbackFailure } from '~/core/portals/playback-failure';
import {
  createPlaybackDiagnostic,
  type DiagnosticMetadata,
  type PlaybackDiagnostic,
} from './playback-diagnostic';

/** Takes the error of a provider that gives no address for a stream that is to begin again. */
export function createAddressDiagnostic(error: unknown, metadata: DiagnosticMetadata): PlaybackDiagnostic {
  const withoutAddress = playbackFailure(error);
  return createPlaybackDiagnostic({
    code: 'network-error',
    source: 'source',
    metadata,
    details: error instanceof Error ? error.message : undefined,
    sentInstead: isWithoutAnswer(withoutAddress) ? undefined : 'refusal',
    withoutAddress,
  });
}
