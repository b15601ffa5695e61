/*
 * Asks the server once and chooses the player by what comes back. Transport streams and endless
 * audio are handed the open answer; for the other kinds it is cancelled, and the chosen player
 * asks anew by address. Where nothing can be played, the reason goes to `onIssue` and the caller
 * gets `NO_TRACKS`.
 */
import { wasRead } from '../../diagnostics/browser-access';
import { classifyMpegTsError, createMpegTsDiagnostic } from '../../diagnostics/mpegts-error';
import { createPlaybackDiagnostic } from '../../diagnostics/playback-diagnostic';
import { isAudioUrl } from '../../diagnostics/playback-source-kind';
import { emptyMediaElement } from '../../media-element/media-element';
import { NO_TRACKS, type StreamTracks } from '../tracks/stream-tracks';
import { isEndlessAudio, playEndlessAudio } from './endless-audio';
import { FilmByTime } from './film-by-time';
import { openDash } from './open-dash';
import { openHls } from './open-hls';
import { openMpegTs } from './open-mpegts';
import { openPlainly } from './open-plainly';
import { StreamAnswer } from './stream-answer';
import { metadataOf, type StreamRequest } from './stream-request';

/** Plays what the server sends, where the address does not tell or is often wrong. */
export async function openAnswer(request: StreamRequest): Promise<StreamTracks | null> {
  const { media, url, signal, onIssue } = request;
  // What most of these streams need comes meanwhile.
  if (!isAudioUrl(url)) import('mpegts.js').catch(() => undefined);
  const answer = await StreamAnswer.open(url, signal).catch(() => null);
  // An abort while the answer is opened also ends in null, and must not be reported as a failure
  // of the server.
  if (signal.aborted) return NO_TRACKS;
  // Radio stations may forbid pages to read what they may play.
  const isStation = media.localName === 'audio' || isAudioUrl(url);
  if (!answer && isStation && !wasRead(url)) return openPlainly(request);
  if (!answer || answer.status >= 400) {
    answer?.cancel();
    fail(request, answer?.status);
    return NO_TRACKS;
  }
  const { content } = answer;
  if (content === 'mpegts') {
    // Lists have films among their channels, and only a film has a length.
    const found = answer.length > 0 ? { ...request, isLive: false } : request;
    // Where this gives no film, the same answer goes on to the MPEG-TS player, so it is not
    // cancelled here.
    const film = await FilmByTime.open(found, answer);
    return film ? openHls(found, film) : openMpegTs(found, answer);
  }
  if (isEndlessAudio(answer)) {
    request.carried?.add({ videoCodecs: [], audioCodecs: [content] });
    signal.addEventListener('abort', () => emptyMediaElement(media));
    // Not awaited: the caller has its result while the sound plays on. A plain end leads to `fail`
    // just as an error does, for such audio has no end of its own.
    void playEndlessAudio(request, answer)
      .catch(() => undefined)
      .then(() => fail(request));
    return NO_TRACKS;
  }
  answer.cancel();
  if (content === 'hls') return openHls(request);
  if (content === 'dash') return openDash(request);
  if (content !== 'nothing' && content !== 'text') return openPlainly(request);
  // Only an empty answer or mere text is left here, and the diagnostic tells which.
  const metadata = metadataOf(request, '');
  onIssue(
    createPlaybackDiagnostic({ code: 'network-error', source: 'source', metadata, sentInstead: content }),
  );
  return NO_TRACKS;
}

function fail(request: StreamRequest, status?: number): void {
  // A status such as 404 makes it an HTTP failure; without one, no answer came or the sound broke
  // off.
  const failure = classifyMpegTsError('NetworkError', status ? 'HttpStatusCodeInvalid' : 'Exception', {
    code: status,
  });
  request.onIssue(createMpegTsDiagnostic(failure, metadataOf(request, 'video/mp2t')));
}
