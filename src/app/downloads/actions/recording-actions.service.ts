/*
 * Carries out the actions of a recording, with one runner that keeps track of the items being
 * worked on. Stopping and removing run under the recording's id, while playing and revealing get a
 * file path from the runner. Removing asks first, and its work starts only from the confirm
 * callback.
 */
import { inject, Injectable } from '@angular/core';
import type { RecordingItem } from '~common/downloads/recording';
import { RecordingsService } from '~/library/downloads/recordings.service';
import { type DownloadActionOutcome, ItemActionRunner } from '~/library/downloads/item-action-runner';

export type RecordingActionType = 'stop' | 'remove' | 'play' | 'reveal';

export interface RecordingActionRequest {
  type: RecordingActionType;
  item: RecordingItem;
}

/** What the buttons of a recording do. */
@Injectable()
export class RecordingActionsService {
  private readonly recordings = inject(RecordingsService);
  private readonly runner = new ItemActionRunner();
  readonly pendingIds = this.runner.pendingIds;

  async run({ type, item }: RecordingActionRequest): Promise<DownloadActionOutcome> {
    const { recordings, runner } = this;
    const { id } = item;
    switch (type) {
      case 'stop':
        return runner.run(id, () => recordings.stopRecording(id));
      case 'play':
        return runner.runWithFile(item, (path) => recordings.playFile(path));
      case 'reveal':
        return runner.runWithFile(item, (path) => recordings.revealFile(path));
      case 'remove':
        // No question is opened while another action on this recording is under way.
        if (!this.pendingIds().has(id)) {
          const remove = (): Promise<unknown> => runner.run(id, () => recordings.removeRecording(id));
          runner.confirm(
            'DOWNLOADS.REMOVE_RECORDING_DIALOG.TITLE',
            'DOWNLOADS.REMOVE_RECORDING_DIALOG.MESSAGE',
            'DOWNLOADS.REMOVE_FROM_MANAGER',
            () => void remove(),
          );
        }
        // The answer comes before the user has decided, so it says nothing about the removal
        // itself.
        return 'ignored';
    }
  }
}
