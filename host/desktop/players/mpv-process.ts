import type { Socket } from 'node:net';
import { createInterface } from 'node:readline';
import { setTimeout as pause } from 'node:timers/promises';
import { NOT_PLAYED } from '../../../common/players/not-played.ts';
import { parseEmbeddedMpvExtraOptions } from '../../../common/settings/player-options.ts';
import { CLOSED, PlayerProcess, REPLACED } from './player-process.ts';
import type { ExternalPlayer, OnPosition, PlayedStream } from './player-process.ts';
import { connectTo, socketIn } from './player-socket.ts';

interface MpvEvent {
  event?: string;
  name?: string;
  data?: unknown;
  reason?: string;
}

/** What mpv does with one stream. */
interface Watch {
  onPosition: OnPosition;
  opened: PromiseWithResolvers<void>;
  ended: PromiseWithResolvers<string | undefined>;
  isOpen: boolean;
  duration?: number;
}

const LONGEST_END_MS = 500;
/** By exit code. The second stands for a list of which something was played. */
const FAILURES: Record<number, string> = { 2: NOT_PLAYED, 3: NOT_PLAYED };

/** Runs mpv, and talks with it over its socket. */
export class MpvProcess implements ExternalPlayer {
  readonly #path: string;
  readonly #userArguments: string[];
  #process: PlayerProcess | undefined;
  #socket: Promise<Socket> | undefined;
  #watch: Watch | undefined;

  constructor(path: string, userArguments: string[]) {
    this.#path = path;
    this.#userArguments = userArguments;
  }

  get isRunning(): boolean {
    return this.#process?.isRunning === true;
  }

  async play(stream: PlayedStream, onPosition: OnPosition): Promise<{ ended: Promise<string | undefined> }> {
    this.#watch?.opened.reject(new Error(REPLACED));
    this.#watch?.ended.resolve(undefined);
    const watch: Watch = {
      onPosition,
      opened: Promise.withResolvers(),
      ended: Promise.withResolvers(),
      isOpen: false,
    };
    // It may be replaced before mpv has started.
    watch.opened.promise.catch(() => {});
    this.#watch = watch;
    const socket = await (this.#socket ??= this.#start());
    if (watch === this.#watch) {
      const options = Object.fromEntries(streamOptions(stream));
      send(socket, { name: 'loadfile', url: addressFor(stream), flags: 'replace', options });
    }
    await watch.opened.promise;
    return { ended: watch.ended.promise };
  }

  async close(): Promise<void> {
    await this.#process?.end(() => void this.#socket?.then((socket) => send(socket, ['quit'])));
  }

  /** Without a stream: other accounts of the machine can read arguments, and addresses hold logins. */
  async #start(): Promise<Socket> {
    const started = await PlayerProcess.start('mpv', this.#path, (folder) => [
      // The user may want it to stay.
      '--idle=once',
      // Else a film on a machine without sound ends as a failure.
      '--audio-fallback-to-null=yes',
      ...this.#userArguments.filter((argument) => !hasLogin(argument)),
      `--input-ipc-server=${socketIn(folder)}`,
    ]);
    this.#process = started;
    void started.exited.then((code) => {
      this.#socket = undefined;
      this.#end(code ? (FAILURES[code] ?? `mpv ended with the code ${code}`) : undefined);
    });
    const socket = await started.firstAnswer((folder) => connectTo(socketIn(folder)));
    createInterface(socket)
      .on('line', (line) => this.#receive(JSON.parse(line) as MpvEvent))
      // The end of the player is noticed by its process.
      .on('error', () => {});
    for (const { key, value } of parseEmbeddedMpvExtraOptions(this.#userArguments.filter(hasLogin)))
      send(socket, ['set_property', key, value]);
    for (const [id, name] of ['duration', 'time-pos'].entries())
      send(socket, ['observe_property', id + 1, name]);
    return socket;
  }

  #receive({ event, name, data, reason }: MpvEvent): void {
    const watch = this.#watch;
    if (!watch) return;
    if (event === 'file-loaded') {
      watch.isOpen = true;
      watch.opened.resolve();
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
    watch?.opened.reject(new Error(error ?? CLOSED));
    watch?.ended.resolve(error);
  }
}

/** Such as a proxy's. */
const hasLogin = (argument: string): boolean => /:\/\/[^/]*@/.test(argument);

function send(socket: Socket, command: unknown): void {
  socket.write(`${JSON.stringify({ command })}\n`);
}

/** mpv asks for a list of segments twice, unless it is told that it is one. */
export const addressFor = ({ url, isGoodOnce }: Pick<PlayedStream, 'url' | 'isGoodOnce'>): string =>
  isGoodOnce && /\bm3u8\b/i.test(url) ? `av://hls:${url}` : url;

/** As mpv names them. */
export function streamOptions(stream: PlayedStream): [string, string][] {
  const { title, userAgent, referer, headers, startTime } = stream;
  const fields = Object.entries(headers).map(([name, value]) => `${name}: ${value}`.replaceAll(',', '\\,'));
  const options = {
    'force-media-title': title,
    'user-agent': userAgent,
    referrer: referer,
    'http-header-fields': fields.join(),
    start: startTime ? String(startTime) : undefined,
    // Else it only reads ahead where it knows that the stream comes from the network.
    cache: addressFor(stream) === stream.url ? undefined : 'yes',
  };
  return Object.entries(options).filter((option): option is [string, string] => Boolean(option[1]));
}
