import { spawn } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { basename, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { hostText } from '../../../common/text/host-texts.ts';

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
}

/** A stream that has begun to play. */
export interface Playback {
  /** `opened`: the player runs, but does not say what it does. */
  status: 'opened' | 'playing';
  /** Resolves when the stream or the player has ended, with a message when that was a failure. */
  ended: Promise<string | undefined>;
}

export type OnPosition = (seconds: number, duration: number | undefined) => void;

/** A player in a window of its own. */
export interface ExternalPlayer {
  readonly isRunning: boolean;
  /** Starts the player, or gives it the next stream. Rejects when the stream does not open. */
  play(stream: PlayedStream, onPosition: OnPosition): Promise<Playback>;
  /** Resolves when the player has gone. */
  close(): Promise<void>;
}

/** Why a stream did not begin to play. */
export const REPLACED = 'Another stream was opened in its place';

const LONGEST_END_MS = 3000;

/** A program that goes on when this one ends. */
export class PlayerProcess {
  /** The exit code, or nothing after a signal. */
  readonly exited: Promise<number | null>;
  isRunning = true;
  readonly #child: ChildProcess;

  /**
   * Arguments go to the program as they are, never through a shell. `cleanUp` runs when the program has ended or did
   * not start.
   */
  static async start(
    player: PlayerName,
    path: string,
    args: string[],
    cleanUp: () => Promise<void>,
  ): Promise<PlayerProcess> {
    const program = programOf(path) || player;
    const child = spawn(program, args, { detached: true, stdio: 'ignore' });
    try {
      await once(child, 'spawn');
    } catch (error) {
      await cleanUp();
      const isMissing = (error as NodeJS.ErrnoException).code === 'ENOENT';
      const text = isMissing ? '{{program}} was not found' : '{{program}} can not be started';
      throw new Error(hostText(text, { program }), { cause: error });
    }
    child.unref();
    const started = new PlayerProcess(child);
    void started.exited.then(cleanUp);
    return started;
  }

  private constructor(child: ChildProcess) {
    this.#child = child;
    // One that has just ended can't be ended again.
    child.on('error', () => {});
    this.exited = new Promise((resolve) => {
      child.once('exit', (code) => {
        this.isRunning = false;
        resolve(code);
      });
    });
  }

  /** `ask` tells the player to end; one that does not listen is ended all the same. */
  async end(ask?: () => unknown): Promise<void> {
    const ways = [...(ask ? [ask] : []), () => this.#child.kill(), () => this.#child.kill('SIGKILL')];
    for (const way of ways) {
      if (!this.isRunning) return;
      way();
      await Promise.race([this.exited, pause(LONGEST_END_MS, undefined, { ref: false })]);
    }
    if (this.isRunning) throw new Error('The player does not end');
  }
}

/** Inside of an app bundle of macOS the program has the bundle's name. */
function programOf(path: string): string {
  const bundle = path.trim().replace(/\/+$/, '');
  return bundle.endsWith('.app') ? join(bundle, 'Contents', 'MacOS', basename(bundle, '.app')) : path.trim();
}
