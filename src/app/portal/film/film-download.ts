/*
 * Starts, follows, pauses into and ends the download of the film that a page shows. The content
 * numbers of the current film find its entry in the downloads service, and the finished and the
 * running state are both derived from that entry, so they move on with the page to another film. A
 * new download first fetches a playback of its own, while actions on an existing entry go through
 * one shared runner.
 */
import { computed, inject, type Signal } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { DownloadActionResult, DownloadItem } from '~common/downloads/download';
import { DialogService } from '~/core/dialogs/dialog.service';
import { injectTranslator } from '~/core/locale/translator';
import { hasPlayableFile, isInProgressDownload } from '~/library/downloads/download-status';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { failureOf, ItemActionRunner } from '~/library/downloads/item-action-runner';
import { buildMovieMetadataSnapshot } from '~/library/downloads/metadata-snapshot';
import { fileOf, snapshotOf } from '../season-downloads/download-request';
import type { ShownFilm } from './shown-film';

/** The download of the film on a page. To be made where a component may inject. */
export class FilmDownload {
  private readonly downloads = inject(DownloadsService);
  private readonly dialogs = inject(DialogService);
  private readonly translations = inject(TranslateService);
  private readonly translate = injectTranslator();
  private readonly actions = new ItemActionRunner();

  /**
   * The film may only be read inside a computed here, because field initialisers can run before
   * the constructor parameter is assigned.
   */
  private readonly content = computed(() => this.film().contentInfo());
  private readonly item = computed(() => {
    const content = this.content();
    // The type has to match the contentType that request() hands over, or a started download would
    // not be found again.
    return content && this.downloads.getDownloadByContent(content.contentXtreamId, content.playlistId, 'vod');
  });
  /** Without a number the film can't be told apart from others. */
  readonly isOffered = computed(() => this.downloads.isAvailable() && this.content() !== null);
  /** The finished one, as long as its file is there. */
  readonly finished = computed(() => {
    const item = this.item();
    return hasPlayableFile(item) ? item : null;
  });
  /**
   * Null unless the download is in progress, so the status here is one of those that can still be
   * resumed or cancelled.
   */
  readonly running = computed(() => {
    const item = this.item();
    if (!item || !isInProgressDownload(item)) return null;
    const { id, status } = item;
    // Without a total there is nothing to take a percentage of, so percent becomes null and the
    // label does without a number. A paused or queued download is not put to this test.
    const isOfUnknownSize = status === 'downloading' && !this.downloads.progressOf(item).totalBytes;
    // Capped, so that a computed 103 shows as 100.
    const percent = isOfUnknownSize ? null : Math.min(100, this.downloads.getProgressPercent(item));
    // For a paused download the label names what a press does, in line with cancelOrResume().
    // Otherwise it names the state, such as the text for 42 percent.
    const label = ((): string => {
      if (status === 'paused') return this.translate('DOWNLOADS.RESUME');
      if (status === 'queued') return this.translate('DOWNLOADS.STATUS.QUEUED');
      return percent === null
        ? this.translate('DOWNLOADS.STATUS.DOWNLOADING')
        : this.translate('DOWNLOADS.DOWNLOADING_PERCENT', { percent });
    })();
    return { id, status, percent, label };
  });

  constructor(private readonly film: Signal<ShownFilm>) {}

  /** At a new address, also when one has failed before. */
  async start(): Promise<void> {
    // A thrown error is brought into the shape of a refused result, so both end in the same
    // message.
    const { success, error } = await this.request().catch(failureOf);
    if (!success) this.actions.showActionError(error);
  }

  async play(): Promise<void> {
    await this.withFile((path) => this.downloads.playDownload(path));
  }

  async showInFolder(): Promise<void> {
    await this.withFile((path) => this.downloads.revealFile(path));
  }

  /**
   * Resumes at once but asks before cancelling. It works with the id handed in, so the right
   * download is cancelled even if the page shows another film by the time the user confirms.
   */
  cancelOrResume({ id, status }: Pick<DownloadItem, 'id' | 'status'>): void {
    if (status === 'paused') {
      void this.actions.run(id, () => this.downloads.resumeDownload(id));
      return;
    }
    this.dialogs.openConfirmDialog({
      title: this.translate('DOWNLOADS.CANCEL_CONFIRM_TITLE'),
      message: this.translate('DOWNLOADS.CANCEL_CONFIRM_MESSAGE'),
      onConfirm: () => void this.actions.run(id, () => this.downloads.cancelDownload(id)),
    });
  }

  private async request(): Promise<DownloadActionResult> {
    // Read before the wait below. The page may have gone on to another film when the playback
    // arrives, and title and numbers must stay those of the film that was asked for.
    const [shown, content] = [this.film().view(), this.content()];
    const playback = await this.film().getPlayback('download');
    // Carries no error, so start() shows its message without a specific reason.
    if (!playback || !content) return { success: false };
    const { playlistId, contentXtreamId: xtreamId } = content;
    const language = this.translations.currentLang() ?? 'en';
    // An empty poster address is passed as undefined. The fields of fileOf() come last and so win
    // over earlier ones of the same name.
    return this.downloads.startDownload({
      playlistId,
      contentType: 'vod',
      xtreamId,
      title: shown.title,
      posterUrl: shown.posterUrl || undefined,
      metadataSnapshot: buildMovieMetadataSnapshot(snapshotOf(shown, language, playback.place)),
      ...fileOf(playback),
    });
  }

  /**
   * Without a finished file nothing happens, so play() and showInFolder() need no check by the
   * caller.
   */
  private async withFile(action: (path: string) => Promise<DownloadActionResult>): Promise<void> {
    const item: DownloadItem | null = this.finished();
    if (item) await this.actions.runWithFile(item, action);
  }
}
