import { streamContainerOf } from '~common/players/stream-container';
import type { InlinePlayerTarget, PlaybackDiagnostic } from './playback-diagnostic';

export type PlaybackSourceKind = 'hls' | 'mpegts' | 'dash' | 'native' | 'unknown';

/** What decodes a stream. Two players of one family fail alike. */
export type PlaybackEngineFamily =
  'framework-streaming' | 'hls-library' | 'mpegts-library' | 'dash-library' | 'native-media';

const KIND_OF_CONTAINER: Partial<Record<string, PlaybackSourceKind>> = {
  mpd: 'dash',
  m3u: 'hls',
  m3u8: 'hls',
  ts: 'mpegts',
  m2ts: 'mpegts',
  // Live channels often have no ending at all.
  '': 'mpegts',
};

const KIND_OF_MIME_TYPE: Partial<Record<string, PlaybackSourceKind>> = {
  'application/vnd.apple.mpegurl': 'hls',
  'application/x-mpegurl': 'hls',
  'audio/x-mpegurl': 'hls',
  'application/dash+xml': 'dash',
};

/** What an address is played as. */
export function playbackSourceKindOf(url: string): PlaybackSourceKind {
  return KIND_OF_CONTAINER[streamContainerOf(url)] ?? 'native';
}

/** Radio, as a rule. */
export function isAudioUrl(url: string): boolean {
  return ['aac', 'mp3'].includes(streamContainerOf(url));
}

/** What the failed stream really was, as far as the failure tells. */
export function playbackSourceKindOfDiagnostic(
  diagnostic: Pick<PlaybackDiagnostic, 'source' | 'container' | 'mimeType'>,
): PlaybackSourceKind {
  const { source, container, mimeType = '' } = diagnostic;
  if (source === 'hls' || source === 'mpegts' || source === 'native') return source;
  if (source === 'shaka') return 'dash';
  const byContainer = /^(?:m3u8?|mpd)$/.test(container) ? KIND_OF_CONTAINER[container] : undefined;
  const byMimeType = KIND_OF_MIME_TYPE[mimeType.split(';', 1)[0].trim().toLowerCase()];
  if (byContainer && byMimeType && byContainer !== byMimeType) return 'unknown';
  return byContainer ?? byMimeType ?? 'unknown';
}

const FAMILIES: Record<PlaybackSourceKind, Partial<Record<InlinePlayerTarget, PlaybackEngineFamily>>> = {
  hls: { videojs: 'framework-streaming', html5: 'hls-library', artplayer: 'hls-library' },
  mpegts: { videojs: 'mpegts-library', html5: 'mpegts-library', artplayer: 'mpegts-library' },
  dash: { html5: 'dash-library', artplayer: 'dash-library' },
  native: { videojs: 'native-media', html5: 'native-media', artplayer: 'native-media' },
  unknown: {},
};

/** Null: the player cannot play this kind. */
export function engineFamilyForTarget(
  kind: PlaybackSourceKind,
  target: InlinePlayerTarget,
): PlaybackEngineFamily | null {
  return FAMILIES[kind][target] ?? null;
}
