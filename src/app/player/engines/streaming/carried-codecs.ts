import type { StreamCodecs } from '../../diagnostics/stream-facts';
import { readTransportStreamCodecs } from '../../diagnostics/transport-stream-codecs';

/** What a stream carries, played or not, as its own data tell. */
export class CarriedCodecs {
  /** Null while nothing is known. */
  codecs: StreamCodecs | null = null;

  /** Takes any piece that begins a segment. Picture and sound may come in segments of their own. */
  read(data: unknown): void {
    const found = data instanceof ArrayBuffer && readTransportStreamCodecs(new Uint8Array(data));
    if (!found) return;
    const { videoCodecs = [], audioCodecs = [] } = this.codecs ?? {};
    this.codecs = {
      videoCodecs: [...new Set([...videoCodecs, ...found.videoCodecs])],
      audioCodecs: [...new Set([...audioCodecs, ...found.audioCodecs])],
    };
  }
}
