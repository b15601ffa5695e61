/*
 * Plays an MPEG-TS stream with mpegts.js, whose bytes come through a custom loader instead of the
 * library's own requests. The loader first uses up the answer that the caller has opened, then
 * asks the server anew from wherever it is told. Errors of the library and lost live connections
 * meet in one function that reports them to the request. Films are paced and may hurry to a start
 * time, while channels follow long pauses. The signal of the request ends the player.
 */
import { classifyMpegTsError, createMpegTsDiagnostic } from '../../diagnostics/mpegts-error';
import { collectStreamCodecs } from '../../diagnostics/stream-facts';
import { NO_TRACKS, type StreamTracks } from '../tracks/stream-tracks';
import { answerLoader } from './answer-loader';
import { filmPace } from './film-pace';
import { followLongPauses } from './live-return';
import { StreamAnswer } from './stream-answer';
import { metadataOf, type StreamRequest } from './stream-request';

const MIME_TYPE = 'video/mp2t';
/** What was received last reaches the media element by then, also on a busy device. */
const ARRIVAL_MS = 1000;
/**
 * One object can serve all streams, since it holds nothing of any of them.
 */
const TRACKS: StreamTracks = { ...NO_TRACKS, readStats: () => ({ container: 'MPEG-TS' }) };

/** Plays what a server has begun to send. */
export async function openMpegTs(request: StreamRequest, begun: StreamAnswer): Promise<StreamTracks | null> {
  const { default: mpegts } = await import('mpegts.js');
  const { media, url, isLive, startTime, carried, signal } = request;
  // The signal may have aborted during the import. A listener added after that would not run, and
  // the player would never be destroyed.
  if (signal.aborted || !mpegts.getFeatureList().mseLivePlayback) return null;
  // It would tell the addresses of streams, and with them logins.
  mpegts.LoggingControl.applyConfig({ enableAll: false });

  let next: StreamAnswer | null = begun;
  const customLoader = answerLoader(mpegts, {
    open: async (from) => {
      // The opened answer is good for one use; any later call needs a new request at its own
      // position.
      const answer = next ?? (await openFrom(url, from, signal));
      next = null;
      return answer;
    },
    // Pieces are read only until the codecs are known.
    onPiece: (data) => carried?.codecs ?? carried?.read(data),
    ...(isLive ? { onLost: () => setTimeout(onHangUp, ARRIVAL_MS) } : { whenWanted: filmPace(media) }),
  });
  // With lazy loading the library would drop the connection once it has buffered enough, and open
  // another one later.
  const player = mpegts.createPlayer({ type: 'mpegts', isLive, url }, { lazyLoad: false, customLoader });
  signal.addEventListener('abort', () => player.destroy());
  const fail = (type: unknown, details: unknown, info?: unknown): void => {
    // Gathered at the time of the failure, as the library learns the media info only while it
    // reads the stream.
    const metadata = metadataOf(request, MIME_TYPE, collectStreamCodecs([player.mediaInfo]));
    request.onIssue(createMpegTsDiagnostic(classifyMpegTsError(type, details, info), metadata));
  };
  player.on(mpegts.Events.ERROR, fail);
  const onHangUp = (): void => fail(mpegts.ErrorTypes.NETWORK_ERROR, mpegts.ErrorDetails.NETWORK_EXCEPTION);
  if (isLive)
    followLongPauses(media, signal, { leave: () => player.unload(), comeBack: () => request.onRestart() });
  player.attachMediaElement(media);
  player.load();
  if (!isLive && startTime > 0) hurryTo(startTime, media, signal);
  return TRACKS;
}

/** Nobody knows where in the file a time is, so all that lies before comes too. The browser goes only where it has something. */
function hurryTo(startTime: number, media: HTMLMediaElement, signal: AbortSignal): void {
  const arrival = new AbortController();
  const onProgress = (): void => {
    const { buffered, currentTime } = media;
    // One second short of what is buffered last, or 0 when nothing is. For a start at 600 with 41
    // seconds buffered, playback jumps to 40; once 601 are there it jumps to 600 and the listener
    // goes.
    const end = buffered.length > 0 ? buffered.end(buffered.length - 1) - 1 : 0;
    if (end > currentTime) media.currentTime = Math.min(startTime, end);
    if (end >= startTime) arrival.abort();
  };
  media.addEventListener('progress', onProgress, { signal: arrival.signal });
  signal.addEventListener('abort', () => arrival.abort());
}

async function openFrom(url: string, from: number, signal: AbortSignal): Promise<StreamAnswer> {
  // From 0 the whole file is asked for without a range; from 5000 the range is `5000-`.
  const answer = await StreamAnswer.open(url, signal, from > 0 ? `${from}-` : undefined);
  // A web page sent in place of the stream must not reach the player as if it were video.
  if (answer.content !== 'mpegts') throw new Error('Another answer than before');
  // A server that ignores ranges begins at the first byte again, so what the player already has is
  // thrown away here.
  if (answer.status !== 206) await answer.skip(from);
  return answer;
}
