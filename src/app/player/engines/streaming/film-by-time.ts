import type { StreamCodecs } from '../../diagnostics/stream-facts';
import { type Bytes, PACKET, type Slice, sliceAtKeyFrames } from './key-frames';
import { StreamAnswer } from './stream-answer';
import type { StreamRequest } from './stream-request';

/** Then what has begun to come is as good. */
const NEAR_THE_BEGINNING = 30;
/** Many films have a key frame only every ten seconds, and each part needs one. */
const PART_SECONDS = 12;
/** So that the picture comes soon. */
const FIRST_PART_SECONDS = 2;
/** A guess aims so far before a time, and may be off by as much. */
const MARGIN = 10;
const MOST_GUESSES = 12;
const BYTES_TO_FIRST_PICTURE = 100_000;
const BYTES_OF_LAST_PICTURES = 500_000;
/** Where the browser can't play one of these, the library that plays parts fails. The other one plays the rest. */
const DELICATE_CODECS = [
  ['hevc', 'video/mp4; codecs="hvc1.1.6.L93.B0"'],
  ['ec-3', 'audio/mp4; codecs="ec-3"'],
];
type MediaSources = Partial<Record<'MediaSource' | 'ManagedMediaSource', typeof MediaSource>>;
/** Then times begin anew. */
const ALL_TIMES = 2 ** 33 / 90_000;

/** A server gives no bytes from there. */
export class RangeRefusal extends Error {
  constructor(readonly status: number) {
    super(`Status ${status} in place of a range`);
  }
}

/**
 * A film in MPEG-TS that is read from any time on, in parts from key frame to key frame. No file tells where a time is:
 * that is guessed by the bytes, and corrected by the times found there. Parts in a row come over one connection.
 */
export class FilmByTime {
  /** In seconds: when the parts begin, and the end of the film. */
  readonly times: number[] = [];
  private readonly places = [{ time: 0, byte: 0 }];
  private connection = new AbortController();
  private reading: FilmReading | null = null;
  /** To which `reading` has come. */
  private nextPart = -1;

  private constructor(
    private readonly request: StreamRequest,
    /** As the file counts. */
    private readonly firstTime: number,
  ) {}

  /** Null where the server only sends all of it, or does not say how much that is. */
  static async open(request: StreamRequest, begun: StreamAnswer): Promise<FilmByTime | null> {
    const { startTime, carried } = request;
    if (!(begun.length > 0)) return null;
    const start = await begun.lookAhead(BYTES_TO_FIRST_PICTURE);
    const firstTime = sliceAtKeyFrames(start).find(({ keyTime }) => keyTime !== undefined)?.keyTime;
    carried?.read(start.buffer);
    if (firstTime === undefined || isDelicate(carried?.codecs)) return null;
    const film = new FilmByTime(request, firstTime);
    try {
      await film.measure(begun.length);
      if (startTime >= NEAR_THE_BEGINNING) film.reading = await film.approach(startTime);
    } catch {
      film.stop();
      return null;
    }
    if (film.reading) begun.cancel();
    else film.reading = new FilmReading(begun, firstTime);
    await film.reading.skipTo(-Infinity);
    film.divide(film.reading.keyTime, startTime);
    return film;
  }

  /** Rejects with a `RangeRefusal`, or when the connection breaks. */
  async read(part: number): Promise<ArrayBuffer> {
    const isLast = part === this.times.length - 2;
    if (part !== this.nextPart || !this.reading) {
      this.stop();
      this.reading = await this.approach(this.times[part]);
      await this.reading.skipTo(this.times[part]);
    }
    this.nextPart = -1;
    const data = await this.reading.readTo(isLast ? Infinity : this.times[part + 1]);
    this.nextPart = part + 1;
    return data;
  }

  /** Ends the connection. Another part needs another one. */
  stop(): void {
    this.connection.abort();
    this.connection = new AbortController();
    this.reading?.stop();
    this.reading = null;
  }

  private async measure(length: number): Promise<void> {
    const end = await this.openFrom(Math.max(0, length - BYTES_OF_LAST_PICTURES));
    this.places.push({ time: await end.findLastTime(), byte: length });
    this.stop();
  }

  /** One part begins with the key frame that is read next: the library takes its time from there. */
  private divide(keyTime: number, startTime: number): void {
    const { times, places } = this;
    const { time: duration } = places[places.length - 1];
    for (let time = keyTime; time > 0; time -= PART_SECONDS) times.unshift(time);
    times.unshift(0);
    this.nextPart = times.length - 1;
    for (let time = startTime + FIRST_PART_SECONDS; time < duration - PART_SECONDS; time += PART_SECONDS)
      times.push(time);
    times.push(duration);
  }

