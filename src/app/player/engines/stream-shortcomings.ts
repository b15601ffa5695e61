import { RestartableTimer } from '~/core/timing/restartable-timer';
import { type MissingHalf, missingHalfOf } from '../diagnostics/missing-half';
import {
  buildDiagnosticMetadata,
  createPlaybackDiagnostic,
  type PlaybackDiagnostic,
  type PlaybackIssueSource,
} from '../diagnostics/playback-diagnostic';
import {
  engineFamilyForTarget,
  isAudioUrl,
  type PlaybackEngineFamily,
  playbackSourceKindOf,
} from '../diagnostics/playback-source-kind';
import type { StreamRequest } from './streaming/stream-request';

/** A server that sends nothing for so long has gone, whatever plays its stream. */
const LONGEST_WAIT_MS = 30_000;
/** Some browsers begin to play a station by themselves only after a megabyte, and say nothing until then. */
const LONGEST_PLAIN_START_MS = 90_000;
/** The libraries for streams in pieces ask again by themselves. */
const LONGEST_BREAK_MS = 60_000;
/** A channel in one piece is asked for anew before that. */
const LONGEST_SILENCE_MS = 10_000;
/** If the other half of a stream can be played, it begins within this time. */
const LATEST_START_MS = 5000;
/** The next piece of a channel may have to come first. */
const LATEST_RECOVERY_MS = 15_000;

const WAITING_EVENTS = [
  ...['loadeddata', 'canplay', 'playing', 'waiting', 'timeupdate', 'pause', 'error', 'emptied'],
] as const;
const SOURCES: Readonly<Record<PlaybackEngineFamily, PlaybackIssueSource>> = {
  'framework-streaming': 'vhs',
  'hls-library': 'hls',
  'mpegts-library': 'mpegts',
  'dash-library': 'shaka',
  'native-media': 'native',
};

interface ShortcomingListener {
  /** A stream that shall play has nothing to play, or has it again. As long as it has not begun, it waits. */
  onWaiting(isWaiting: boolean): void;
  onHalfMissing(issue: PlaybackDiagnostic | null): void;
}

/** Tells from the media element what the user misses. Libraries say little of it, and each something else. */
export function followShortcomings(
  video: HTMLVideoElement,
  request: StreamRequest,
  listener: ShortcomingListener,
): void {
  followWaiting(video, request, listener.onWaiting);
  followMissingHalf(video, request, listener);
}

/** Ends the wait for a server that has gone with an issue. */
export function followWaiting(
  media: HTMLMediaElement,
  request: StreamRequest,
  onWaiting: ShortcomingListener['onWaiting'],
): void {
  const { signal, onIssue } = request;
  const giveUp = (): void => onIssue(diagnose(request, 'network-error'));
  const patience = new RestartableTimer();
  const wait = (): void => patience.start(patienceFor(request), giveUp);
  wait();
  let wasWaiting = true;
  const update = (): void => {
    const isWaiting = lacksData(media);
    if (isWaiting === wasWaiting) return;
    wasWaiting = isWaiting;
    if (isWaiting) wait();
    else patience.stop();
    onWaiting(isWaiting);
  };
  for (const name of WAITING_EVENTS) media.addEventListener(name, update, { signal });
  const onProgress = (): void => {
    if (patience.isPending) wait();
  };
  for (const name of ['loadstart', 'progress']) media.addEventListener(name, onProgress, { signal });
  signal.addEventListener('abort', () => patience.stop());
}

function patienceFor({ media, url, isLive }: StreamRequest): number {
  if (media.played.length === 0)
    return isLive && media.src.startsWith('http') ? LONGEST_PLAIN_START_MS : LONGEST_WAIT_MS;
  if (['hls', 'dash'].includes(playbackSourceKindOf(url))) return LONGEST_BREAK_MS;
  return isLive ? LONGEST_SILENCE_MS : LONGEST_WAIT_MS;
}

/** The browser may want a click first, and users pause: then a stream that has begun waits for nothing. */
export function lacksData({ ended, error, paused, played, readyState }: HTMLMediaElement): boolean {
  if (ended || error) return !ended;
  if (paused) return played.length === 0 && readyState < HTMLMediaElement.HAVE_CURRENT_DATA;
  return readyState < HTMLMediaElement.HAVE_FUTURE_DATA;
}

function followMissingHalf(
  video: HTMLVideoElement,
  request: StreamRequest,
  { onHalfMissing }: ShortcomingListener,
): void {
  const { carried, signal, url } = request;
  if (isAudioUrl(url)) return;
  let last: MissingHalf | null = null;
  const update = (): void => {
    const missing = missingHalfOf(video, playedSeconds(video), carried?.codecs);
    if (missing === last) return;
    last = missing;
    onHalfMissing(missing && { ...diagnose(request, 'unsupported-codec'), missing });
  };
  video.addEventListener('timeupdate', update, { signal });
}

function playedSeconds({ played }: HTMLMediaElement): number {
  let seconds = 0;
  for (let index = 0; index < played.length; index++) seconds += played.end(index) - played.start(index);
  return seconds;
}

/**
 * Waits until the user notices what a library has reported. False: it got over it, or plays the other half of the
 * stream.
 */
export async function isNoticed(
  video: HTMLVideoElement,
  issue: PlaybackDiagnostic,
  signal: AbortSignal,
): Promise<boolean> {
  const { code, mpegTs, sourceUrl } = issue;
  const isAboutOneHalf = mpegTs?.stage === 'media-source' && video.played.length === 0;
  const isDamagedPiece = code === 'media-decode-error' && playbackSourceKindOf(sourceUrl) === 'hls';
  if (isAboutOneHalf) return !(await playsWithin(LATEST_START_MS, video, signal));
  if (isDamagedPiece) return !(await playsWithin(LATEST_RECOVERY_MS, video, signal));
  // What was loaded before is still good.
  if (code === 'network-error')
    while (!lacksData(video) && !video.ended) await nextEvent(video, 'waiting', signal);
  return true;
}

function playsWithin(milliseconds: number, video: HTMLVideoElement, signal: AbortSignal): Promise<boolean> {
  const tooLate = new Promise<boolean>((resolve) => setTimeout(resolve, milliseconds, false));
  return Promise.race([nextEvent(video, 'playing', signal).then(() => true), tooLate]);
}

function nextEvent(video: HTMLVideoElement, name: string, signal: AbortSignal): Promise<unknown> {
  return new Promise((resolve) => video.addEventListener(name, resolve, { once: true, signal }));
}

function diagnose(
  { url, player, carried }: StreamRequest,
  code: 'network-error' | 'unsupported-codec',
): PlaybackDiagnostic {
  const family = engineFamilyForTarget(playbackSourceKindOf(url), player);
  const metadata = buildDiagnosticMetadata({ ...carried?.codecs, url, player });
  return createPlaybackDiagnostic({ code, source: family ? SOURCES[family] : 'source', metadata });
}
