import { isAbsolute } from 'node:path';
import type { ResolvedPlayback } from '../../../common/playback-records.ts';
import { PlayedTime } from '../../../common/players/played-time.ts';
import type { EmbeddedMpvSession, SubtitleStyle } from '../../../common/players/player-records.ts';
import { MOST_STARTS, pauseBeforeStart } from '../../../common/players/stream-break.ts';
import { addressFor, streamOptions } from '../players/mpv-process.ts';
import { playedStream } from '../players/external-player-operations.ts';
import type { MpvProperties } from './mpv-messages.ts';
import type { MpvPlayer } from './mpv-player.ts';
import type { Recordings } from '../recordings/recordings.ts';
import { LEFT_AHEAD, SessionRecorder } from './session-recorder.ts';
import {
  breakKindOf,
  failureOf,
  placeOfLoss,
  sessionState,
  toMpvAspect,
  toMpvVolume,
} from './session-state.ts';
import type { SessionFacts } from './session-state.ts';

/** All that a session changes in mpv, as it was before; what the user set for all streams comes over it. */
const INITIAL: Readonly<Record<string, string>> = {
  'force-media-title': '',
  'user-agent': 'libmpv',
  referrer: '',
  'http-header-fields': '',
  start: 'none',
  cache: 'auto',
  pause: 'no',
  speed: '1',
  aid: 'auto',
  sid: 'auto',
  deinterlace: 'no',
  'video-aspect-override': '-1',
  'sub-delay': '0',
  'sub-pos': '100',
  'sub-scale': '1',
  'sub-color': '#FFFFFF',
  hwdec: 'no',
  'vd-lavc-skipframe': 'default',
};
/** After a longer pause a channel goes on with its present picture, as in the browser's players. */
const LONGEST_PAUSE_MS = 60_000;
/** A portal has so long to give a new address. */
const LINK_MS = 15_000;
const CUT_OFF = { error: 'The film broke off', lost: 'connection' } as const;

interface SessionOptions {
  title: string;
  recordings: Recordings;
  reconnects: () => boolean;
  onState: (session: EmbeddedMpvSession) => void;
  /** The address was good once: `giveLink` is to be called with another one. */
  onLinkWanted: (playback: ResolvedPlayback) => void;
}

/** One player of the page with what it plays. */
export class MpvSession {
  readonly id = crypto.randomUUID();
  readonly #player: MpvPlayer;
  readonly #options: SessionOptions;
  readonly recorder: SessionRecorder;
  readonly #startedAt = new Date().toISOString();
  #lastUpdate = 0;
  /** Null when the portal gives none. */
  giveLink: (url: string | null) => void = () => {};
  #playback: ResolvedPlayback = { streamUrl: '', title: '' };
  #streamUrl = '';
  #properties: MpvProperties = {};
  #facts: SessionFacts = { isLive: true, hasStarted: false, droppedFrames: 0 };
  readonly #played = new PlayedTime();
  /** Where a film was lost. */
  #lostAt: number | undefined;
  #isDeinterlaced = false;
  #isWatched = true;
  /** By the user; at the end of a stream mpv pauses by itself. */
  #isPaused = false;
  #pausedAt = Infinity;
  #reconnection: NodeJS.Timeout | undefined;

