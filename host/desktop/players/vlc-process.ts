import { randomBytes } from 'node:crypto';
import { createServer } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import { NOT_PLAYED } from '../../../common/players/not-played.ts';
import { listen } from '../../pages/listen.ts';
import { PlayerProcess, REPLACED } from './player-process.ts';
import type { ExternalPlayer, OnPosition, PlayedStream, Playback } from './player-process.ts';

/** As VLC reports it; -1 where nothing is known. */
interface VlcStatus {
  state: 'playing' | 'paused' | 'stopped';
  currentplid: number;
  time: number;
  length: number;
  stats?: { decodedvideo: number; decodedaudio: number };
}

const POLL_MS = 500;
const LONGEST_CONNECT_MS = 5000;
/** Between two streams it stands still for a moment. */
const STOPPED_POLLS = 3;

/** Runs VLC, and asks for its state over HTTP. */
export class VlcProcess implements ExternalPlayer {
  readonly #path: string;
  readonly #userArguments: string[];
  readonly #password = randomBytes(16).toString('hex');
  #address = '';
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
    const options = streamOptions(stream);
    let previous: number | undefined;
    if (this.#process) {
      previous = (await this.#firstAnswer())?.currentplid;
      await this.#ask([
        ['command', 'in_play'],
        ['input', stream.url],
        ...options.map((option): [string, string] => ['option', option]),
      ]);
    } else {
      await this.#start(stream.url, options);
    }
    const opened = Promise.withResolvers<Playback['status']>();
    const ended = this.#watch(() => number === this.#streams, previous, opened, onPosition);
    return { status: await opened.promise, ended };
  }

  async close(): Promise<void> {
    await this.#process?.end();
  }

  async #start(url: string, options: string[]): Promise<void> {
    this.#address = await freeAddress();
    this.#process = await PlayerProcess.start('vlc', this.#path, [
      ...this.#userArguments,
      '--no-one-instance',
      '--extraintf=http',
      '--http-host=127.0.0.1',
      `--http-port=${new URL(this.#address).port}`,
      `--http-password=${this.#password}`,
      url,
      ...options,
    ]);
  }

  /** Follows one stream to its end. Without an answer of VLC nothing more is known than that it runs. */
  async #watch(
    isCurrent: () => boolean,
    previous: number | undefined,
    opened: PromiseWithResolvers<Playback['status']>,
    onPosition: OnPosition,
  ): Promise<undefined> {
    const isSilentAfter = performance.now() + LONGEST_CONNECT_MS;
    let isOpen = false;
    let stopped = 0;
    while (this.isRunning && isCurrent()) {
      const status = await this.#ask();
      const { decodedvideo = 0, decodedaudio = 0 } = status?.stats ?? {};
      if (!status) {
        if (performance.now() > isSilentAfter) opened.resolve('opened');
      } else if (status.state === 'stopped') {
        if (++stopped === STOPPED_POLLS) break;
      } else if (status.currentplid !== previous && decodedvideo + decodedaudio > 0) {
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
  async #firstAnswer(): Promise<VlcStatus | undefined> {
    const isSilentAfter = performance.now() + LONGEST_CONNECT_MS;
    for (;;) {
      const status = await this.#ask();
      if (status || !this.isRunning || performance.now() > isSilentAfter) return status;
      await pause(50);
    }
  }

  async #whyNotPlayed(): Promise<string> {
    if (this.isRunning) return NOT_PLAYED;
    const code = await this.#process?.exited;
    return code ? `VLC ended with the code ${code}` : 'VLC was closed';
  }

  async #ask(command: [string, string][] = []): Promise<VlcStatus | undefined> {
    const url = new URL('requests/status.json', this.#address);
    url.search = new URLSearchParams(command).toString();
    const Authorization = `Basic ${Buffer.from(`:${this.#password}`).toString('base64')}`;
    try {
      const response = await fetch(url, { headers: { Authorization }, signal: AbortSignal.timeout(2000) });
      return (await response.json()) as VlcStatus;
    } catch {
      return undefined;
    }
  }
}

async function freeAddress(): Promise<string> {
  const server = createServer();
  const address = await listen(server, { host: '127.0.0.1', port: 0 });
  await new Promise((resolve) => server.close(resolve));
  return address;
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
