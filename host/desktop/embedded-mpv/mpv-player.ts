import { fork } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import type { FrameSize, MpvReport, MpvRequest } from './mpv-messages.ts';

const WORKER = new URL('./mpv-worker.ts', import.meta.url);
const PROBE = new URL('./probe-libmpv.ts', import.meta.url);
const LONGEST_START_MS = 30_000;
const LONGEST_END_MS = 1000;
/** It reports twice a second. Counted instead of measured, since a machine that slept is no reason to end it. */
const LISTEN_MS = 2000;
const MOST_SILENT_LISTENS = 5;

type PlayerReport = Extract<MpvReport, { type: 'state' | 'started' | 'failure' }> | { type: 'gone' };

/** Whether there is a libmpv that can play into the page. */
export async function hasLibmpv(): Promise<boolean> {
  const probe = fork(PROBE, { stdio: 'ignore' });
  const timer = setTimeout(() => probe.kill('SIGKILL'), LONGEST_START_MS);
  const [code] = (await once(probe, 'exit')) as [number | null];
  clearTimeout(timer);
  return code === 0;
}

/** A running mpv, which plays one stream after the other. */
export class MpvPlayer {
  /** Where the page fetches the pictures. */
  readonly frames: string;
  /** As it was started. */
  readonly options: Readonly<Record<string, string>>;
  /** The session that it plays for listens here. */
  onReport: (report: PlayerReport) => void = () => {};
  readonly #process: ChildProcess;
  #silentListens = 0;
  readonly #calls = new Map<number, PromiseWithResolvers<void>>();
  #lastCall = 0;

  /** Rejects where mpv can't be started with these options. */
  static async start(options: Record<string, string>): Promise<MpvPlayer> {
    // Else a proxy for streams would also get what is recorded, on its way to the host.
    const env = { ...process.env, no_proxy: `${process.env['no_proxy'] ?? ''},127.0.0.1` };
    const child = fork(WORKER, { stdio: ['ignore', 'ignore', 'pipe', 'ipc'], env });
    // Other accounts of the machine can read arguments, and one of these may hold a proxy's password.
    child.send(options);
    let complaint = '';
    child.stderr?.on('data', (data: Buffer) => (complaint = (complaint + data.toString()).slice(-2000)));
    const timer = setTimeout(() => child.kill('SIGKILL'), LONGEST_START_MS);
    const exited = once(child, 'exit').then(() => undefined);
    const ready = await Promise.race([once(child, 'message') as Promise<[MpvReport]>, exited]);
    clearTimeout(timer);
    if (ready?.[0].type !== 'ready') {
      throw new Error(/^Error: (mpv: .*)$/m.exec(complaint)?.[1] ?? 'mpv can not be started');
    }
    return new MpvPlayer(child, ready[0].frames, options);
  }

  private constructor(child: ChildProcess, frames: string, options: Record<string, string>) {
    this.#process = child;
    this.frames = frames;
    this.options = options;
    child.on('message', (report: MpvReport) => this.#receive(report));
    const listening = setInterval(() => {
      if (++this.#silentListens > MOST_SILENT_LISTENS) child.kill('SIGKILL');
    }, LISTEN_MS);
    // A message may be on its way when the process ends.
    child.on('error', () => {});
    child.on('exit', () => {
      clearInterval(listening);
      for (const { reject } of this.#calls.values()) reject(new Error('mpv has ended'));
      this.#calls.clear();
      this.onReport({ type: 'gone' });
    });
  }

  get isRunning(): boolean {
    return this.#process.exitCode === null && this.#process.signalCode === null;
  }

  /** One of mpv's own commands. Rejects when mpv refuses it. */
  command(...words: string[]): Promise<void> {
    const answer = Promise.withResolvers<void>();
    if (!this.#process.connected) return Promise.reject(new Error('mpv has ended'));
    const call = ++this.#lastCall;
    this.#calls.set(call, answer);
    this.#send({ call, words });
    return answer.promise;
  }

  resize(size: FrameSize): void {
    if (this.#process.connected) this.#send({ size });
  }

  /** Lets go of the stream. False: it had to end for that, or has ended before. */
  async stop(): Promise<boolean> {
    const stopped = Promise.withResolvers<boolean>();
    const timer = setTimeout(() => stopped.resolve(false), LONGEST_END_MS);
    this.onReport = () => {};
    this.command('stop').then(
      () => {
        this.onReport = (report) => {
          if (report.type === 'state' && report.properties['idle-active'] === 'yes') stopped.resolve(true);
        };
      },
      () => stopped.resolve(false),
    );
    const isIdle = await stopped.promise;
    clearTimeout(timer);
    this.onReport = () => {};
    if (!isIdle) await this.end();
    return isIdle;
  }

  /** Resolves when it has gone; one that hangs is killed. */
  async end(): Promise<void> {
    if (!this.isRunning) return;
    const exited = once(this.#process, 'exit');
    const timer = setTimeout(() => this.#process.kill('SIGKILL'), LONGEST_END_MS);
    this.command('quit').catch(() => {});
    await exited;
    clearTimeout(timer);
  }

  #send(request: MpvRequest): void {
    this.#process.send(request);
  }

  #receive(report: MpvReport): void {
    this.#silentListens = 0;
    if (report.type === 'answer') {
      const answer = this.#calls.get(report.call);
      this.#calls.delete(report.call);
      if (report.error === undefined) answer?.resolve();
      else answer?.reject(new Error(report.error));
    } else if (report.type !== 'ready') this.onReport(report);
  }
}
