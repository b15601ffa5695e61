/*
 * Gives the player's controls two signals, whether recording is possible and how it stands, and
 * one action that starts or ends it. The request goes to the desktop host, but its outcome is read
 * from the mpv session, and a failure noticed on this side comes before one that the session
 * reports. Besides, it holds on to the guide of the channel that plays and passes the programmes
 * to the app-wide service under the path of the recorded file.
 */
import { computed, effect, inject, linkedSignal, type Signal, signal, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import type { ResolvedPlayback } from '~common/playback-records';
import type { EmbeddedMpvSession } from '~common/players/player-records';
import { redactForLog } from '~common/text/redaction';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { EmbeddedMpvSupportService } from '~/core/bridge/embedded-mpv-support.service';
import { translateHostText } from '~/core/locale/host-text';
import { injectTranslator } from '~/core/locale/translator';
import { SettingsStore } from '~/core/settings/settings.store';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import { selectAllPlaylists } from '~/playlists/store/playlist.selectors';
import type { PlayerRecordingState } from '../../controller/player-controller';
import type { EmbeddedMpv } from '../embedded-mpv';
import { recordingMetadataOf } from './recording-metadata';
import { RunningRecordings } from './running-recordings.service';

/** The host has so long to say what came of it. */
const LONGEST_ANSWER_MS = 5000;

/**
 * Signals and not values, so that an engine can hand over itself before its inputs are set. They
 * are read only when needed.
 */
interface Recorded {
  playback: Signal<ResolvedPlayback>;
  isLive: Signal<boolean>;
  guide: Signal<LiveGuide | null>;
}

/** Starts and ends recordings of what mpv plays in the page. To be made where a component may inject. */
export class EmbeddedMpvRecordingControls {
  private readonly support = inject(EmbeddedMpvSupportService).support;
  private readonly settings = inject(SettingsStore);
  private readonly playlists = inject(Store).selectSignal(selectAllPlaylists);
  private readonly translate = injectTranslator();
  private readonly silence = new RestartableTimer();
  /**
   * True from a request until the call settles. Another `toggle` in the meantime does nothing, so
   * a double click can't start and stop at once.
   */
  private isAsking = false;
  /**
   * What went wrong on this side: a call that was rejected or has had no answer in time. The next
   * `toggle` clears it.
   */
  private readonly failure = signal<string | null>(null);

  /** Of the channel that plays: the page may know already what is on at the next one. */
  private readonly guide = linkedSignal<LiveGuide | null, LiveGuide | null>({
    source: () => this.recorded.guide(),
    // Once a guide is known, only one with the same key replaces it. If A is held and B or null
    // comes in, A stays; if A comes with new programmes, it is taken.
    computation: (guide, before) => {
      const own = before?.value;
      return own && own.archiveContextKey !== guide?.archiveContextKey ? own : guide;
    },
  });

  readonly canRecord = computed(
    () => this.recorded.isLive() && this.support()?.capabilities?.recording === true,
  );
  readonly state = computed((): PlayerRecordingState => {
    const session = this.mpv.session();
    const { active = false, startedAt = '', error } = session?.recording ?? {};
    // Measured up to the last update from the host, not to the clock here: started at 20:00:00 and
    // updated at 20:01:30.5 gives 90 whole seconds. Without a valid date the result is NaN, which
    // passes through `floor` and `max` and becomes 0 by the `||` below. A negative span becomes 0
    // too.
    const seconds = (Date.parse(session?.updatedAt ?? '') - Date.parse(startedAt)) / 1000;
    const failure = this.failure() ?? (error && translateHostText(error, this.translate));
    return {
      active,
      elapsedSeconds: Math.max(0, Math.floor(seconds)) || 0,
      failure: failure ? redactForLog(failure) : null,
    };
  });

  constructor(
    private readonly mpv: EmbeddedMpv,
    private readonly recorded: Recorded,
  ) {
    void inject(EmbeddedMpvSupportService).ensureLoaded();
    const recordings = inject(RunningRecordings);
    // Computed on its own, so that the effect below reruns when the path changes and not with
    // every update of the session.
    const file = computed(() => {
      const { active, targetPath } = this.mpv.session()?.recording ?? {};
      return active ? targetPath : undefined;
    });
    effect(() => {
      const [path, guide] = [file(), this.guide()];
      if (path && guide) untracked(() => recordings.note(path, guide.programs));
    });
  }

  async toggle(): Promise<void> {
    const session = this.mpv.session();
    if (!session || this.isAsking) return;
    const { active } = session.recording;
    // Settled before the request, since `active` may have changed by the time the message is
    // needed.
    const failure = this.translate(`EMBEDDED_MPV.PLAYER.RECORDING_FAILED_TO_${active ? 'STOP' : 'START'}`);
    this.isAsking = true;
    this.failure.set(null);
    // Only shows the message and doesn't give up the call: `isAsking` stays true until it settles,
    // and a late success clears the message again.
    this.silence.start(LONGEST_ANSWER_MS, () => this.failure.set(failure));
    try {
      // What came of it shows in the session, also what went wrong.
      await (active ? askDesktopHost('stopEmbeddedMpvRecording', session.id) : this.start(session));
      this.failure.set(null);
    } catch {
      this.failure.set(failure);
    } finally {
      // Must stop on success and failure alike, or it would still report a failure after the
      // answer.
      this.silence.stop();
      this.isAsking = false;
    }
  }

  private start({ id }: EmbeddedMpvSession): Promise<unknown> {
    const playback = this.recorded.playback();
    return askDesktopHost('startEmbeddedMpvRecording', id, {
      directory: this.settings.recordingFolder().trim(),
      title: playback.title,
      metadata: recordingMetadataOf({
        playback,
        guide: this.guide(),
        playlist: this.playlists().find(({ _id }) => _id === playback.place?.playlistId),
        offsetMinutes: this.settings.resolvedEpgOffsetMinutes(),
      }),
    });
  }
}
