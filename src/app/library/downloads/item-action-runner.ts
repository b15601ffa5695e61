import { inject, signal } from '@angular/core';
import type { DownloadActionResult } from '~common/downloads/download';
import { DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { injectTranslator } from '~/core/locale/translator';

/** `ignored`: nothing was done, or only a question asked. `file-missing`: there is no file to play or show. */
export type DownloadActionOutcome = 'ignored' | 'success' | 'failed' | 'file-missing';

interface RunOptions {
  /** Says what went wrong; else a general notice does, with the error. */
  onFailure?: (answer: DownloadActionResult) => void;
}

/** Runs one action for each item at a time, and says when it failed. Made where dependencies can be injected. */
export class ItemActionRunner {
  private readonly notices = inject(NoticesService);
  private readonly dialogs = inject(DialogService);
  private readonly translate = injectTranslator();
  private readonly pending = signal<ReadonlySet<number>>(new Set());
  readonly pendingIds = this.pending.asReadonly();

  async run(
    id: number,
    action: () => Promise<DownloadActionResult>,
    { onFailure = ({ error }) => this.showActionError(error) }: RunOptions = {},
  ): Promise<DownloadActionOutcome> {
    if (this.pending().has(id)) return 'ignored';
    this.pending.update((ids) => new Set(ids).add(id));
    try {
      const answer = await action().catch(failureOf);
      if (answer.success) return 'success';
      onFailure(answer);
      return answer.reason === 'file-missing' ? answer.reason : 'failed';
    } finally {
      this.pending.update((ids) => new Set([...ids].filter((one) => one !== id)));
    }
  }

  /** Plays or shows a file. */
  async runWithFile(
    { id, filePath }: { id: number; filePath?: string },
    action: (path: string) => Promise<DownloadActionResult>,
  ): Promise<DownloadActionOutcome> {
    if (this.pending().has(id)) return 'ignored';
    if (!filePath) {
      this.show('DOWNLOADS.FILE_NOT_FOUND', 3000);
      return 'file-missing';
    }
    return this.run(id, () => action(filePath), {
      onFailure: ({ reason }) =>
        this.show(
          reason === 'file-missing' ? 'DOWNLOADS.FILE_NOT_FOUND' : 'DOWNLOADS.FILE_ACTION_ERROR',
          3000,
        ),
    });
  }

  /** The texts are keys. */
  confirm(title: string, message: string, confirmLabel: string | undefined, onConfirm: () => void): void {
    this.dialogs.openConfirmDialog({
      title: this.translate(title),
      message: this.translate(message),
      confirmLabel,
      onConfirm,
    });
  }

  showActionError(detail?: string): void {
    const text = this.translate('DOWNLOADS.ACTION_FAILED');
    this.show(detail ? `${text}: ${detail}` : text, 4000);
  }

  show(key: string, duration: number): void {
    this.notices.show(key, { duration, atStart: true });
  }
}

export function failureOf(reason: unknown): DownloadActionResult {
  return { success: false, error: reason instanceof Error ? reason.message : String(reason) };
}
