/*
 * Translates between the player controls and one mpv session in the host. State and capabilities
 * are computed from the latest session, while volume, subtitle delay and subtitle style are kept
 * here and sent out. Commands go through `mpv.command`, which drops them silently while there is
 * no session or after its end. So `beginWithVolume` belongs before the start, and `catchUp` after
 * it, to send again what was dropped. Results of commands come back only as session updates.
 */
import { computed, signal, type Signal } from '@angular/core';
import type { EmbeddedMpvSession, EmbeddedMpvTrack } from '~common/players/player-records';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { injectTranslator } from '~/core/locale/translator';
import type { SeriesNavigationState } from '../controller/hosted-player';
import {
  createDefaultPlayerState,
  DEFAULT_PLAYER_CAPABILITIES,
  type PlayerCapabilities,
  type PlayerCommands,
  type PlayerController,
  type PlayerControllerState,
  type PlayerStreamStats,
  type PlayerTrack,
} from '../controller/player-controller';
import { loadSubtitleStyle, saveSubtitleStyle, storeVolume } from '../controller/player-preferences';
import {
  isDefaultSubtitleStyle,
  normalizeSubtitleDelay,
  normalizeSubtitleStyle,
} from '../controller/subtitle-style';
import type { EmbeddedMpv } from './embedded-mpv';
import type { EmbeddedMpvRecordingControls } from './recording/embedded-mpv-recording-controls';
import { embeddedMpvTrackLabel } from './embedded-mpv-labels';

/** The height of the controls over the picture. */
const CONTROLS_PX = 80;

/**
 * Signals, so that the computed state follows when the page switches to another episode or to a
 * live channel.
 */
interface Surroundings {
  isLive: Signal<boolean>;
  seriesNavigation: Signal<SeriesNavigationState | null>;
}

/** Lets the shared controls steer mpv inside the page. To be made where a component may inject. */
export class EmbeddedMpvControlsAdapter implements PlayerController {
  private readonly translate = injectTranslator();
  /** mpv obeys, and a slider that waited for its answers would jump. */
  private readonly volume = signal(1);
  /**
   * True while the loop in `sendVolume` runs. A second loop beside it could let an older volume
   * arrive last.
   */
  private isSendingVolume = false;
  /**
   * Kept even when nothing could be sent, so that `catchUp` can repeat it.
   */
  private areControlsShown = false;
  private readonly subtitleDelay = signal(0);
  private readonly subtitleStyle = signal(loadSubtitleStyle());

  /**
   * A missing or closed session counts as loading. Loading at position 0 is the first opening, but
   * loading at 42 seconds is a stall. A picture is assumed until loading is over; only then does a
   * missing video width mean that there is none. The checks against null let a duration of 0 or a
   * track with id 0 count as present.
   */
  readonly state = computed<PlayerControllerState>(() => {
    const session = this.mpv.session();
    const isLive = this.around.isLive();
    // Null for live streams, which turns off both episode buttons even if a series is still set.
    const episodes = isLive ? null : this.around.seriesNavigation();
    const usual = createDefaultPlayerState();
    return {
      ...usual,
      status: session && session.status !== 'closed' ? session.status : 'loading',
      stalled: session?.status === 'loading' && session.positionSeconds > 0,
      hasPicture: !session || session.status === 'loading' || session.videoWidth !== undefined,
      positionSeconds: session?.positionSeconds ?? 0,
      durationSeconds: session?.durationSeconds ?? null,
      isLive,
      canSeek: !isLive && session?.durationSeconds != null,
      volume: this.volume(),
      audioTracks: this.tracksOf('AUDIO', session?.audioTracks),
      subtitleTracks: this.tracksOf('SUBTITLE', session?.subtitleTracks),
      subtitlesEnabled: session?.selectedSubtitleTrackId != null,
      subtitleDelaySeconds: this.subtitleDelay(),
      subtitleStyle: this.subtitleStyle(),
      playbackSpeed: session?.playbackSpeed ?? usual.playbackSpeed,
      aspectRatio: session?.aspectOverride ?? usual.aspectRatio,
      recording: this.recording.state(),
      canPreviousEpisode: episodes?.canPrevious ?? false,
      canNextEpisode: episodes?.canNext ?? false,
    };
  });

