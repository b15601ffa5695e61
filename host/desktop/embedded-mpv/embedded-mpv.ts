import type {
  EmbeddedMpvOperations,
  EmbeddedMpvRecordingOperations,
} from '../../../common/bridge/player-operations.ts';
import type { EmbeddedMpvSupport } from '../../../common/players/player-records.ts';
import {
  EMBEDDED_MPV_FORBIDDEN_OPTION_KEYS,
  parseEmbeddedMpvExtraOptions,
} from '../../../common/settings/player-options.ts';
import type { AppSettings } from '../../../common/settings/app-settings.ts';
import type { HostOperations, Push } from '../bridge/host-operation.ts';
import type { Recordings } from '../recordings/recordings.ts';
import { hasLibmpv, MpvPlayer } from './mpv-player.ts';
import { MpvSession } from './mpv-session.ts';

/** Who changes channel or looks for another film needs the next player soon. */
const STANDBY_MS = 60_000;

type Settings = Pick<AppSettings, 'embeddedMpvExtraOptions' | 'embeddedMpvAutoReconnect'>;

interface Standby {
  options: string;
  /** Nothing when the last one had to be ended. */
  player: Promise<MpvPlayer | undefined>;
}

/** mpv inside the page. Each session has a process to itself, which plays the next one afterwards. */
export class EmbeddedMpv {
  readonly #settings: { readonly current: Settings };
  readonly #push: Push;
  readonly #recordings: Recordings;
  readonly #sessions = new Map<string, MpvSession>();
  readonly #ending = new Set<Promise<unknown>>();
  #support: Promise<boolean> | undefined;
  #standby: Standby | undefined;
  #standbyEnd: NodeJS.Timeout | undefined;
  /** Counts the pages: what one asked for is not for the next. */
  #page = 0;

  constructor(settings: { readonly current: Settings }, push: Push, recordings: Recordings) {
    this.#settings = settings;
    this.#push = push;
    this.#recordings = recordings;
  }

