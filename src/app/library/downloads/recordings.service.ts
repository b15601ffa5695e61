import { computed, inject, Injectable, signal } from '@angular/core';
import type { DesktopOperations } from '~common/bridge/desktop-bridge';
import type { DownloadActionResult } from '~common/downloads/download';
import type { RecordingItem, RecordingProgram } from '~common/downloads/recording';
import { readText } from '~common/portals/fields';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { isLockedLibraryItem } from '../parental-lock/item-lock';
import { ParentalLockService } from '../parental-lock/parental-lock.service';
import { answerOf } from './host-answer';
import { ListLoadState } from './list-load-state';

type Operation = Extract<keyof DesktopOperations, `recordings${string}`>;

/** The desktop host's recordings. Without a host, or when it fails, the answers say so; nothing rejects. */
@Injectable({ providedIn: 'root' })
export class RecordingsService {
  private readonly logger = createLogger('RecordingsService');
  private readonly runtime = inject(RuntimeService);
  private readonly translate = injectTranslator();
  private readonly lock = inject(ParentalLockService);
  private readonly all = signal<readonly RecordingItem[]>([]);
  private readonly loadState = new ListLoadState();

  readonly isAvailable = computed(() => this.runtime.supportsRecordings);
  /** All but those that the parental lock withholds. */
  readonly recordings = computed(() =>
    this.all().filter(({ place }) => !place || !isLockedLibraryItem(this.lock, place)),
  );
  readonly isLoadingRecordings = this.loadState.isLoading;
  readonly hasAuthoritativeRecordingList = this.loadState.hasAuthoritativeList;
  readonly hasRecordings = computed(() => this.recordings().length > 0);
  readonly activeCount = computed(
    () => this.recordings().filter(({ status }) => status === 'recording').length,
  );

  constructor() {
    if (!this.isAvailable()) return;
    followHost('onRecordingsUpdate', () => void this.loadRecordings());
    void this.loadRecordings();
  }

  async loadRecordings(): Promise<void> {
    if (!this.isAvailable()) return;
    await this.loadState.run(async () => {
      try {
        const items = await askDesktopHost('recordingsGetList');
        // Earlier versions stored names as providers send them.
        for (const item of items) item.channelName = readText(item.channelName);
        this.all.set(items);
      } catch (error) {
        this.logger.error('Error loading recordings:', error);
        throw error;
      }
    });
  }

  stopRecording(id: number): Promise<DownloadActionResult> {
    return this.ask('recordingsStop', id);
  }

  /** The list is without it when this answers. */
  async removeRecording(id: number): Promise<DownloadActionResult> {
    const answer = await this.ask('recordingsRemove', id);
    if (answer.success) await this.loadRecordings();
    return answer;
  }

  updatePrograms(targetPath: string, programs: RecordingProgram[]): Promise<DownloadActionResult> {
    return this.ask('recordingsUpdatePrograms', targetPath, programs);
  }

  playFile(filePath: string): Promise<DownloadActionResult> {
    return this.openFile('recordingsPlayFile', filePath);
  }

  revealFile(filePath: string): Promise<DownloadActionResult> {
    return this.openFile('recordingsRevealFile', filePath);
  }

  /** When this fails, the list knows already whether the file is gone. */
  private async openFile(name: Operation, filePath: string): Promise<DownloadActionResult> {
    const answer = await this.ask(name, filePath);
    if (!answer.success) await this.loadRecordings();
    return answer;
  }

  private async ask<Name extends Operation>(
    name: Name,
    ...args: Parameters<DesktopOperations[Name]>
  ): Promise<DownloadActionResult> {
    return answerOf(
      () => askDesktopHost(name, ...args) as Promise<DownloadActionResult>,
      name,
      this.logger,
      this.translate,
    );
  }
}
