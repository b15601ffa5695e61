import { type BreakKind, breakKindOfStatus } from '~common/players/stream-break';
import type { WebPlayer } from '~common/settings/app-settings';
import { isMissingPart } from '~/core/missing-part';
import type { PlaybackFailure } from '~/core/portals/playback-failure';
import {
  FOREIGN_PROTOCOLS,
  streamContainerOf,
  VIDEO_CONTAINER_EXTENSIONS,
} from '~common/players/stream-container';
import type { DashDiagnosticDetail } from './dash-error';
import type { FrameworkStreamingDiagnosticDetail } from './framework-streaming-error';
import type { HlsDiagnosticDetail } from './hls-error';
import type { MissingHalf } from './missing-half';
import type { MpegTsDiagnosticDetail } from './mpegts-error';
import type { DrmSystem, StreamCodecs } from './stream-facts';

export type PlaybackIssueCode =
  | 'unsupported-container'
  | 'unsupported-codec'
  | 'media-decode-error'
  | 'network-error'
  | 'browser-access-error'
  | 'drm-or-encryption'
  | 'part-missing'
  | 'unknown-playback-error';

/** Who found the failure: a player library, the media element, or the stream's own description before it played. */
export type PlaybackIssueSource = 'vhs' | 'hls' | 'mpegts' | 'shaka' | 'native' | 'mpv' | 'source';

/** The player runs here, but cannot do what this stream needs. */
export type PlaybackRuntimeSupport = 'drm-configuration-unsupported' | 'dash-browser-unsupported';

/** A player that can be chosen for a stream in the page. */
export type InlinePlayerTarget = WebPlayer;

/** All that can play in the page. mpv does so in the desktop window. */
export type PagePlayer = InlinePlayerTarget | 'embedded-mpv';

/** What an engine knows about the stream that failed. */
export interface DiagnosticMetadata extends StreamCodecs {
  url: string;
  /** As the address tells it; may be empty. */
  extension: string;
  /** The extension, else the kind that the MIME type names; may be empty. */
  container: string;
  mimeType?: string;
  player?: PagePlayer;
  /** Never empty. */
  drmSystems?: readonly DrmSystem[];
}

/** One failure of a player in the page. Never changed once it is made. */
export interface PlaybackDiagnostic extends StreamCodecs {
  code: PlaybackIssueCode;
  source: PlaybackIssueSource;
  drmSystems?: readonly DrmSystem[];
  /** May hold the user's login. */
  sourceUrl: string;
  container: string;
  mimeType?: string;
  player?: PagePlayer;
  runtimeSupport?: PlaybackRuntimeSupport;
  /** What the server sent in place of a stream; `refusal` where that is about the user's account. */
  sentInstead?: 'nothing' | 'text' | 'refusal';
  /** Why the provider gave no new address, so that no stream was asked for. */
  withoutAddress?: PlaybackFailure;
  /** What cannot be played while the rest of the stream plays. */
  missing?: MissingHalf;
  /** Of a text that says more than the one of its code. */
  titleKey?: string;
  details?: string;
  nativeErrorCode?: number;
  /** The engine's own words, which may quote the address. */
  nativeErrorMessage?: string;
  httpStatus?: number;
  nativeErrorType?: string;
  /** What the library said, under the name of the `source`. */
  vhs?: FrameworkStreamingDiagnosticDetail;
  hls?: HlsDiagnosticDetail;
  mpegTs?: MpegTsDiagnosticDetail;
  shaka?: DashDiagnosticDetail;
}

export type PlaybackDiagnosticInput = Omit<
  PlaybackDiagnostic,
  'drmSystems' | 'sourceUrl' | 'container' | 'mimeType' | 'player' | keyof StreamCodecs
> & { metadata: DiagnosticMetadata };

export function createPlaybackDiagnostic(input: PlaybackDiagnosticInput): PlaybackDiagnostic {
  const { code, source, metadata, details, ...facts } = input;
  const { drmSystems, url, container, mimeType, player, audioCodecs, videoCodecs } = metadata;
  return {
    code,
    source,
    ...(drmSystems?.length && { drmSystems }),
    sourceUrl: url,
    container,
    mimeType,
    player,
    audioCodecs,
    videoCodecs,
    details: details || undefined,
    ...facts,
  };
}

/** What has ended a player before it could say something itself. */
export function createThrownDiagnostic(
  error: unknown,
  source: PlaybackIssueSource,
  metadata: DiagnosticMetadata,
): PlaybackDiagnostic {
  const code = isMissingPart(error) ? 'part-missing' : 'unknown-playback-error';
  return createPlaybackDiagnostic({ code, source, metadata });
}

/** What kind of failure it is, as far as that decides whether another start may help. */
export function breakKindOf({ code, httpStatus, sentInstead }: PlaybackDiagnostic): BreakKind {
  if (httpStatus !== undefined) return breakKindOfStatus(httpStatus);
  if (sentInstead) return sentInstead === 'refusal' ? 'refused' : 'missing';
  if (code === 'network-error') return 'away';
  return code === 'media-decode-error' ? 'damaged' : 'unreadable';
}

/** What came in place of a playlist; undefined where it is one. */
export function sentInsteadOfPlaylist(answer: unknown): PlaybackDiagnostic['sentInstead'] {
  const text = typeof answer === 'string' ? answer.trim() : '';
  if (text === '') return 'nothing';
  return text.startsWith('#EXT') ? undefined : 'text';
}

export function buildDiagnosticMetadata(
  stream: Partial<Omit<DiagnosticMetadata, 'extension' | 'container'>> & { url: string },
): DiagnosticMetadata {
  const { url, player, audioCodecs, videoCodecs, drmSystems } = stream;
  const extension = streamContainerOf(url);
  const mimeType = stream.mimeType?.trim() || undefined;
  const subtype = mimeType?.split(';', 1)[0].split('/')[1]?.trim().toLowerCase();
  return {
    ...(drmSystems?.length && { drmSystems }),
    url,
    extension,
    container: extension || subtype || '',
    mimeType,
    player,
    audioCodecs: distinctTexts(audioCodecs),
    videoCodecs: distinctTexts(videoCodecs),
  };
}

function distinctTexts(texts: readonly string[] = []): string[] {
  return [...new Set(texts.map((text) => text.trim()).filter(Boolean))];
}

/** Containers that browsers don't open, also by the names that MIME types give them. */
const UNSUPPORTED_CONTAINER_NAMES: ReadonlySet<string> = new Set([
  ...VIDEO_CONTAINER_EXTENSIONS,
  ...FOREIGN_PROTOCOLS,
  ...'matroska quicktime x-matroska x-msvideo'.split(' '),
]);

export function hasUnsupportedContainer({ extension, container, mimeType }: DiagnosticMetadata): boolean {
  return (
    UNSUPPORTED_CONTAINER_NAMES.has(extension) ||
    UNSUPPORTED_CONTAINER_NAMES.has(container) ||
    mimeType === 'video/matroska'
  );
}