  readonly operations = {
    getEmbeddedMpvSupport: () => this.#askForSupport(),
    prepareEmbeddedMpv: async () => {
      if ((await this.#askForSupport()).supported) this.#prepare();
    },
    createEmbeddedMpvSession: async ({ width, height }, title, volume) => {
      const page = this.#page;
      const player = await this.#takePlayer();
      if (page !== this.#page) {
        await player.end();
        throw new Error('The page has gone');
      }
      const session = new MpvSession(player, {
        title,
        recordings: this.#recordings,
        reconnects: () => this.#settings.current.embeddedMpvAutoReconnect,
        onState: (state) => this.#push('onEmbeddedMpvSessionUpdate', state),
        onLinkWanted: (playback) =>
          this.#push('onEmbeddedMpvLinkWanted', { sessionId: session.id, playback }),
      });
      this.#sessions.set(session.id, session);
      session.resize(width, height);
      await session.setVolume(volume);
      return session.state;
    },
    loadEmbeddedMpvPlayback: async (id, playback) => {
      // Some accounts allow one stream at a time.
      await Promise.all(this.#ending);
      await this.#session(id).load(playback);
    },
    giveEmbeddedMpvLink: (id, url) => this.#session(id).giveLink(url),
    attachEmbeddedMpvFrameView: (id) => this.#session(id).frames,
    disposeEmbeddedMpvSession: (id) => this.#dispose(id),
    setEmbeddedMpvBounds: (id, { width, height }) => this.#session(id).resize(width, height),

    setEmbeddedMpvPaused: (id, paused) => this.#session(id).setPaused(paused),
    seekEmbeddedMpv: (id, seconds) => this.#session(id).seek(seconds),
    seekEmbeddedMpvBy: (id, delta) => this.#session(id).seek(delta, 'relative'),
    setEmbeddedMpvVolume: (id, volume) => this.#session(id).setVolume(volume),
    setEmbeddedMpvAudioTrack: (id, track) => this.#session(id).set('aid', String(track)),
    setEmbeddedMpvSubtitleTrack: (id, track) =>
      this.#session(id).set('sid', track < 0 ? 'no' : String(track)),
    addEmbeddedMpvSubtitle: (id, path) => this.#session(id).addSubtitle(path),
    setEmbeddedMpvSubtitleDelay: (id, seconds) => this.#session(id).set('sub-delay', String(seconds)),
    raiseEmbeddedMpvSubtitles: (id, percent) => this.#session(id).raiseSubtitles(percent),
    setEmbeddedMpvSubtitleStyle: (id, style) => this.#session(id).setSubtitleStyle(style),
    setEmbeddedMpvSpeed: (id, rate) => this.#session(id).set('speed', String(rate)),
    setEmbeddedMpvAspect: (id, aspect) => this.#session(id).setAspect(aspect),

    startEmbeddedMpvRecording: async (id, request) => {
      const session = this.#session(id);
      await session.recorder.start(request);
      return session.state;
    },
    stopEmbeddedMpvRecording: async (id) => {
      const session = this.#session(id);
      await session.recorder.end();
      return session.state;
    },
  } satisfies HostOperations<
    Omit<EmbeddedMpvOperations & EmbeddedMpvRecordingOperations, 'selectEmbeddedMpvSubtitleFile'>
  >;

  pageGone(): void {
    this.#page++;
    for (const id of this.#sessions.keys()) void this.#dispose(id);
    this.#endStandby();
  }

  async end(): Promise<void> {
    this.pageGone();
    await Promise.all(this.#ending);
  }

  #session(id: string): MpvSession {
    const session = this.#sessions.get(id);
    if (!session) throw new Error('The player has ended');
    return session;
  }

  async #dispose(id: string): Promise<void> {
    const session = this.#sessions.get(id);
    if (!session) return;
    this.#sessions.delete(id);
    const player = session.end();
    if (this.#standby) await this.#follow(player.then((left) => left?.end()));
    else {
      this.#standby = { options: JSON.stringify(session.playerOptions), player };
      this.#keepStandby();
      await this.#follow(player);
    }
  }

  async #askForSupport(): Promise<EmbeddedMpvSupport> {
    const { platform } = process;
    this.#support ??= hasLibmpv();
    if (await this.#support) return { supported: true, platform, engine: 'frame-copy', capabilities };
    // The user may install it now.
    this.#support = undefined;
    return { supported: false, platform, reason: 'libmpv was not found' };
  }

  /** Makes sure that a player stands by, with the options of now. */
  #prepare(): Standby {
    const options = JSON.stringify(playerOptions(this.#settings.current));
    this.#keepStandby();
    if (this.#standby?.options === options) return this.#standby;
    this.#endStandby();
    const player = MpvPlayer.start(JSON.parse(options) as Record<string, string>);
    // It may come before anybody takes it.
    player.catch(() => {});
    this.#standby = { options, player };
    return this.#standby;
  }

  async #takePlayer(): Promise<MpvPlayer> {
    const { player } = this.#prepare();
    this.#standby = undefined;
    // One that could not be started says why at the second try.
    const taken = await player.catch(() => undefined);
    return taken?.isRunning ? taken : MpvPlayer.start(playerOptions(this.#settings.current));
  }

  #keepStandby(): void {
    clearTimeout(this.#standbyEnd);
    this.#standbyEnd = setTimeout(() => this.#endStandby(), STANDBY_MS);
    this.#standbyEnd.unref();
  }

  #endStandby(): void {
    const ending = this.#standby?.player.then((player) => player?.end()).catch(() => {});
    this.#standby = undefined;
    if (ending) void this.#follow(ending);
  }

  async #follow(ending: Promise<unknown>): Promise<void> {
    this.#ending.add(ending);
    await ending.finally(() => this.#ending.delete(ending));
  }
}

const capabilities: EmbeddedMpvSupport['capabilities'] = {
  subtitles: true,
  externalSubtitles: true,
  subtitleDelay: true,
  subtitleStyle: true,
  playbackSpeed: true,
  aspectOverride: true,
  recording: true,
};

/** What the user set comes over the usual values, and those that the program relies on over both. */
function playerOptions({ embeddedMpvExtraOptions }: Settings): Record<string, string> {
  const chosen = parseEmbeddedMpvExtraOptions(embeddedMpvExtraOptions)
    .filter(({ key }) => !EMBEDDED_MPV_FORBIDDEN_OPTION_KEYS.includes(key))
    .map(({ key, value }) => [key, value]);
  return {
    // For mpv without zimg, which is slow else.
    profile: 'sw-fast',
    'audio-client-name': 'Tivox',
    'audio-fallback-to-null': 'yes',
    hwdec: 'auto-copy-safe',
    // Else http addresses that fail are given to another program.
    ytdl: 'no',
    'load-scripts': 'no',
    'network-timeout': '30',
    // Frames come when they are due, less the time they take to the page.
    'video-timing-offset': '0.015',
    // Costs half of what its default costs, all threads together.
    'zimg-threads': '1',
    // Else a live stream fills 200 MB with what has been seen.
    'demuxer-max-back-bytes': '16MiB',
    'demuxer-donate-buffer': 'no',
    ...(Object.fromEntries(chosen) as Record<string, string>),
    vo: 'libmpv',
    // The last picture stays, and the stream can be played again.
    'keep-open': 'always',
  };
}