  constructor(player: MpvPlayer, options: SessionOptions) {
    this.#player = player;
    this.#options = options;
    this.recorder = new SessionRecorder(player, options.recordings, {
      recordingChanged: () => this.#update({}),
      loadAgain: () => {
        this.#lose();
        return this.#reconnection !== undefined;
      },
    });
    player.onReport = (report) => {
      if (report.type === 'state') {
        const wasOver = this.#isOver;
        this.#properties = report.properties;
        if (report.properties['video-frame-info/interlaced'] === 'yes') this.#deinterlace();
        // First, or what was lost would seem to have ended.
        if (this.#isOver && !wasOver && this.#facts.hasStarted) this.#lose();
        // Also while it is paused or waits: then mpv has a connection all the same.
        if (this.#facts.hasStarted && !this.#facts.reconnect) this.#played.note(true);
        this.#update({ droppedFrames: report.droppedFrames });
      } else if (report.type === 'started') {
        this.#played.note(true);
        this.#update({ hasStarted: true, reconnect: undefined });
      } else if (report.type === 'failure') {
        this.#lose(failureOf(report.error, report.notes));
      } else {
        clearTimeout(this.#reconnection);
        this.#update({ failure: { error: 'mpv has ended unexpectedly' } });
      }
    };
  }

  get frames(): string {
    return this.#player.frames;
  }

  get playerOptions(): MpvPlayer['options'] {
    return this.#player.options;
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
  async load(playback: ResolvedPlayback): Promise<void> {
    const { streamUrl: url, isLive, contentInfo, place, ...request } = playback;
    this.#playback = playback;
    this.recorder.place = place;
    const stream = playedStream({ url, isGoodOnce: Boolean(request.portalLink), ...request });
    this.#streamUrl = stream.url;
    this.#facts = { isLive: isLive ?? !contentInfo, hasStarted: false, droppedFrames: 0 };
    const own = new Map(streamOptions(stream));
    await Promise.all(
      Object.keys(INITIAL).map((name) => this.set(name, own.get(name) ?? this.#initial(name))),
    );
    await this.#open();
  }

  async setPaused(paused: boolean): Promise<void> {
    const isLate = this.#facts.isLive && Date.now() - this.#pausedAt > LONGEST_PAUSE_MS;
    this.#isPaused = paused && !this.#isOver;
    this.#pausedAt = this.#isPaused ? Date.now() : Infinity;
    if (this.#isOver) await this.seek(0);
    else if (isLate && !paused) await this.#returnToLive();
    // A stream that is loaded again begins to play by itself.
    if (!this.#reconnection) await this.set('pause', this.#isPaused ? 'yes' : 'no');
  }

  seek(seconds: number, way: 'absolute' | 'relative' = 'absolute'): Promise<void> {
    // By itself mpv jumps by key frames, which can lie ten seconds apart.
    return this.#player.command('seek', String(seconds), `${way}+exact`);
  }

  setVolume(volume: number): Promise<void> {
    return this.set('volume', String(toMpvVolume(volume)));
  }

  setAspect(aspect: string): Promise<void> {
    return this.set('video-aspect-override', toMpvAspect(aspect));
  }

  async setSubtitleStyle({ sizePercent, color }: SubtitleStyle): Promise<void> {
    await this.set('sub-scale', String(sizePercent / 100));
    await this.set('sub-color', color ?? this.#initial('sub-color'));
  }

  raiseSubtitles(percent: number): Promise<void> {
    return this.set('sub-pos', String(Math.round(Number(this.#initial('sub-pos')) - percent)));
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
    this.#decodeFor(width > 0 || !this.recorder.state.active);
  }

  /** Resolves when the stream has ended, with the player if that can play another one. */
  async end(): Promise<MpvPlayer | undefined> {
    clearTimeout(this.#reconnection);
    this.#reconnection = undefined;
    this.#player.onReport = () => {};
    // The stream ends also when its recording can't be noted down.
    await this.recorder.end('The player was closed').catch(() => {});
    return (await this.#player.stop()) ? this.#player : undefined;
  }

  #initial(name: string): string {
    return this.#player.options[name] ?? INITIAL[name];
  }

  /** A recording that nobody watches needs no pictures. Some have to come all the same, or mpv's time stands still. */
  #decodeFor(isWatched: boolean): void {
    if (isWatched === this.#isWatched) return;
    this.#isWatched = isWatched;
    this.set('vd-lavc-skipframe', isWatched ? this.#initial('vd-lavc-skipframe') : 'nonkey').catch(() => {});
    // This begins decoding anew; before that, the other one has no effect.
    this.set('hwdec', isWatched ? this.#initial('hwdec') : 'no').catch(() => {});
  }

  get #isOver(): boolean {
    return this.#properties['eof-reached'] === 'yes';
  }

  #open(): Promise<void> {
    const stream = { url: this.#streamUrl, isGoodOnce: Boolean(this.#playback.portalLink) };
    return this.#player.command('loadfile', addressFor(stream));
  }

  /** The stream has ended, or can't be loaded: tries it once more if it was lost on the way. */
  #lose(failure?: SessionFacts['failure']): void {
    if (this.#reconnection) return;
    const { isLive, hasStarted, reconnect } = this.#facts;
    if (!isLive && hasStarted && !reconnect) {
      const place = placeOfLoss(this.#properties, this.#lostAt);
      if (place === undefined) return;
      this.#lostAt = place;
    }
    const broken = { kind: breakKindOf(failure), ...this.#played.end() };
    const pause = this.#options.reconnects() ? pauseBeforeStart(broken) : null;
    if (pause === null) {
      // A channel without one has simply ended.
      this.#update({ failure: failure ?? (isLive ? undefined : CUT_OFF), reconnect: undefined });
      return;
    }
    const attempt = (reconnect?.attempt ?? 0) + 1;
    this.#update({ reconnect: { attempt, maxAttempts: MOST_STARTS } });
    this.#reconnection = setTimeout(() => void this.#reopen().catch(() => {}), pause);
  }

  async #reopen(): Promise<void> {
    if (this.#playback.portalLink) await this.#renewLink();
    // The session may have ended meanwhile.
    if (!this.#reconnection) return;
    this.#reconnection = undefined;
    if (!this.#facts.isLive) await this.set('start', String(this.#lostAt ?? 0));
    await this.#open();
    await this.set('pause', this.#isPaused ? 'yes' : 'no');
  }

  async #renewLink(): Promise<void> {
    const { promise, resolve } = Promise.withResolvers<string | null>();
    const timer = setTimeout(resolve, LINK_MS, null);
    this.giveLink = resolve;
    this.#options.onLinkWanted(this.#playback);
    const url = await promise;
    clearTimeout(timer);
    if (url) this.#streamUrl = playedStream({ url, title: '' }).url;
  }

  /** While the user paused, mpv has read on until its memory was full. */
  async #returnToLive(): Promise<void> {
    if (this.#properties['demuxer-cache-idle'] === 'yes') this.#lose();
    const ahead = Number(this.#properties['demuxer-cache-duration'] ?? 0);
    if (!this.#reconnection && ahead > LEFT_AHEAD) await this.seek(ahead - LEFT_AHEAD, 'relative');
  }

  /** Later versions of mpv could do it by themselves. */
  #deinterlace(): void {
    if (this.#isDeinterlaced || 'deinterlace' in this.#player.options) return;
    this.#isDeinterlaced = true;
    this.set('deinterlace', 'yes').catch(() => {});
  }

  #update(facts: Partial<SessionFacts>): void {
    this.#facts = { ...this.#facts, ...facts };
    const { state } = this;
    this.#options.onState(state);
    this.recorder.follow(state, this.#properties);
  }
}
