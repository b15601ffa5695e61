import { effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { RecordingItem } from '~common/downloads/recording';
import type { EpgProgram } from '~common/guide-records';
import { NoticesService } from '~/core/dialogs/notices.service';
import { recordedPrograms } from '~/core/epg/epg-entries';
import { injectTranslator } from '~/core/locale/translator';
import { hasSameContent } from '~/core/same-content';
import { SettingsStore } from '~/core/settings/settings.store';
import { clockSignal } from '~/core/timing/clock-signal';
import { RecordingsService } from '~/library/downloads/recordings.service';

/** Keeps with each recording what is on while it runs, and says where it was saved, however it has ended. */
@Injectable({ providedIn: 'root' })
export class RunningRecordings {
  private readonly recordings = inject(RecordingsService);
  private readonly settings = inject(SettingsStore);
  private readonly notices = inject(NoticesService);
  private readonly translate = injectTranslator();
  private readonly clock = clockSignal();
  /** By the file. */
  private readonly guides = signal<ReadonlyMap<string, readonly EpgProgram[]>>(new Map());
  private readonly running = new Set<number>();

  constructor() {
    effect(() => {
      for (const item of this.recordings.recordings()) {
        if (item.status === 'recording') this.keepPrograms(item);
        else if (this.running.has(item.id)) untracked(() => this.tellEnd(item));
      }
    });
  }

  /** To be called with the programmes of a channel while it is recorded, whenever they change. */
  note(filePath: string, programs: readonly EpgProgram[]): void {
    if (programs.length > 0) this.guides.update((guides) => new Map(guides).set(filePath, programs));
  }

  private keepPrograms({ id, filePath, startedAt, programs }: RecordingItem): void {
    this.running.add(id);
    const guide = this.guides().get(filePath) ?? [];
    const offset = this.settings.resolvedEpgOffsetMinutes();
    const recorded = recordedPrograms(guide, Date.parse(startedAt), this.clock(), offset);
    if (recorded.length > 0 && !hasSameContent(recorded, programs))
      void this.recordings.updatePrograms(filePath, recorded);
  }

  private tellEnd({ id, status, filePath: path, errorMessage }: RecordingItem): void {
    this.running.delete(id);
    const end = {
      recording: [],
      completed: [this.translate('EMBEDDED_MPV.PLAYER.SAVED_TO', { path })],
      interrupted: [errorMessage, this.translate('EMBEDDED_MPV.PLAYER.SAVED_TO', { path })],
      failed: [this.translate('EMBEDDED_MPV.PLAYER.RECORDING_FAILED'), errorMessage],
    }[status];
    const text = end.filter(Boolean).join(' · ');
    this.notices.show(text, { duration: 5000, error: status !== 'completed' });
  }
}
