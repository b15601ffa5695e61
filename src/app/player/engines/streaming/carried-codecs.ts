import type { StreamCodecs } from '../../diagnostics/stream-facts';
import { readTransportStreamCodecs } from '../../diagnostics/transport-stream-codecs';

/** What a stream carries, played or not, as its own data tell. */
export class CarriedCodecs {
  /** Null while nothing is known. */
  codecs: StreamCodecs | null = null;

  /** Takes any piece that begins a segment. */
  read(data: unknown): void {
    if (!(data instanceof ArrayBuffer)) return;
    const bytes = new Uint8Array(data);
    const found = readTransportStreamCodecs(bytes);
    if (found) this.add(found);
    else if (isPlainSound(bytes)) this.add({ videoCodecs: [], audioCodecs: ['aac'] });
  }

  /** Picture and sound may come separately. */
  add(found: StreamCodecs): void {
    const { videoCodecs = [], audioCodecs = [] } = this.codecs ?? {};
    this.codecs = {
      videoCodecs: [...new Set([...videoCodecs, ...found.videoCodecs])],
      audioCodecs: [...new Set([...audioCodecs, ...found.audioCodecs])],
    };
  }
}

/** So radio comes in HLS: bare sound, as a rule behind a tag with its time. */
const isPlainSound = ([first, second, third]: Uint8Array): boolean =>
  (first === 0x49 && second === 0x44 && third === 0x33) || (first === 0xff && second >= 0xe0);
