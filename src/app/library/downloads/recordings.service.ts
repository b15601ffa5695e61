/*
 * Keeps the list of recordings in step with the desktop host and passes actions on to it. The
 * constructor starts the first read and follows the host's updates, each of which triggers a new
 * read of the whole list. Loading state, the visible list and the calls behind the actions come
 * from the base class, for which this class supplies the read.
 */
import { computed, inject, Injectable } from '@angular/core';
import type { DownloadActionResult } from '~common/downloads/download';
import type { RecordingItem, RecordingProgram } from '~common/downloads/recording';
import { readText } from '~common/portals/fields';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { HostFiles } from './host-files';

/** The desktop host's recordings. */
@Injectable({ providedIn: 'root' })
export class RecordingsService extends HostFiles<RecordingItem> {
  private readonly runtime = inject(RuntimeService);

  readonly isAvailable = computed(() => this.runtime.supportsRecordings);
  readonly recordings = this.shown;
  readonly isLoadingRecordings = this.loadState.isLoading;
  readonly hasAuthoritativeRecordingList = this.loadState.hasAuthoritativeList;
  readonly hasRecordings = computed(() => this.recordings().length > 0);
  /**
   * Counts what is shown, so a running recording that the parental lock withholds is not included.
   */
  readonly activeCount = computed(
    () => this.recordings().filter(({ status }) => status === 'recording').length,
  );

  constructor() {
    super();
    // Where recordings are not supported, the host is neither followed nor asked on creation.
    if (!this.isAvailable()) return;
    followHost('onRecordingsUpdate', () => void this.loadRecordings());
    void this.loadRecordings();
  }

  loadRecordings(): Promise<void> {
    return this.load();
  }

  /**
   * Names are normalised here, in place on the items just received, so whatever uses the list gets
   * them as plain text.
   */
  protected async read(): Promise<RecordingItem[]> {
    const items = await askDesktopHost('recordingsGetList');
    // Earlier versions stored names as providers send them.
    for (const item of items) item.channelName = readText(item.channelName);
    return items;
  }

  stopRecording(id: number): Promise<DownloadActionResult> {
    return this.ask('recordingsStop', id);
  }

  /** The list is without it when this answers. */
  async removeRecording(id: number): Promise<DownloadActionResult> {
    // A refused removal skips the reload. The answer handed back is the one for the removal, given
    // only after the reload has ended.
    const answer = await this.ask('recordingsRemove', id);
    if (answer.success) await this.loadRecordings();
    return answer;
  }

  /**
   * Addresses the recording by its path, where stopping and removing go by id.
   */
  updatePrograms(targetPath: string, programs: RecordingProgram[]): Promise<DownloadActionResult> {
    return this.ask('recordingsUpdatePrograms', targetPath, programs);
  }

  playFile(filePath: string): Promise<DownloadActionResult> {
    return this.openFile('recordingsPlayFile', filePath);
  }

  revealFile(filePath: string): Promise<DownloadActionResult> {
    return this.openFile('recordingsRevealFile', filePath);
  }
}
