/*
 * Carries out the actions of a download and reports how each one ended. Work on an item goes
 * through one runner under the item's id, and the runner's pending ids are exposed so that callers
 * can hold back a second action. Cancelling and removing only open a question, and the work starts
 * from its confirm callback. Clearing finished entries belongs to no single item, so it has its
 * own flag instead of a pending id.
 */
import { inject, Injectable, signal } from '@angular/core';
import type { DownloadActionResult, DownloadItem } from '~common/downloads/download';
import { DownloadsService } from '~/library/downloads/downloads.service';
import {
  type DownloadActionOutcome,
  failureOf,
  ItemActionRunner,
} from '~/library/downloads/item-action-runner';
import { StreamAddressCopies } from '~/library/parental-lock/stream-address-copies.service';

export type DownloadActionType =
  | 'cancel'
  | 'pause'
  | 'resume'
  | 'restart'
  | 'retry'
  | 'redownload'
  | 'remove'
  | 'copy-url'
  | 'play'
  | 'reveal';

export interface DownloadActionRequest {
  type: DownloadActionType;
  item: DownloadItem;
}

/** What the buttons of a download do. */
@Injectable()
export class DownloadActionsService {
  private readonly downloads = inject(DownloadsService);
  private readonly addresses = inject(StreamAddressCopies);
  private readonly runner = new ItemActionRunner();
  private readonly clearing = signal(false);
  readonly pendingIds = this.runner.pendingIds;
  readonly isClearing = this.clearing.asReadonly();

  async run({ type, item }: DownloadActionRequest): Promise<DownloadActionOutcome> {
    const { downloads, runner } = this;
    const { id } = item;
    // Runs a method of the downloads service under the item's id. The method is handed over
    // unbound, so `call` has to give it back its `this`.
    const transfer = (
      action: (id: number) => Promise<DownloadActionResult>,
    ): Promise<DownloadActionOutcome> => runner.run(id, () => action.call(downloads, id));
    switch (type) {
      case 'cancel':
        if (!this.pendingIds().has(id)) {
          runner.confirm(
            'DOWNLOADS.CANCEL_CONFIRM_TITLE',
            'DOWNLOADS.CANCEL_CONFIRM_MESSAGE',
            undefined,
            () => void transfer(downloads.cancelDownload),
          );
        }
        // Returned at once, whether or not a question was opened, so the caller does not learn how
        // a confirmed cancel ends.
        return 'ignored';
      case 'pause':
        return transfer(downloads.pauseDownload);
      case 'resume':
      case 'restart':
        return transfer(downloads.resumeDownload);
      case 'retry':
        return transfer(downloads.retryDownload);
      case 'redownload':
        return transfer(downloads.redownloadMissing);
      case 'play':
        return runner.runWithFile(item, (path) => downloads.playDownload(path));
      case 'reveal':
        return runner.runWithFile(item, (path) => downloads.revealFile(path));
      case 'copy-url':
        return runner.run(id, () => this.copyAddress(item), {
          onFailure: () => runner.show('DOWNLOADS.URL_COPY_FAILED', 3000),
        });
      case 'remove':
        if (!this.pendingIds().has(id)) {
          // Only the wording depends on the status; both questions lead to the same removal.
          const [title, message] =
            item.status === 'completed'
              ? ['DOWNLOADS.REMOVE_COMPLETED_DIALOG.TITLE', 'DOWNLOADS.REMOVE_COMPLETED_DIALOG.MESSAGE']
              : ['DOWNLOADS.REMOVE_PARTIAL_DIALOG.TITLE', 'DOWNLOADS.REMOVE_PARTIAL_DIALOG.MESSAGE'];
          const remove = (): Promise<unknown> => transfer(downloads.removeDownload);
          runner.confirm(title, message, 'DOWNLOADS.REMOVE_FROM_MANAGER', () => void remove());
        }
        return 'ignored';
    }
  }

  /** Asks first. Without a source it is about those of all. */
  clearFinished(playlistId?: string): void {
    this.runner.confirm(
      'DOWNLOADS.CLEAR_FINISHED_DIALOG.TITLE',
      'DOWNLOADS.CLEAR_FINISHED_DIALOG.MESSAGE',
      'DOWNLOADS.CLEAR_FINISHED',
      () => void this.clear(playlistId),
    );
  }

  showActionError(detail?: string): void {
    this.runner.showActionError(detail);
  }

  showMessage(key: string, duration: number): void {
    this.runner.show(key, duration);
  }

  private async clear(playlistId?: string): Promise<void> {
    // Works because the flag is set before the first await: a second call finds it true and ends
    // here.
    if (this.clearing()) return;
    this.clearing.set(true);
    // failureOf turns a rejection into a result, so the flag is reset after a failure as well.
    // Otherwise isClearing would stay true and later calls would be dropped.
    const { success, error } = await this.downloads.clearCompleted(playlistId).catch(failureOf);
    this.clearing.set(false);
    if (!success) this.showActionError(error);
  }

  private async copyAddress({ url, playlistId }: DownloadItem): Promise<DownloadActionResult> {
    const outcome = await this.addresses.copy(url, playlistId);
    if (outcome === 'copied') this.runner.show('DOWNLOADS.URL_COPIED', 2000);
    // Only 'failed' is a failure. 'refused' passes as a success without a notice from here.
    return { success: outcome !== 'failed' };
  }
}