  /**
   * Tells which controls to offer, not whether they work at this moment: `seek` holds for every
   * stream that isn't live, while `canSeek` in the state also waits for a duration. One audio
   * track leaves nothing to choose, so two are needed; one subtitle track is enough, since it can
   * be turned off.
   */
  readonly capabilities = computed<PlayerCapabilities>(() => {
    const session = this.mpv.session();
    const isLive = this.around.isLive();
    return {
      ...DEFAULT_PLAYER_CAPABILITIES,
      seek: !isLive,
      volume: true,
      audioTracks: (session?.audioTracks.length ?? 0) > 1,
      subtitles: (session?.subtitleTracks.length ?? 0) > 0,
      externalSubtitles: true,
      subtitleDelay: session?.selectedSubtitleTrackId != null,
      subtitleStyle: true,
      playbackSpeed: true,
      aspectRatio: true,
      recording: this.recording.canRecord(),
      fullscreen: true,
      seriesNavigation: !isLive && this.around.seriesNavigation() !== null,
      streamStats: true,
    };
  });

  /**
   * Read at the moment of the call, so whoever shows the numbers sets the pace.
   */
  readonly streamStats = { sample: () => streamStatsOf(this.mpv.session()) };

  readonly commands: PlayerCommands = {
    togglePlay: () => {
      // The host is told the wanted state, not to toggle: a session that isn't paused sends true,
      // a paused one false.
      const isPlaying = this.mpv.session()?.status !== 'paused';
      this.mpv.command((id) => askDesktopHost('setEmbeddedMpvPaused', id, isPlaying));
    },
    // Only the lower end is limited here: -3 becomes 0, while a place past the end goes to the
    // host as it is.
    seekTo: (seconds) =>
      this.mpv.command((id) => askDesktopHost('seekEmbeddedMpv', id, Math.max(0, seconds))),
    seekBy: (seconds) => this.mpv.command((id) => askDesktopHost('seekEmbeddedMpvBy', id, seconds)),
    setVolume: (volume) => {
      // Set before sending, because `sendVolume` reads the signal and takes no argument. 1.2
      // becomes 1, and that is also what is stored.
      this.volume.set(Math.min(1, Math.max(0, volume)));
      storeVolume(this.volume());
      void this.sendVolume();
    },
    setAudioTrack: (track) => this.mpv.command((id) => askDesktopHost('setEmbeddedMpvAudioTrack', id, track)),
    setSubtitleTrack: (track) =>
      this.mpv.command((id) => askDesktopHost('setEmbeddedMpvSubtitleTrack', id, track)),
    addExternalSubtitleFile: () =>
      this.mpv.command(async (id) => {
        // The id was taken before the file dialog opened, so the file goes to that session however
        // long the user takes. Without a path nothing is added.
        const path = await askDesktopHost('selectEmbeddedMpvSubtitleFile');
        if (path) await askDesktopHost('addEmbeddedMpvSubtitle', id, path);
      }),
    setSubtitleDelay: (seconds) => {
      this.subtitleDelay.set(normalizeSubtitleDelay(seconds));
      // Sends the normalized value from the signal, so that mpv and the controls agree.
      this.mpv.command((id) => askDesktopHost('setEmbeddedMpvSubtitleDelay', id, this.subtitleDelay()));
    },
    setSubtitleStyle: (style) => {
      this.subtitleStyle.set(normalizeSubtitleStyle(style));
      saveSubtitleStyle(style);
      this.sendSubtitleStyle();
    },
    setQualityLevel: () => undefined,
    setPlaybackSpeed: (rate) => this.mpv.command((id) => askDesktopHost('setEmbeddedMpvSpeed', id, rate)),
    setAspectRatio: (value) => this.mpv.command((id) => askDesktopHost('setEmbeddedMpvAspect', id, value)),
    toggleRecording: () => void this.recording.toggle(),
    togglePictureInPicture: () => undefined,
  };

