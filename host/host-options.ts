import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import type { RequestLimits } from './net/guarded-request.ts';
import { isLoopback } from './pages/own-request.ts';

/*
 * Settings of the host, read from the environment:
 *
 *   TIVOX_PORT             8484        always the same, because browsers keep the settings per address
 *   TIVOX_HOST             127.0.0.1   where to listen; 0.0.0.0 lets other machines in
 *   TIVOX_ALLOWED_HOSTS                private hosts that may be asked although others are let in, by TIVOX_HOST
 *                                      or TIVOX_ORIGINS: names or addresses, with or without a port,
 *                                      separated by commas
 *   TIVOX_ORIGINS                      origins of other pages that may use /api, separated by commas, such as
 *                                      https://tv.example.org; behind a proxy also the own one
 *   TIVOX_DATA                         folder of the desktop version's database and settings
 *   TIVOX_CLIENT_REQUESTS  16          running requests of one client; with TIVOX_ORIGINS, a proxy names it in X-Forwarded-For
 *   TIVOX_BODY_KIB         16          size of a request
 *   TIVOX_ALL_MIB          256         size of all answers of providers that are being read or passed on; a client gets no
 *                                      more of it than is left. 1024 where only this machine's user asks
 *
 * and for requests to providers, where WHAT is PLAYLIST, XTREAM, XTREAM_LIST, XTREAM_TEST, STALKER or STALKER_LIST:
 *
 *   TIVOX_WHAT_MIB                     size of the answer                       32,  32, 400,  1, 32, 100
 *   TIVOX_WHAT_CONNECT_SECONDS         until the connection stands              10,  10,  10, 10, 10,  10
 *   TIVOX_WHAT_SILENCE_SECONDS         without anything from the provider       30,  30, 120, 10, 15,  90
 *   TIVOX_WHAT_SECONDS                 until the whole answer is there         120, 120, 900, 15, 60, 300
 */

export interface HostOptions {
  host: string;
  port: number;
  /** Only programs of this machine reach the host; one of them may be a proxy. */
  loopbackOnly: boolean;
  /** Only this machine's user asks, so the private network is open to every request. */
  privateAddresses: boolean;
  allowedHosts: string[];
  origins: string[];
  /** Folder of the built pages. */
  pages: string;
  limits: HostLimits;
  /** Absent: the web version. */
  desktop?: DesktopOptions;
}

export interface DesktopOptions {
  dataFolder: string;
  /** Without a window on the display, for tests. */
  headless: boolean;
  /** Lets tests into the window; 0 for any free port. */
  debuggingPort?: string;
}

export interface HostLimits {
  clientRequests: number;
  bodyBytes: number;
  allBytes: number;
  playlist: RequestLimits;
  xtream: RequestLimits;
  /** Whole catalogues. */
  xtreamList: RequestLimits;
  xtreamTest: RequestLimits;
  stalker: RequestLimits;
  /** Lists of all channels. */
  stalkerList: RequestLimits;
}

type Environment = Record<string, string | undefined>;

/** Throws with one line for the user when a setting makes no sense. */
export function readHostOptions(args: string[], environment: Environment): HostOptions {
  const { values } = parseArgs({
    args,
    options: {
      pages: { type: 'string' },
      desktop: { type: 'boolean' },
      headless: { type: 'boolean', default: false },
      'remote-debugging-port': { type: 'string' },
    },
  });
  const host = (!values.desktop && environment['TIVOX_HOST']?.trim()) || '127.0.0.1';
  const loopbackOnly = isLoopback(host);
  const origins = readList(environment['TIVOX_ORIGINS']).map((origin) => readOrigin(origin));
  const privateAddresses = loopbackOnly && origins.length === 0;
  const number = (name: string, usual: number) => readNumber(environment, name, usual);
  const limits = (name: string, [mib, connect, silence, whole]: number[]): RequestLimits => ({
    bytes: number(`${name}_MIB`, mib) * 2 ** 20,
    connect: number(`${name}_CONNECT_SECONDS`, connect) * 1000,
    silence: number(`${name}_SILENCE_SECONDS`, silence) * 1000,
    whole: number(`${name}_SECONDS`, whole) * 1000,
  });
  return {
    host: host === 'localhost' ? '127.0.0.1' : host,
    port: readPort(environment),
    loopbackOnly,
    privateAddresses,
    allowedHosts: readList(environment['TIVOX_ALLOWED_HOSTS']),
    origins,
    pages: values.pages ?? fileURLToPath(new URL('../dist/pages', import.meta.url)),
    desktop: values.desktop
      ? {
          dataFolder: resolve(environment['TIVOX_DATA']?.trim() || usualDataFolder(environment)),
          headless: values.headless,
          debuggingPort: values.headless ? values['remote-debugging-port'] : undefined,
        }
      : undefined,
    limits: {
      clientRequests: number('TIVOX_CLIENT_REQUESTS', 16),
      bodyBytes: number('TIVOX_BODY_KIB', 16) * 1024,
      allBytes: number('TIVOX_ALL_MIB', privateAddresses ? 1024 : 256) * 2 ** 20,
      playlist: limits('TIVOX_PLAYLIST', [32, 10, 30, 120]),
      xtream: limits('TIVOX_XTREAM', [32, 10, 30, 120]),
      xtreamList: limits('TIVOX_XTREAM_LIST', [400, 10, 120, 900]),
      xtreamTest: limits('TIVOX_XTREAM_TEST', [1, 10, 10, 15]),
      stalker: limits('TIVOX_STALKER', [32, 10, 15, 60]),
      stalkerList: limits('TIVOX_STALKER_LIST', [100, 10, 90, 300]),
    },
  };
}

function usualDataFolder(environment: Environment): string {
  const home = homedir();
  switch (process.platform) {
    case 'win32':
      return join(environment['LOCALAPPDATA'] || join(home, 'AppData', 'Local'), 'Tivox');
    case 'darwin':
      return join(home, 'Library', 'Application Support', 'Tivox');
    default:
      return join(environment['XDG_DATA_HOME'] || join(home, '.local', 'share'), 'tivox');
  }
}

function readPort(environment: Environment): number {
  const port = readNumber(environment, 'TIVOX_PORT', 8484);
  if (!Number.isInteger(port) || port > 65_535) throw new Error(`TIVOX_PORT is no port: ${port}`);
  return port;
}

function readNumber(environment: Environment, name: string, usual: number): number {
  const text = environment[name]?.trim() ?? '';
  const value = text === '' ? usual : Number(text);
  if (!Number.isFinite(value) || value < 0) throw new Error(`${name} is no number: ${text}`);
  return value;
}

function readList(text = ''): string[] {
  return text
    .split(',')
    .map((entry) => entry.trim())
    .filter((entry) => entry !== '');
}

function readOrigin(text: string): string {
  const origin = URL.parse(text)?.origin;
  if (!origin || origin === 'null') throw new Error(`TIVOX_ORIGINS holds no origin: ${text}`);
  return origin;
}
