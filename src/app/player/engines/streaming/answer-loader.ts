import type mpegts from 'mpegts.js';
import type { StreamAnswer } from './stream-answer';

/** Where the library gets a stream from. */
export interface AnswerSource {
  /** The answer from this byte on. */
  open(from: number): Promise<StreamAnswer>;
  /** Sees what comes, before the library has it. */
  onPiece(data: ArrayBuffer): void;
  /** Takes the end of a channel, which has none. */
  onLost?(): void;
  /** Resolves when there is room for more after these bytes; meanwhile the server waits. */
  whenWanted?(bytes: number): Promise<void>;
}

/**
 * Reads for the MPEG-TS library. Its own loader asks anew for what is known already, and breaks off when enough is
 * loaded, to go on later with a range that many servers don't give.
 */
export function answerLoader(
  { BaseLoader, LoaderStatus, LoaderErrors }: typeof mpegts,
  source: AnswerSource,
): new () => mpegts.BaseLoader {
  return class extends BaseLoader {
    private answer?: StreamAnswer;
    private isOver = false;

    constructor() {
      super('stream-answer');
      // So that the library gets more than a picture at a time.
      this._needStash = true;
    }

    override open(_: unknown, { from }: mpegts.Range): void {
      this._status = LoaderStatus.kConnecting;
      void this.load(from);
    }

    override abort(): void {
      this.isOver = true;
      this.answer?.cancel();
      this._status = LoaderStatus.kComplete;
    }

    private async load(from: number): Promise<void> {
      let at = from;
      try {
        this.answer = await source.open(from);
        if (this.isOver) return this.answer.cancel();
        this._status = LoaderStatus.kBuffering;
        if (this.answer.length > 0) this.onContentLengthKnown(this.answer.length);
        for (;;) {
          const piece = await this.answer.read();
          if (this.isOver) return;
          if (!piece) break;
          source.onPiece(piece.buffer);
          this.onDataArrival(piece.buffer, at);
          at += piece.length;
          await source.whenWanted?.(piece.length);
        }
        if (source.onLost) return source.onLost();
        this._status = LoaderStatus.kComplete;
        this.onComplete(from, at - 1);
      } catch {
        if (this.isOver) return;
        if (source.onLost) return source.onLost();
        this._status = LoaderStatus.kError;
        const type = LoaderErrors.EARLY_EOF as unknown as mpegts.LoaderErrors;
        this.onError(type, { code: -1, msg: '' });
      }
    }
  };
}
