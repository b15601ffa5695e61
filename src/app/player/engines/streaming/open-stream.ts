import {
  buildDiagnosticMetadata,
  createPlaybackDiagnostic,
  type PlaybackIssueSource,
} from '../../diagnostics/playback-diagnostic';
import { playbackSourceKindOf, type PlaybackSourceKind } from '../../diagnostics/playback-source-kind';
import { emptyMediaElement, playMediaElement } from '../../media-element/media-element';
import { NO_TRACKS, type StreamTracks } from '../tracks/stream-tracks';
import { openDash } from './open-dash';
import { openHls } from './open-hls';
import { openMpegTs } from './open-mpegts';
import type { StreamOpener, StreamRequest } from './stream-request';

/** The first one that runs in this browser plays the stream. */
const OPENERS: Partial<Record<PlaybackSourceKind, readonly StreamOpener[]>> = {
  dash: [openDash],
  hls: [openHls],
  mpegts: [openMpegTs, openHls],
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
  const { video, url, player, signal, onIssue } = request;
  const kind = playbackSourceKindOf(url);
  try {
    for (const open of OPENERS[kind] ?? []) {
      const tracks = await open(request);
      if (signal.aborted) return NO_TRACKS;
      if (!tracks) continue;
      playMediaElement(video);
      return tracks;
    }
    return null;
  } catch {
    const metadata = buildDiagnosticMetadata({ url, player });
    const source = ISSUE_SOURCES[kind] ?? 'source';
    onIssue(createPlaybackDiagnostic({ code: 'unknown-playback-error', source, metadata }));
    return NO_TRACKS;
  }
}

/** Plays a stream of any kind, if need be with the media element alone. */
export async function openStream(request: StreamRequest): Promise<StreamTracks> {
  const tracks = await openWithLibrary(request);
  if (tracks) return tracks;
  const { video, url, signal } = request;
  signal.addEventListener('abort', () => emptyMediaElement(video));
  video.src = url;
  playMediaElement(video);
  return NO_TRACKS;
}
