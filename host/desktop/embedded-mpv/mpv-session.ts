import { isAbsolute } from 'node:path';
import type { ResolvedPlayback } from '../../../common/playback-records.ts';
import type { EmbeddedMpvSession, SubtitleStyle } from '../../../common/players/player-records.ts';
import { streamOptions } from '../players/mpv-process.ts';
import { playedStream } from '../players/external-player-operations.ts';
import type { MpvProperties } from './mpv-messages.ts';
import type { MpvPlayer } from './mpv-player.ts';
import type { Recordings } from '../recordings/recordings.ts';
import { SessionRecorder } from './session-recorder.ts';
import { httpStatusIn, sessionState, toMpvAspect, toMpvVolume } from './session-state.ts';
import type { SessionFacts } from './session-state.ts';

/** Between the attempts to load a lost channel again. */
const RECONNECT_MS = [1000, 2000, 4000, 8000, 15_000, 30_000];
/** A channel that has played for so long is lost for the first time again. */
const STEADY_MS = 30_000;

interface SessionOptions {
  title: string;
  recordings: Recordings;
  reconnects: () => boolean;
  onState: (session: EmbeddedMpvSession) => void;
}

/** One player of the page with what it plays. */
export class MpvSession {
  readonly id = crypto.randomUUID();
  readonly #player: MpvPlayer;
  readonly #options: SessionOptions;
  readonly recorder: SessionRecorder;
  readonly #startedAt = new Date().toISOString();
  #lastUpdate = 0;
  #streamUrl = '';
  #properties: MpvProperties = {};
  #facts: SessionFacts = { isLive: true, hasStarted: false, droppedFrames: 0 };
  /** When it began to play without a break. */
  #playingSince = 0;
  #attempt = 0;
  #isDeinterlaced = false;
  #reconnection: NodeJS.Timeout | undefined;

  constructor(player: MpvPlayer, options: SessionOptions) {
    this.#player = player;
    this.#options = options;
    this.recorder = new SessionRecorder(player, options.recordings, () => this.#update({}));
    player.onReport = (report) => {
      if (report.type === 'state') {
        this.#properties = report.properties;
        // First, or a lost channel would seem to have ended.
        if (report.properties['eof-reached'] === 'yes') this.#lose();
        this.#update({ droppedFrames: report.droppedFrames });
        if (report.properties['video-frame-info/interlaced'] === 'yes') this.#deinterlace();
      } else if (report.type === 'started') {
        if (!this.#facts.hasStarted || this.#facts.reconnect) this.#playingSince = Date.now();
        this.#update({ hasStarted: true, reconnect: undefined });
      } else if (report.type === 'failure') {
        const failure = { error: report.error, httpStatus: httpStatusIn(report.notes) };
        if (!this.#lose()) this.#update({ failure });
      } else this.#update({ failure: { error: 'mpv has ended unexpectedly' } });
    };
  }

  get frames(): string {
    return this.#player.frames;
  }

  /** With a later time than any before. */
  get state(): EmbeddedMpvSession {
    this.#lastUpdate = Math.max(Date.now(), this.#lastUpdate + 1);
    return {
      ...sessionState(this.#properties, this.#facts),
      id: this.id,
      title: this.#options.title,
      streamUrl: this.#streamUrl,
      recording: this.recorder.state,
      startedAt: this.#startedAt,
      updatedAt: new Date(this.#lastUpdate).toISOString(),
    };
  }

  /** Resolves when mpv has begun to open the stream. */
  async load({ streamUrl: url, isLive, contentInfo, place, ...request }: ResolvedPlayback): Promise<void> {
    this.recorder.place = place;
    const stream = playedStream({ url, ...request });
    this.#streamUrl = stream.url;
    this.#facts = { isLive: isLive ?? !contentInfo, hasStarted: false, droppedFrames: 0 };
    for (const [name, value] of streamOptions(stream)) await this.set(name, value);
    await this.#open();
  }

  async setPaused(paused: boolean): Promise<void> {
    if (this.#properties['eof-reached'] === 'yes') {
      await this.seek(0);
      await this.set('pause', 'no');
    } else await this.set('pause', paused ? 'yes' : 'no');
  }

  seek(seconds: number, way: 'absolute' | 'relative' = 'absolute'): Promise<void> {
    return this.#player.command('seek', String(seconds), way);
  }

  setVolume(volume: number): Promise<void> {
    return this.set('volume', String(toMpvVolume(volume)));
  }

  setAspect(aspect: string): Promise<void> {
    return this.set('video-aspect-override', toMpvAspect(aspect));
  }

  async setSubtitleStyle({ sizePercent, color }: SubtitleStyle): Promise<void> {
    await this.set('sub-scale', String(sizePercent / 100));
    await this.set('sub-color', color ?? '#FFFFFF');
  }

  async addSubtitle(path: string): Promise<void> {
    if (!isAbsolute(path)) throw new Error('Subtitles come from files only');
    await this.#player.command('sub-add', path, 'select');
  }

  set(property: string, value: string): Promise<void> {
    return this.#player.command('set', property, value);
  }

  resize(width: number, height: number): void {
    this.#player.resize({ width, height });
  }

  async end(): Promise<void> {
    clearTimeout(this.#reconnection);
    this.#player.onReport = () => {};
    await this.recorder.end('The player was closed');
    await this.#player.end();
  }

  #open(): Promise<void> {
    return this.#player.command('loadfile', this.#streamUrl);
  }

  /** Loads a channel that has played once more. False: it is over. */
  #lose(): boolean {
    if (this.#reconnection) return true;
    const { isLive, hasStarted, reconnect } = this.#facts;
    if (!isLive || !hasStarted || !this.#options.reconnects()) return false;
    if (!reconnect && Date.now() - this.#playingSince > STEADY_MS) this.#attempt = 0;
    const pause = RECONNECT_MS.at(this.#attempt);
    if (pause === undefined) return false;
    this.#attempt++;
    this.#update({ reconnect: { attempt: this.#attempt, maxAttempts: RECONNECT_MS.length } });
    this.#reconnection = setTimeout(() => {
      this.#reconnection = undefined;
      this.#open()
        .then(() => this.set('pause', 'no'))
        .catch(() => {});
    }, pause);
    return true;
  }

  /** Later versions of mpv could do it by themselves. */
  #deinterlace(): void {
    if (this.#isDeinterlaced) return;
    this.#isDeinterlaced = true;
    this.set('deinterlace', 'yes').catch(() => {});
  }

  #update(facts: Partial<SessionFacts>): void {
    this.#facts = { ...this.#facts, ...facts };
    const { state } = this;
    this.#options.onState(state);
    this.recorder.follow(state, this.#properties['demuxer-cache-idle'] === 'yes');
  }
}
