import { withTimeLimit } from '~/core/async/time-limit';
import { nextEvent } from './next-event';
import { StreamAnswer, type StreamContent } from './stream-answer';

const MIME_TYPES: Partial<Record<StreamContent, string>> = { mp3: 'audio/mpeg', aac: 'audio/aac' };

const SECONDS_KEPT = 30;
/** What may wait to be heard while the user pauses. After a longer pause the station goes on live. */
const MOST_SECONDS_AHEAD = 60;
const LONGEST_SILENCE_MS = 10_000;
/** Before each try to connect again. The station is lost once all that came has been heard. */
const WAITS_MS = [0, 1000, 3000, 6000, 10_000];

export interface EndlessAudio {
  media: HTMLMediaElement;
  url: string;
  signal: AbortSignal;
}

/** Whether this is a sound without end that can be fed to the browser. */
export function isEndlessAudio({ content, length }: StreamAnswer): boolean {
  const type = MIME_TYPES[content];
  return (
    type !== undefined &&
    Number.isNaN(length) &&
    typeof MediaSource !== 'undefined' &&
    MediaSource.isTypeSupported(type)
  );
}

/**
 * Plays a radio station until it is lost. From its plain address browsers begin only after some 500 kB, half a minute of
 * a usual station; fed piece by piece they begin with the first one.
 */
export async function playEndlessAudio(station: EndlessAudio, first: StreamAnswer): Promise<void> {
  const { media, signal } = station;
  const source = new MediaSource();
  const address = URL.createObjectURL(source);
  media.src = address;
  await nextEvent(source, 'sourceopen', signal);
  URL.revokeObjectURL(address);
  const buffer = source.addSourceBuffer(MIME_TYPES[first.content] ?? '');
  // The pieces have no times of their own.
  buffer.mode = 'sequence';
  for (let answer: StreamAnswer | null = first; answer;) {
    // What a broken connection left unfinished does not go on.
    buffer.abort();
    try {
      // Stations are joined anywhere. Browsers give up when the first bytes only look like a frame; behind a zero they
      // search for the next one.
      buffer.appendBuffer(Uint8Array.of(0));
      await nextEvent(buffer, 'updateend', signal);
      await feed(buffer, answer, station);
    } finally {
      answer.cancel();
    }
    answer = await reconnect(buffer, station, first.content);
  }
}

/** Until the connection ends, or the user has paused for long. */
async function feed(
  buffer: SourceBuffer,
  answer: StreamAnswer,
  { media, signal }: EndlessAudio,
): Promise<void> {
  for (;;) {
    const piece = await withTimeLimit(answer.read(), LONGEST_SILENCE_MS, 'Silence').catch(() => null);
    signal.throwIfAborted();
    if (!piece) return;
    buffer.appendBuffer(piece);
    await nextEvent(buffer, 'updateend', signal);
    const old = media.currentTime - SECONDS_KEPT;
    if (buffer.buffered.length > 0 && buffer.buffered.start(0) < old - SECONDS_KEPT) {
      buffer.remove(0, old);
      await nextEvent(buffer, 'updateend', signal);
    }
    while (secondsAhead(buffer, media) > MOST_SECONDS_AHEAD) {
      if (media.paused) {
        answer.cancel();
        await nextEvent(media, 'play', signal);
        media.currentTime += secondsAhead(buffer, media);
        return;
      }
      await nextEvent(media, 'timeupdate', signal);
    }
  }
}

function secondsAhead({ buffered }: SourceBuffer, { currentTime }: HTMLMediaElement): number {
  return buffered.length > 0 ? buffered.end(buffered.length - 1) - currentTime : 0;
}

async function reconnect(
  buffer: SourceBuffer,
  { media, url, signal }: EndlessAudio,
  content: StreamContent,
): Promise<StreamAnswer | null> {
  for (let tries = 0; tries === 0 || secondsAhead(buffer, media) > 1; tries++) {
    if (media.paused) await nextEvent(media, 'play', signal);
    const wait = WAITS_MS.at(tries) ?? WAITS_MS.at(-1);
    await new Promise((resolve) => setTimeout(resolve, wait));
    signal.throwIfAborted();
    const opening = StreamAnswer.open(url, signal, undefined, LONGEST_SILENCE_MS);
    const answer = await opening.catch(() => null);
    if (answer?.content === content) return answer;
    answer?.cancel();
  }
  return null;
}