  /** Begins to read at a key frame a little before the time. */
  private async approach(time: number): Promise<FilmReading> {
    let margin = MARGIN;
    for (let guess = 0; guess < MOST_GUESSES; guess++) {
      const byte = this.guessByte(Math.max(0, time - margin), guess % 3 === 2);
      const reading = await this.openFrom(byte);
      await reading.skipTo(-Infinity);
      const { keyTime } = reading;
      if (keyTime <= time && (byte === 0 || keyTime > time - margin - MARGIN)) return reading;
      if (keyTime > time) margin += MARGIN / 2;
      if (keyTime < Infinity) this.places.push({ time: keyTime, byte });
      this.places.sort((one, other) => one.time - other.time);
      this.stop();
    }
    throw new Error('The times of this film do not grow with it');
  }

  /** In the middle between known places where the film grows too unevenly for better guesses. */
  private guessByte(time: number, inTheMiddle: boolean): number {
    const next = this.places.findIndex((place) => place.time > time);
    const [from, to] = this.places.slice(next - 1);
    const share = inTheMiddle ? 0.5 : (time - from.time) / (to.time - from.time);
    return from.byte + share * (to.byte - from.byte);
  }

  private async openFrom(byte: number): Promise<FilmReading> {
    const signal = AbortSignal.any([this.request.signal, this.connection.signal]);
    const answer = await StreamAnswer.open(this.request.url, signal, `${byte - (byte % PACKET)}-`);
    signal.throwIfAborted();
    if (answer.status === 206) return new FilmReading(answer, this.firstTime);
    answer.cancel();
    throw new RangeRefusal(answer.status);
  }
}

function isDelicate(codecs: StreamCodecs | null = null): boolean {
  const carried = [...(codecs?.videoCodecs ?? []), ...(codecs?.audioCodecs ?? [])];
  // iPhones have the second one alone.
  const { MediaSource: source, ManagedMediaSource: managed } = globalThis as MediaSources;
  return DELICATE_CODECS.some(
    ([codec, type]) => carried.includes(codec) && !(source ?? managed)?.isTypeSupported(type),
  );
}

/** One connection, from a byte of the film on. */
class FilmReading {
  private readonly slices: AsyncGenerator<Slice, undefined>;
  /** The next one; without a time until a key frame has come. */
  private slice: Slice | undefined = { data: new Uint8Array() };

  constructor(
    private readonly answer: StreamAnswer,
    private readonly firstTime: number,
  ) {
    this.slices = readSlices(answer);
  }

  /** Of the key frame that comes next; infinite at the end. */
  get keyTime(): number {
    return this.slice ? this.sinceBeginning(this.slice.keyTime) : Infinity;
  }

  /** To the first key frame that is not before the time. */
  async skipTo(time: number): Promise<void> {
    while (!(this.keyTime >= time)) await this.advance();
  }

  async readTo(time: number): Promise<ArrayBuffer> {
    const pieces: Bytes[] = [];
    while (this.slice && !(pieces.length > 0 && this.keyTime >= time)) {
      pieces.push(this.slice.data);
      await this.advance();
    }
    return new Blob(pieces).arrayBuffer();
  }

  stop(): void {
    this.answer.cancel();
  }

  async findLastTime(): Promise<number> {
    let time: number | undefined;
    for await (const { lastTime } of this.slices) time = lastTime ?? time;
    return this.sinceBeginning(time);
  }

  private async advance(): Promise<void> {
    this.slice = (await this.slices.next()).value;
  }

  /** Not a number for what has no time. */
  private sinceBeginning(time = NaN): number {
    const since = time - this.firstTime;
    return since < -ALL_TIMES / 2 ? since + ALL_TIMES : since;
  }
}

async function* readSlices(answer: StreamAnswer): AsyncGenerator<Slice, undefined> {
  let rest: Bytes = new Uint8Array();
  for (let piece = await answer.read(); piece; piece = await answer.read()) {
    const data = new Uint8Array(rest.length + piece.length);
    data.set(rest);
    data.set(piece, rest.length);
    const end = data.length - (data.length % PACKET);
    yield* sliceAtKeyFrames(data.subarray(0, end));
    rest = data.subarray(end);
  }
  return undefined;
}
