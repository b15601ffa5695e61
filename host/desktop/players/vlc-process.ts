import { setTimeout as pause } from 'node:timers/promises';
import { NOT_PLAYED } from '../../../common/players/not-played.ts';
import { PlayerProcess, REPLACED } from './player-process.ts';
import type { ExternalPlayer, OnPosition, PlayedStream, Playback } from './player-process.ts';
import { createVlcControl, type VlcControl } from './vlc-control.ts';

const POLL_MS = 500;
const LONGEST_CONNECT_MS = 5000;
/** Between two streams it stands still for a moment. */
const STOPPED_POLLS = 3;

/** Runs VLC, and asks for its state. */
export class VlcProcess implements ExternalPlayer {
  readonly #path: string;
  readonly #userArguments: string[];
  #control: VlcControl | undefined;
  #process: PlayerProcess | undefined;
  /** Counts the streams: a newer one ends the watch over the one before. */
  #streams = 0;

  constructor(path: string, userArguments: string[]) {
    this.#path = path;
    this.#userArguments = userArguments;
  }

  get isRunning(): boolean {
    return this.#process?.isRunning === true;
  }

  async play(stream: PlayedStream, onPosition: OnPosition): Promise<Playback> {
    const number = ++this.#streams;
    if (!this.#process) await this.#start();
    if (!(await this.#hasAnswered())) {
      const reason = await this.#whyNotPlayed();
      void this.close();
      throw new Error(reason);
    }
    if (number === this.#streams) await this.#control?.open(stream.url, streamOptions(stream));
    const opened = Promise.withResolvers<Playback['status']>();
    const ended = this.#watch(() => number === this.#streams, opened, onPosition);
    return { status: await opened.promise, ended };
  }

  async close(): Promise<void> {
    await this.#process?.end();
  }

  /** Without a stream: other accounts of the machine can read arguments, and addresses hold logins. */
  async #start(): Promise<void> {
    const control = await createVlcControl();
    this.#control = control;
    const args = [...this.#userArguments, '--no-one-instance', ...control.args];
    this.#process = await PlayerProcess.start('vlc', this.#path, args, () => control.end());
  }

  /** Follows one stream to its end. */
  async #watch(
    isCurrent: () => boolean,
    opened: PromiseWithResolvers<Playback['status']>,
    onPosition: OnPosition,
  ): Promise<undefined> {
    let isOpen = false;
    let stopped = 0;
    while (this.isRunning && isCurrent()) {
      const status = await this.#control?.status();
      if (status?.isStopped) {
        if (++stopped === STOPPED_POLLS) break;
      } else if (status?.isNewest && status.isHeardOrSeen) {
        stopped = 0;
        isOpen = true;
        opened.resolve('playing');
        onPosition(status.time, status.length > 0 ? status.length : undefined);
      }
      await Promise.race([this.#process?.exited, pause(POLL_MS)]);
    }
    if (!isOpen) opened.reject(new Error(isCurrent() ? await this.#whyNotPlayed() : REPLACED));
    return undefined;
  }

  /** One that has just been started needs a moment. */
  async #hasAnswered(): Promise<boolean> {
    const isSilentAfter = performance.now() + LONGEST_CONNECT_MS;
    while (this.isRunning && performance.now() < isSilentAfter) {
      if (await this.#control?.status()) return true;
      await pause(50);
    }
    return false;
  }

  async #whyNotPlayed(): Promise<string> {
    if (this.isRunning) return NOT_PLAYED;
    const code = await this.#process?.exited;
    return code ? `VLC ended with the code ${code}` : 'VLC was closed';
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
  return Object.entries(options)
    .filter(([, value]) => Boolean(value))
    .map(([name, value]) => `:${name}=${value}`);
}
