import { execFile, spawn } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { rm } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';
import { hostText } from '../../../common/text/host-texts.ts';
import { findProgram } from '../../setup/find-program.ts';
import { createSocketFolder } from './player-socket.ts';

export type PlayerName = 'mpv' | 'vlc';

export interface PlayedStream {
  url: string;
  title: string;
  userAgent?: string;
  referer?: string;
  /** All others. */
  headers: Record<string, string>;
  /** In seconds. */
  startTime?: number;
  /** A second request is refused. */
  isGoodOnce?: boolean;
}

export type OnPosition = (seconds: number, duration: number | undefined) => void;

/** A player in a window of its own. */
export interface ExternalPlayer {
  readonly isRunning: boolean;
  /**
   * Starts the player, or gives it the next stream. Resolves when that plays, and rejects when it does not open. `ended`
   * resolves when stream or player have ended, with a message when that was a failure.
   */
  play(stream: PlayedStream, onPosition: OnPosition): Promise<{ ended: Promise<string | undefined> }>;
  /** Resolves when the player has gone. */
  close(): Promise<void>;
}

/** Why a stream did not begin to play, where the user wanted that. */
export const REPLACED = 'Another stream was opened in its place';
export const CLOSED = 'The player was closed';

/** As they are called on PATH and by their installers. */
const PROGRAMS: Readonly<Record<PlayerName, readonly string[]>> = {
  mpv: ['mpv', 'mpv.app', 'io.mpv.Mpv', 'mpv\\mpv.exe', 'MPV Player\\mpv.exe'],
  vlc: ['vlc', 'VLC.app', 'org.videolan.VLC', 'VideoLAN\\VLC\\vlc.exe'],
};

/** Those from a store of apps may take long when they are started for the first time. */
const LONGEST_START_MS = 20_000;
const LONGEST_END_MS = 3000;

/** A program that goes on when this one ends. */
export class PlayerProcess {
  /** The exit code, or nothing after a signal. */
  readonly exited: Promise<number | null>;
  isRunning = true;
  readonly #child: ChildProcess;
  readonly #folder: string;
  readonly #player: PlayerName;

  /**
   * `argumentsFor` is given a folder in which the player can listen. They go to the program as they are, never through a
   * shell, and other accounts of the machine can read them.
   */
  static async start(
    player: PlayerName,
    path: string,
    argumentsFor: (folder: string) => string[] | Promise<string[]>,
  ): Promise<PlayerProcess> {
    const program = findProgram(PROGRAMS[player], path);
    if (!program) throw new Error(hostText('{{program}} was not found', { program: path.trim() || player }));
    const folder = await createSocketFolder(program);
    try {
      const child = spawn(program, await argumentsFor(folder), { detached: true, stdio: 'ignore' });
      await once(child, 'spawn');
      return new PlayerProcess(player, child, folder);
    } catch (error) {
      await rm(folder, { recursive: true });
      throw new Error(hostText('{{program}} can not be started', { program }), { cause: error });
    }
  }

  private constructor(player: PlayerName, child: ChildProcess, folder: string) {
    this.#player = player;
    this.#child = child;
    this.#folder = folder;
    child.unref();
    // One that has just ended can't be ended again.
    child.on('error', () => {});
    this.exited = new Promise((resolve) => {
      child.once('exit', (code) => {
        this.isRunning = false;
        resolve(code);
      });
    });
  }

  /** What the player says first, which takes a moment. One that stays silent is ended. */
  async firstAnswer<Answer>(ask: (folder: string) => Promise<Answer | undefined>): Promise<Answer> {
    const isSilentAfter = performance.now() + LONGEST_START_MS;
    try {
      while (this.isRunning && performance.now() < isSilentAfter) {
        const answer = await ask(this.#folder);
        if (answer !== undefined) return answer;
        await Promise.race([this.exited, pause(50)]);
      }
    } finally {
      // Whoever is connected stays so.
      await rm(this.#folder, { recursive: true, force: true });
    }
    this.#kill('SIGKILL');
    throw new Error(await this.#whySilent());
  }

  /** `ask` tells the player to end; one that does not listen is ended all the same. */
  async end(ask: () => unknown = () => this.#kill('SIGTERM')): Promise<void> {
    for (const way of [ask, () => this.#kill('SIGTERM'), () => this.#kill('SIGKILL')]) {
      if (!this.isRunning) return;
      way();
      await Promise.race([this.exited, pause(LONGEST_END_MS, undefined, { ref: false })]);
    }
    if (this.isRunning) throw new Error('The player does not end');
  }

  /** With all that it has started: some programs only lead to the player. */
  #kill(signal: NodeJS.Signals): void {
    try {
      if (process.platform === 'win32') this.#child.kill();
      else process.kill(-Number(this.#child.pid), signal);
    } catch {
      // It has just ended.
    }
  }

  async #whySilent(): Promise<string> {
    const { spawnfile, spawnargs } = this.#child;
    const program = this.#player === 'vlc' ? 'VLC' : this.#player;
    if ((await this.exited) === 1) {
      const option = await refusedOption(spawnfile, spawnargs.slice(1));
      if (option) return hostText('{{program}}: the option {{option}} is refused', { program, option });
    }
    return hostText('{{program}} does not take its arguments', { program });
  }
}

/** Players tell it to nobody but their terminal, so they are started once more with one. */
async function refusedOption(program: string, args: string[]): Promise<string | undefined> {
  const words = await new Promise<string>((resolve) =>
    execFile(program, args, { timeout: LONGEST_END_MS }, (_, ...said) => resolve(said.join('\n'))),
  );
  return /(?:parsing option |argument `-+)([\w-]+)/.exec(words)?.[1];
}
