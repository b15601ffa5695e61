/*
 * Plays one stream after another in a single VLC process and learns by polling what becomes of
 * each. The first play starts the process, and later ones wait for the same control. Each call
 * takes a number, and a watch goes on only while its number is the newest. The play resolves when
 * the watch first sees pictures or sound, and the watch then runs on until the stream stops, is
 * replaced or the process exits.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { NOT_PLAYED } from '../../../common/players/not-played.ts';
import { CLOSED, PlayerProcess, REPLACED } from './player-process.ts';
import type { ExternalPlayer, OnPosition, PlayedStream } from './player-process.ts';
import { createVlcControl, type VlcControl } from './vlc-control.ts';

/**
 * Three stopped polls have two pauses between them, so a stream is given up after about a second.
 */
const POLL_MS = 500;
/** Between two streams it stands still for a moment. */
const STOPPED_POLLS = 3;

/** Runs VLC, and asks for its state. */
export class VlcProcess implements ExternalPlayer {
  readonly #path: string;
  readonly #userArguments: string[];
  #process: PlayerProcess | undefined;
  /**
   * The promise is kept, not its result, so that two calls at the same time share one start.
   */
  #control: Promise<VlcControl> | undefined;
  /** Counts the streams: a newer one ends the watch over the one before. */
  #streams = 0;

  constructor(path: string, userArguments: string[]) {
    this.#path = path;
    this.#userArguments = userArguments;
  }

  get isRunning(): boolean {
    return this.#process?.isRunning === true;
  }

  async play(stream: PlayedStream, onPosition: OnPosition): Promise<{ ended: Promise<undefined> }> {
    const number = ++this.#streams;
    const control = await (this.#control ??= this.#start());
    // While the start was awaited, a newer call may have raised the count. Then this stream is not
    // opened at all, and its watch rejects at once with REPLACED.
    if (number === this.#streams) await control.open(stream.url, streamOptions(stream));
    const opened = Promise.withResolvers<void>();
    const ended = this.#watch(control, () => number === this.#streams, opened, onPosition);
    await opened.promise;
    return { ended };
  }

  async close(): Promise<void> {
    await this.#process?.end();
  }

  /** Without a stream: other accounts of the machine can read arguments, and addresses hold logins. */
  async #start(): Promise<VlcControl> {
    let control: VlcControl | undefined;
    this.#process = await PlayerProcess.start('vlc', this.#path, async (folder) => {
      control = await createVlcControl(folder);
      // VLC for macOS does not know it, and ends.
      const ownWindow = process.platform === 'darwin' ? [] : ['--no-one-instance'];
      return [...this.#userArguments, ...ownWindow, ...control.args];
    });
    return this.#process.firstAnswer(async () => ((await control?.status()) ? control : undefined));
  }

  /** Follows one stream to its end. */
  async #watch(
    control: VlcControl,
    isCurrent: () => boolean,
    opened: PromiseWithResolvers<void>,
    onPosition: OnPosition,
  ): Promise<undefined> {
    let isOpen = false;
    // Goes back to 0 only when the stream plays. A poll without an answer, or before anything is
    // decoded, leaves it as it is: stopped, no answer, stopped, stopped ends the watch.
    let stopped = 0;
    while (this.isRunning && isCurrent()) {
      const status = await control.status();
      if (status?.isStopped) {
        if (++stopped === STOPPED_POLLS) break;
      } else if (status?.isNewest && status.isHeardOrSeen) {
        stopped = 0;
        isOpen = true;
        opened.resolve();
        // VLC gives 0 or less for an unknown length, as with live streams; that is passed on as
        // undefined.
        onPosition(status.time, status.length > 0 ? status.length : undefined);
      }
      // The exit also ends the pause, so a closed window is noticed without waiting for the next
      // poll.
      await Promise.race([this.#process?.exited, pause(POLL_MS)]);
    }
    // Once open, a stream that stops is no error: `ended` just resolves, and PlayerSessions
    // reports it as closed.
    if (!isOpen) opened.reject(new Error(isCurrent() ? await this.#whyNotPlayed() : REPLACED));
    return undefined;
  }

  async #whyNotPlayed(): Promise<string> {
    if (this.isRunning) return NOT_PLAYED;
    // Code 0 counts as closed by the user, which PlayerSessions doesn't treat as a failure; code 1
    // gives "VLC ended with the code 1".
    const code = await this.#process?.exited;
    return code ? `VLC ended with the code ${code}` : CLOSED;
  }
}

/** VLC sends no other headers. */
function streamOptions({ title, userAgent, referer, startTime }: PlayedStream): string[] {
  const options = {
    'meta-title': title,
    'http-user-agent': userAgent,
    'http-referrer': referer,
    'start-time': startTime,
  };
  // Empty values drop out, also a start time of 0. The title News with a start at 90 gives
  // `:meta-title=News` and `:start-time=90`.
  return Object.entries(options)
    .filter(([, value]) => Boolean(value))
    .map(([name, value]) => `:${name}=${value}`);
}
