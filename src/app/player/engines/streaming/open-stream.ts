import { isMissingPart } from '~/core/missing-part';
import {
  buildDiagnosticMetadata,
  createThrownDiagnostic,
  type PlaybackIssueSource,
} from '../../diagnostics/playback-diagnostic';
import {
  isAudioUrl,
  playbackSourceKindOf,
  type PlaybackSourceKind,
} from '../../diagnostics/playback-source-kind';
import { playMediaElement } from '../../media-element/media-element';
import { NO_TRACKS, type StreamTracks } from '../tracks/stream-tracks';
import { openAnswer } from './open-answer';
import { openDash } from './open-dash';
import { openHls } from './open-hls';
import { openPlainly } from './open-plainly';
import type { StreamOpener, StreamRequest } from './stream-request';

const OPENERS: Partial<Record<PlaybackSourceKind, StreamOpener>> = {
  dash: openDash,
  hls: openHls,
  mpegts: openAnswer,
};
const ISSUE_SOURCES: Partial<Record<PlaybackSourceKind, PlaybackIssueSource>> = {
  dash: 'shaka',
  hls: 'hls',
  mpegts: 'mpegts',
};

/**
 * Plays the stream with the library for its kind, which is loaded when the first such stream needs it. Null when there
 * is none, or none that runs in this browser.
 */
export async function openWithLibrary(request: StreamRequest): Promise<StreamTracks | null> {
  const { media, url, isLive, player, signal, onIssue } = request;
  const kind = playbackSourceKindOf(url);
  const open = isLive && isAudioUrl(url) ? openAnswer : OPENERS[kind];
  try {
    const tracks = (await open?.(request)) ?? null;
    if (signal.aborted) return NO_TRACKS;
    if (tracks) playMediaElement(media);
    return tracks;
  } catch (error) {
    const metadata = buildDiagnosticMetadata({ url, player });
    const source = ISSUE_SOURCES[kind] ?? 'source';
    onIssue(createThrownDiagnostic(error, source, metadata));
    if (isMissingPart(error)) throw error;
    return NO_TRACKS;
  }
}

/** Plays a stream of any kind, if need be with the media element alone. */
export async function openStream(request: StreamRequest): Promise<StreamTracks> {
  const tracks = await openWithLibrary(request);
  if (tracks) return tracks;
  openPlainly(request);
  playMediaElement(request.media);
  return NO_TRACKS;
}
