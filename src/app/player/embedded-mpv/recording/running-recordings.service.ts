/*
 * Follows the app-wide list of recordings in an effect: those that run get the programmes shown
 * since they began, and those that have stopped running are announced once. The programmes come
 * through `note` from whoever plays the channel and are kept by file path, so they outlast that
 * player. The number of active recordings decides whether the computer is kept awake and whether
 * closing the window needs a question first. All of this is set up in the constructor, so it works
 * only once something has injected the service.
 */
import { effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { RecordingItem } from '~common/downloads/recording';
import type { EpgProgram } from '~common/guide-records';
import { DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { recordedPrograms } from '~/core/epg/epg-entries';
import { translateHostText } from '~/core/locale/host-text';
import { injectTranslator } from '~/core/locale/translator';
import { PlaybackKeepAwakeService } from '~/core/playback-keep-awake.service';
import { hasSameContent } from '~/core/same-content';
import { SettingsStore } from '~/core/settings/settings.store';
import { clockSignal } from '~/core/timing/clock-signal';
import { UnloadGuardService } from '~/core/unload-guard.service';
import { RecordingsService } from '~/library/downloads/recordings.service';

/**
 * Sees to recordings as long as they run, watched or not: keeps with each what is on, asks before the window closes over
 * it, and says where it was saved, however it has ended.
 */
@Injectable({ providedIn: 'root' })
export class RunningRecordings {
  private readonly recordings = inject(RecordingsService);
  private readonly settings = inject(SettingsStore);
  private readonly notices = inject(NoticesService);
  private readonly dialogs = inject(DialogService);
  private readonly translate = injectTranslator();
  /**
   * Read within the effect, so that time alone reruns it and a programme is added when it begins.
   */
  private readonly clock = clockSignal();
  /** By the file. */
  private readonly guides = signal<ReadonlyMap<string, readonly EpgProgram[]>>(new Map());
  /**
   * Recordings seen running by this service. Without it, those that had already ended when the
   * list was loaded would be announced as well.
   */
  private readonly running = new Set<number>();

  constructor() {
    effect(() => {
      for (const item of this.recordings.recordings()) {
        // Runs tracked, unlike `tellEnd`: the noted guides, the offset and the clock must rerun
        // the effect too.
        if (item.status === 'recording') this.keepPrograms(item);
        else if (this.running.has(item.id)) untracked(() => this.tellEnd(item));
      }
    });
    const keepAwake = inject(PlaybackKeepAwakeService);
    effect(() => keepAwake.setRecording(this.recordings.activeCount() > 0));
    inject(UnloadGuardService).guard({
      isThere: () => this.recordings.activeCount() > 0,
      confirmLoss: () => this.confirmEnd(),
    });
  }

  /** To be called with the programmes of a channel while it is recorded, whenever they change. */
  note(filePath: string, programs: readonly EpgProgram[]): void {
    // An empty guide is ignored, so that what is known of the file stays. The map is copied
    // because a signal set to the same object tells nobody.
    if (programs.length > 0) this.guides.update((guides) => new Map(guides).set(filePath, programs));
  }

  private keepPrograms({ id, filePath, startedAt, programs }: RecordingItem): void {
    this.running.add(id);
    const guide = this.guides().get(filePath) ?? [];
    const offset = this.settings.resolvedEpgOffsetMinutes();
    // Spans from the start of the recording to now: begun at 20:50, it has by 21:01 both the
    // programme of 20:00 and that of 21:00.
    const recorded = recordedPrograms(guide, Date.parse(startedAt), this.clock(), offset);
    // Saving can change the list and so rerun the effect; the comparison ends that circle. An
    // empty result doesn't overwrite programmes saved before.
    if (recorded.length > 0 && !hasSameContent(recorded, programs))
      void this.recordings.updatePrograms(filePath, recorded);
  }

  /** Ends them all, so that they are complete. */
  private async confirmEnd(): Promise<boolean> {
    // Taken before the question, so exactly the recordings it names are stopped.
    const running = this.recordings.recordings().filter(({ status }) => status === 'recording');
    const mayEnd = await new Promise<boolean>((answer) =>
      this.dialogs.openConfirmDialog({
        title: this.translate('DOWNLOADS.RECORDING_NOW'),
        message: running.map(({ programTitle, channelName }) => programTitle || channelName).join(', '),
        confirmLabel: 'DOWNLOADS.STOP_RECORDING',
        cancelLabel: 'CANCEL',
        onConfirm: () => answer(true),
        onCancel: () => answer(false),
      }),
    );
    if (!mayEnd) return false;
    // If one stop is rejected, so is the whole answer; true comes only after all have been
    // stopped.
    await Promise.all(running.map(({ id }) => this.recordings.stopRecording(id)));
    // Brings the list up to date with how they ended.
    await this.recordings.loadRecordings();
    return true;
  }

  private tellEnd({ id, status, filePath: path, errorMessage = '' }: RecordingItem): void {
    // Forgotten first, so that later changes of the same item bring no second notice.
    this.running.delete(id);
    const reason = translateHostText(errorMessage, this.translate);
    const end = {
      recording: [],
      completed: [this.translate('EMBEDDED_MPV.PLAYER.SAVED_TO', { path })],
      interrupted: [reason, this.translate('EMBEDDED_MPV.PLAYER.SAVED_TO', { path })],
      failed: [this.translate('EMBEDDED_MPV.PLAYER.RECORDING_FAILED'), reason],
    }[status];
    // Drops empty parts, so that an end without a reason leaves no stray separator.
    const text = end.filter(Boolean).join(' · ');
    this.notices.show(text, { duration: 5000, error: status !== 'completed' });
  }
}
