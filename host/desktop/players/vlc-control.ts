import { randomBytes } from 'node:crypto';
import { createServer } from 'node:net';
import type { AddressInfo, Socket } from 'node:net';
import { once } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';
import { connectTo, socketIn } from './player-socket.ts';

export interface VlcStatus {
  isStopped: boolean;
  /** Whether it is about the stream that was opened last. */
  isNewest: boolean;
  /** Whether pictures or sound have come. */
  isHeardOrSeen: boolean;
  time: number;
  /** 0 or less where it is not known. */
  length: number;
}

/** How a running VLC is told what to do. */
export interface VlcControl {
  /** Lets VLC listen; other accounts of the machine can read them. */
  readonly args: string[];
  /** Undefined while VLC doesn't answer. */
  status(): Promise<VlcStatus | undefined>;
  open(url: string, options: string[]): Promise<void>;
}

/** Only Windows hides arguments, and with them a password, from other accounts; only the others have such a socket. */
export const createVlcControl = async (folder: string): Promise<VlcControl> =>
  process.platform === 'win32' ? HttpControl.create() : new SocketControl(socketIn(folder));

const LONGEST_ANSWER_MS = 2000;
const LONGEST_STOP_MS = 2000;

class SocketControl implements VlcControl {
  readonly #path: string;
  readonly args: string[];
  #socket: Socket | undefined;
  #asking: Promise<unknown> = Promise.resolve();

  constructor(path: string) {
    this.#path = path;
    this.args = ['--extraintf=oldrc', '--rc-fake-tty', `--rc-unix=${path}`];
  }

  async status(): Promise<VlcStatus | undefined> {
    const state = await this.#ask('status');
    if (state === undefined) return undefined;
    const statistics = (await this.#ask('stats')) ?? '';
    const number = async (command: string) => Number(NUMBER.exec((await this.#ask(command)) ?? '')?.[0] ?? 0);
    return {
      isStopped: !/\( (?:play|pause) state: /.test(state),
      isNewest: true,
      isHeardOrSeen: isHeardOrSeen(statistics),
      time: await number('get_time'),
      length: await number('get_length'),
    };
  }

  async open(url: string, options: string[]): Promise<void> {
    // Else what it says next could still be about the stream before.
    const start = performance.now();
    while ((await this.status())?.isStopped === false && performance.now() - start < LONGEST_STOP_MS) {
      await this.#ask('stop');
      await pause(50);
    }
    await this.#ask('clear');
    // What stands behind a blank and a colon is an option, also in a title.
    const words = [url, ...options].map((word) => word.replace(/\s+:/g, ':'));
    await this.#ask(['add', ...words].join(' '));
  }

  /** One question at a time: the answers don't say what they belong to. */
  #ask(command: string): Promise<string | undefined> {
    const answer = this.#asking.then(async () => {
      const socket = (this.#socket ??= await connectTo(this.#path));
      return socket && answerOf(socket, command);
    });
    this.#asking = answer;
    return answer;
  }
}

/**
 * Whether pictures or sound have come. VLC says that in the user's language, but always in the same order: input, video
 * and sound, with an empty line after each.
 */
function isHeardOrSeen(statistics: string): boolean {
  const [, ...decoded] = statistics.split(/^\|\s*$/m);
  return decoded.slice(0, 2).some((part) => /\s[1-9]\d*\s*$/m.test(part));
}

const NUMBER = /^\d+\r?$/m;

/** Numbers stand alone in a line, all else ends with one that names the command. News may come between. */
async function answerOf(socket: Socket, command: string): Promise<string | undefined> {
  const name = command.split(' ', 1)[0];
  const end = name.startsWith('get_') ? NUMBER : new RegExp(`^${name}: returned `, 'm');
  const signal = AbortSignal.timeout(LONGEST_ANSWER_MS);
  let text = '';
  socket.write(`${command}\n`);
  try {
    while (!end.test(text)) text += String((await once(socket, 'data', { signal }))[0]);
    return text;
  } catch {
    return undefined;
  }
}

/** As VLC reports it over HTTP; -1 where nothing is known. */
interface HttpStatus {
  state: 'playing' | 'paused' | 'stopped';
  currentplid: number;
  time: number;
  length: number;
  stats?: { decodedvideo: number; decodedaudio: number };
}

class HttpControl implements VlcControl {
  readonly #password = randomBytes(16).toString('hex');
  readonly #address: string;
  readonly args: string[];
  #previous: number | undefined;

  static async create(): Promise<VlcControl> {
    const server = createServer().listen(0, '127.0.0.1');
    await once(server, 'listening');
    const { port } = server.address() as AddressInfo;
    await new Promise((resolve) => server.close(resolve));
    return new HttpControl(port);
  }

  private constructor(port: number) {
    this.#address = `http://127.0.0.1:${port}/requests/status.json`;
    const options = { host: '127.0.0.1', port, password: this.#password };
    this.args = [
      '--extraintf=http',
      ...Object.entries(options).map(([name, value]) => `--http-${name}=${value}`),
    ];
  }

  async status(): Promise<VlcStatus | undefined> {
    const status = await this.#ask();
    const { decodedvideo = 0, decodedaudio = 0 } = status?.stats ?? {};
    return (
      status && {
        isStopped: status.state === 'stopped',
        isNewest: status.currentplid !== this.#previous,
        isHeardOrSeen: decodedvideo + decodedaudio > 0,
        time: status.time,
        length: status.length,
      }
    );
  }

  async open(url: string, options: string[]): Promise<void> {
    this.#previous = (await this.#ask())?.currentplid;
    await this.#ask([
      ['command', 'in_play'],
      ['input', url],
      ...options.map((option): [string, string] => ['option', option]),
    ]);
  }

  async #ask(command: [string, string][] = []): Promise<HttpStatus | undefined> {
    const Authorization = `Basic ${Buffer.from(`:${this.#password}`).toString('base64')}`;
    const signal = AbortSignal.timeout(LONGEST_ANSWER_MS);
    try {
      const address = `${this.#address}?${new URLSearchParams(command)}`;
      return (await (await fetch(address, { headers: { Authorization }, signal })).json()) as HttpStatus;
    } catch {
      return undefined;
    }
  }
}
