import { writeFile } from 'node:fs/promises';
import { connect } from 'node:net';
import type { Socket } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as pause } from 'node:timers/promises';
import { NOT_PLAYED } from '../../../common/players/not-played.ts';
import { hostText } from '../../../common/text/host-texts.ts';
import { createPlayerFolder, removePlayerFolder, socketOf } from './player-folder.ts';
import { PlayerProcess, REPLACED } from './player-process.ts';
import type { ExternalPlayer, OnPosition, PlayedStream, Playback } from './player-process.ts';

interface MpvEvent {
  event?: string;
  name?: string;
  data?: unknown;
  reason?: string;
}

/** What mpv does with one stream. */
interface Watch {
  onPosition: OnPosition;
  opened: PromiseWithResolvers<Playback['status']>;
  ended: PromiseWithResolvers<string | undefined>;
  isOpen: boolean;
  duration?: number;
}

const LONGEST_CONNECT_MS = 5000;
const LONGEST_END_MS = 500;
/** By exit code. */
const FAILURES: Record<number, string> = {
  1: hostText('{{program}} does not take its arguments', { program: 'mpv' }),
  2: NOT_PLAYED,
  // The one before did.
  3: NOT_PLAYED,
};

/** Runs mpv, and talks with it over its socket. */
export class MpvProcess implements ExternalPlayer {
  readonly #path: string;
  readonly #userArguments: string[];
  #process: PlayerProcess | undefined;
  #socket: Socket | undefined;
  #connecting: Promise<void> | undefined;
  #watch: Watch | undefined;

  constructor(path: string, userArguments: string[]) {
    this.#path = path;
    this.#userArguments = userArguments;
  }

  get isRunning(): boolean {
    return this.#process?.isRunning === true;
  }

  async play(stream: PlayedStream, onPosition: OnPosition): Promise<Playback> {
    if (this.isRunning) await this.#connecting;
    this.#watch?.opened.reject(new Error(REPLACED));
    this.#watch?.ended.resolve(undefined);
    const watch: Watch = {
      onPosition,
      opened: Promise.withResolvers(),
      ended: Promise.withResolvers(),
      isOpen: false,
    };
    this.#watch = watch;
    if (this.#socket) {
      const options = Object.fromEntries(streamOptions(stream));
      this.#command({ name: 'loadfile', url: stream.url, flags: 'replace', options });
    } else {
      await this.#start(stream);
    }
    return { status: await watch.opened.promise, ended: watch.ended.promise };
  }

  async close(): Promise<void> {
    await this.#process?.end(() => this.#command(['quit']));
  }

  async #start(stream: PlayedStream): Promise<void> {
    const folder = await createPlayerFolder('mpv');
    const path = socketOf(folder);
    // Other accounts of the machine can read arguments, and these hold logins.
    const [options, list] = ['options.conf', 'stream.m3u'].map((name) => join(folder, name));
    await writeFile(options, configOf(streamOptions(stream)));
    await writeFile(list, `#EXTM3U\n${stream.url.replace(/\s/g, '')}\n`);
    const args = [
      ...this.#userArguments,
      `--input-ipc-server=${path}`,
      // Between the braces they hold for this stream alone.
      ...['--{', `--include=${options}`, `--playlist=${list}`, '--}'],
    ];
    this.#process = await PlayerProcess.start('mpv', this.#path, args, () => removePlayerFolder(folder));
    void this.#process.exited.then((code) => {
      // Some programs only pass the stream on to the player.
      if (code === 0 && !this.#socket) this.#watch?.opened.resolve('opened');
      this.#end(code ? (FAILURES[code] ?? `mpv ended with the code ${code}`) : undefined);
    });
    this.#connecting = this.#connect(path, this.#process);
  }

  async #connect(path: string, { exited }: PlayerProcess): Promise<void> {
    const start = performance.now();
    while (this.#process?.isRunning && performance.now() - start < LONGEST_CONNECT_MS) {
      const socket = await new Promise<Socket | undefined>((resolve) => {
        const attempt = connect(path, () => resolve(attempt)).on('error', () => resolve(undefined));
      });
      if (socket) return this.#listen(socket);
      await Promise.race([exited, pause(50)]);
    }
    // Players that take the arguments of mpv need not have its socket.
    if (this.#process?.isRunning) this.#watch?.opened.resolve('opened');
  }

  #listen(socket: Socket): void {
    this.#socket = socket;
    socket.unref();
    createInterface(socket)
      .on('line', (line) => this.#receive(JSON.parse(line) as MpvEvent))
      // The end of the player is noticed by its process.
      .on('error', () => {});
    // Also tells when the first stream has been opened already.
    for (const [id, name] of ['file-format', 'duration', 'time-pos'].entries()) {
      this.#command(['observe_property', id + 1, name]);
    }
  }

  #command(command: unknown): void {
    this.#socket?.write(`${JSON.stringify({ command })}\n`);
  }

  #receive({ event, name, data, reason }: MpvEvent): void {
    const watch = this.#watch;
    if (!watch) return;
    if (event === 'file-loaded' || (name === 'file-format' && data)) {
      watch.isOpen = true;
      watch.opened.resolve('playing');
    }
    if (event === 'end-file' && (reason === 'error' || reason === 'eof')) {
      // Then mpv ends too, unless it is set to stay.
      const isOver = Promise.race([this.#process?.exited, pause(LONGEST_END_MS)]);
      void isOver.then(() => this.#end(reason === 'error' ? NOT_PLAYED : undefined, watch));
    }
    if (name === 'duration') watch.duration = typeof data === 'number' ? data : undefined;
    if (name === 'time-pos' && typeof data === 'number' && watch.isOpen)
      watch.onPosition(data, watch.duration);
  }

  #end(error: string | undefined, watch = this.#watch): void {
    watch?.opened.reject(new Error(error ?? 'mpv was closed'));
    watch?.ended.resolve(error);
  }
}

/** Each value with its length, so that mpv takes it as it is. */
function configOf(options: [string, string][]): string {
  return options.map(([name, value]) => `${name}=%${Buffer.byteLength(value)}%${value}\n`).join('');
}

/** As mpv names them. */
export function streamOptions({
  title,
  userAgent,
  referer,
  headers,
  startTime,
}: PlayedStream): [string, string][] {
  const fields = Object.entries(headers).map(([name, value]) => `${name}: ${value}`.replaceAll(',', '\\,'));
  const options = {
    'force-media-title': title,
    'user-agent': userAgent,
    referrer: referer,
    'http-header-fields': fields.join(),
    start: startTime ? String(startTime) : undefined,
  };
  return Object.entries(options).filter((option): option is [string, string] => Boolean(option[1]));
}
