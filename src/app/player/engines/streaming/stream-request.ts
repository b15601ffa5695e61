import type { ChannelDrm } from '~common/playlists/playlist';
import {
  buildDiagnosticMetadata,
  type DiagnosticMetadata,
  type InlinePlayerTarget,
  type PlaybackDiagnostic,
} from '../../diagnostics/playback-diagnostic';
import type { StreamTracks } from '../tracks/stream-tracks';

/** A stream to be played into a media element, which plays no other one. */
export interface StreamRequest {
  media: HTMLMediaElement;
  url: string;
  isLive: boolean;
  /** In seconds; 0 is wherever the stream begins. */
  startTime: number;
  drm?: ChannelDrm;
  /** The engine that asks, for what is reported. */
  player: InlinePlayerTarget;
  onIssue(issue: PlaybackDiagnostic): void;
  onTracksChange(): void;
  /** Aborted when the engine ends. */
  signal: AbortSignal;
}

/** Starts a player library; null when the browser lacks what it needs. Rejects when it cannot be loaded. */
export type StreamOpener = (request: StreamRequest) => Promise<StreamTracks | null>;

export function metadataOf(
  { url, player }: StreamRequest,
  mimeType: string,
  facts?: Partial<DiagnosticMetadata>,
): DiagnosticMetadata {
  return buildDiagnosticMetadata({ ...facts, url, player, mimeType });
}