  constructor(
    private readonly mpv: EmbeddedMpv,
    private readonly around: Surroundings,
    private readonly recording: EmbeddedMpvRecordingControls,
  ) {}

  /** Before mpv is there: it begins as loud as this. */
  beginWithVolume(volume: number): void {
    // Neither stored nor sent: the same volume is to be passed to `play`, which creates the
    // session with it.
    this.volume.set(volume);
  }

  /** What the user set while mpv was starting, or in earlier players. */
  catchUp(): void {
    // Needs a session, and for the subtitles also the picture's height, or these calls do nothing.
    // A default subtitle style isn't sent at all.
    void this.sendVolume();
    this.makeRoomForControls(this.areControlsShown);
    if (!isDefaultSubtitleStyle(this.subtitleStyle())) this.sendSubtitleStyle();
  }

  /**
   * The place in the list matters for tracks without title and language: index 0 gets number 1 in
   * its label. Without a session the list is empty.
   */
  private tracksOf(kind: 'AUDIO' | 'SUBTITLE', tracks: readonly EmbeddedMpvTrack[] = []): PlayerTrack[] {
    return tracks.map((track, index) => ({
      id: track.id,
      label: embeddedMpvTrackLabel(track, index, kind, this.translate),
      selected: track.selected ?? false,
    }));
  }

  makeRoomForControls(areShown: boolean): void {
    this.areControlsShown = areShown;
    const { height } = this.mpv.bounds;
    // Avoids a division by zero; a hidden canvas reports this height.
    if (height === 0) return;
    // The height counts device pixels here, so the controls are scaled alike: at a ratio of 2 and
    // a height of 1080, 16000 / 1080 gives about 14.8 percent. A picture 160 high at a ratio of 1
    // would give 50, which the limit lowers to 40.
    const percent = areShown ? Math.min(40, (100 * CONTROLS_PX * devicePixelRatio) / height) : 0;
    this.mpv.command((id) => askDesktopHost('raiseEmbeddedMpvSubtitles', id, percent));
  }

  private sendSubtitleStyle(): void {
    this.mpv.command((id) => askDesktopHost('setEmbeddedMpvSubtitleStyle', id, this.subtitleStyle()));
  }

  /** One after the other, and of those that wait only the last. */
  private async sendVolume(): Promise<void> {
    const id = this.mpv.session()?.id;
    // A running loop sees the new volume by itself once its current call is done.
    if (this.isSendingVolume || id === undefined) return;
    this.isSendingVolume = true;
    let sent: number;
    do {
      sent = this.volume();
      // A failed call must not leave the loop by an exception, or the flag would stay set and no
      // volume would be sent again. If the slider passes 0.2, 0.5 and 0.8 during the first call,
      // 0.2 is sent and then 0.8.
      await askDesktopHost('setEmbeddedMpvVolume', id, sent).catch(() => undefined);
    } while (sent !== this.volume());
    this.isSendingVolume = false;
  }
}

/**
 * Null stands for what isn't known, and a measured 0, such as no dropped frames, stays 0. Without
 * stats there is no sample at all, even if the picture's size is known.
 */
function streamStatsOf(session: EmbeddedMpvSession | null): PlayerStreamStats | null {
  if (!session?.stats) return null;
  const { stats } = session;
  return {
    width: session.videoWidth ?? null,
    height: session.videoHeight ?? null,
    fps: stats.fps ?? null,
    nominalFps: null,
    streamBitrateBps: null,
    videoBitrateBps: stats.videoBitrateBps ?? null,
    audioBitrateBps: stats.audioBitrateBps ?? null,
    videoCodec: stats.videoCodec ?? null,
    audioCodec: stats.audioCodec ?? null,
    audioChannels: stats.audioChannels ?? null,
    audioSampleRateHz: stats.audioSampleRateHz ?? null,
    container: stats.container ?? null,
    bufferedAheadSeconds: stats.bufferedAheadSeconds ?? null,
    droppedFrames: stats.droppedFrames ?? null,
    totalFrames: null,
  };
}
