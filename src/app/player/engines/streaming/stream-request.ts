import type { ChannelDrm } from '~common/playlists/playlist';
import {
  buildDiagnosticMetadata,
  type DiagnosticMetadata,
  type InlinePlayerTarget,
  type PlaybackDiagnostic,
} from '../../diagnostics/playback-diagnostic';
import type { StreamTracks } from '../tracks/stream-tracks';
import type { CarriedCodecs } from './carried-codecs';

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
  /** Learns of the stream what no library tells. */
  carried?: CarriedCodecs;
  onIssue(issue: PlaybackDiagnostic): void;
  onTracksChange(): void;
  /** It can't go on where it was, and has to begin anew. */
  onRestart(): void;
  /** Aborted when the engine ends. */
  signal: AbortSignal;
}

/** Starts a player library; null when the browser lacks what it needs. Rejects when it cannot be loaded. */
export type StreamOpener = (request: StreamRequest) => Promise<StreamTracks | null>;

export function metadataOf(
  { url, player, carried }: StreamRequest,
  mimeType: string,
  facts?: Partial<DiagnosticMetadata>,
): DiagnosticMetadata {
  return buildDiagnosticMetadata({ ...facts, ...carried?.codecs, url, player, mimeType });
}
