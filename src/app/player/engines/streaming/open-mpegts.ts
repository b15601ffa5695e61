import { RestartableTimer } from '~/core/timing/restartable-timer';
import { classifyMpegTsError, createMpegTsDiagnostic } from '../../diagnostics/mpegts-error';
import { collectStreamCodecs } from '../../diagnostics/stream-facts';
import { isWaitingForData } from '../../media-element/media-element';
import { NO_TRACKS, type StreamTracks } from '../tracks/stream-tracks';
import { metadataOf, type StreamRequest } from './stream-request';

const MIME_TYPE = 'video/mp2t';
const LONGEST_SILENCE_MS = 30_000;
const TRACKS: StreamTracks = { ...NO_TRACKS, readStats: () => ({ container: 'MPEG-TS' }) };

export async function openMpegTs(request: StreamRequest): Promise<StreamTracks | null> {
  const { default: mpegts } = await import('mpegts.js');
  const { video, url, isLive, signal } = request;
  if (signal.aborted || !mpegts.getFeatureList().mseLivePlayback) return null;
  // It would tell the addresses of streams, and with them logins.
  mpegts.LoggingControl.applyConfig({ enableAll: false });
  const player = mpegts.createPlayer({ type: 'mpegts', isLive, url });
  signal.addEventListener('abort', () => player.destroy());
  const fail = (type: unknown, details: unknown, info?: unknown): void => {
    const metadata = metadataOf(request, MIME_TYPE, collectStreamCodecs([player.mediaInfo]));
    request.onIssue(createMpegTsDiagnostic(classifyMpegTsError(type, details, info), metadata));
  };
  player.on(mpegts.Events.ERROR, fail);
  const { NETWORK_ERROR } = mpegts.ErrorTypes;
  // A channel has no end: its server has hung up, which the library takes for the end of a film.
  const onEnd = (): void => fail(NETWORK_ERROR, mpegts.ErrorDetails.NETWORK_EXCEPTION);
  if (isLive) video.addEventListener('ended', onEnd, { signal });
  // The library waits forever for a server that keeps the connection and says nothing, at the start or later.
  const silence = new RestartableTimer();
  const wait = (): void =>
    silence.start(LONGEST_SILENCE_MS, () => {
      const hasBegun = video.readyState > HTMLMediaElement.HAVE_NOTHING;
      if (!hasBegun || isWaitingForData(video)) fail(NETWORK_ERROR, mpegts.ErrorDetails.NETWORK_TIMEOUT);
    });
  wait();
  video.addEventListener('waiting', wait, { signal });
  signal.addEventListener('abort', () => silence.stop());
  player.attachMediaElement(video);
  player.load();
  return TRACKS;
}
