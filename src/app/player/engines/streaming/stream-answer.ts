import { noteReadable } from '../../diagnostics/browser-access';

/** What a server sent, as the first bytes tell. */
export type StreamContent = 'mpegts' | 'hls' | 'dash' | 'mp3' | 'aac' | 'text' | 'nothing' | 'other';

type Bytes = Uint8Array<ArrayBuffer>;

/** Who says nothing for so long will say nothing any more. */
const LONGEST_SILENCE_MS = 30_000;
const ENOUGH_TO_TELL = 1024;
const PACKET_SIZES = [188, 192, 204];

/** The bytes are right more often than what servers say of them. */
export function streamContentOf(start: Uint8Array, mimeType: string): StreamContent {
  if (start.length === 0) return 'nothing';
  if (isTransportStream(start)) return 'mpegts';
  const text = new TextDecoder().decode(start.subarray(0, ENOUGH_TO_TELL)).trimStart();
  if (text.startsWith('#EXTM3U')) return 'hls';
  if (/^(<\?xml[^>]*>\s*)?(<!--[^]*?-->\s*)?<MPD\b/.test(text)) return 'dash';
  // Texts have none of these characters, everything else has.
  if (!/[\0-\x08\x0e-\x1f]/.test(text)) return 'text';
  if (/^audio\/(mpeg|mp3|x-mpeg)\b/i.test(mimeType)) return 'mp3';
  if (/^audio\/(x-)?aacp?\b/i.test(mimeType)) return 'aac';
  return 'other';
}

/**
 * Channels are joined anywhere, so the first packet may have lost its beginning. Sound has the byte that packets begin
 * with too, and by chance twice at their distance.
 */
function isTransportStream(start: Uint8Array): boolean {
  const SYNC = 0x47;
  return PACKET_SIZES.some((size) =>
    start
      .subarray(0, size)
      .some((_, at) => [0, 1, 2, 3].every((packet) => start[at + packet * size] === SYNC)),
  );
}

/** An answer that is read piece by piece, and known by its beginning. */
export class StreamAnswer {
  private constructor(
    private readonly request: AbortController,
    private readonly response: Response,
    private readonly reader: ReadableStreamDefaultReader<Bytes> | undefined,
    /** Read already, and still to be given out. */
    private start: Bytes | null,
    readonly content: StreamContent,
  ) {}

  /**
   * Rejects when the server cannot be reached, is silent for too long, or forbids pages of other origins to read.
   * A range is written as in the header, such as `500-`.
   */
  static async open(
    url: string,
    signal: AbortSignal,
    range?: string,
    longestSilenceMs = LONGEST_SILENCE_MS,
  ): Promise<StreamAnswer> {
    signal.throwIfAborted();
    const request = new AbortController();
    const cancel = (): void => request.abort();
    signal.addEventListener('abort', cancel, { once: true, signal: request.signal });
    const silence = setTimeout(cancel, longestSilenceMs);
    try {
      const response = await fetch(url, {
        signal: request.signal,
        // What has no end fills the disk, and whoever comes back would wait for the copy that is still being written.
        cache: 'no-store',
        headers: range ? { range: `bytes=${range}` } : undefined,
      });
      noteReadable(url);
      const reader = response.body?.getReader();
      let start: Bytes = new Uint8Array();
      while (reader && start.length < ENOUGH_TO_TELL) {
        const { value } = await reader.read();
        if (!value) break;
        start = start.length === 0 ? value : new Uint8Array([...start, ...value]);
      }
      const content = streamContentOf(start, response.headers.get('content-type') ?? '');
      return new StreamAnswer(request, response, reader, start.length > 0 ? start : null, content);
    } finally {
      clearTimeout(silence);
    }
  }

  get status(): number {
    return this.response.status;
  }

  /** In bytes; not a number where the server doesn't tell, as with streams that have no end. */
  get length(): number {
    return Number(this.response.headers.get('content-length') ?? NaN);
  }

  /** Null at the end. Rejects when the connection breaks. */
  async read(): Promise<Bytes | null> {
    const { start } = this;
    this.start = null;
    return start ?? (await this.reader?.read())?.value ?? null;
  }

  /** What comes next, and still does. Shorter only at the end. */
  async lookAhead(length: number): Promise<Bytes> {
    const pieces: Bytes[] = [];
    for (let left = length; left > 0;) {
      const piece = await this.read();
      if (!piece) break;
      pieces.push(piece);
      left -= piece.length;
    }
    return (this.start = new Uint8Array(await new Blob(pieces).arrayBuffer()));
  }

  async skip(length: number): Promise<void> {
    for (let left = length; left > 0;) {
      const piece = await this.read();
      if (!piece) return;
      if (piece.length > left) this.start = piece.slice(left);
      left -= piece.length;
    }
  }

  /** Else the provider counts one viewer more than there are. */
  cancel(): void {
    this.request.abort();
  }
}
