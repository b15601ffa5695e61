import { Component, computed, inject, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { injectTranslator } from '~/core/locale/translator';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { hasPlayableFile, isInProgressDownload } from '~/library/downloads/download-status';
import { buildMovieMetadataSnapshot } from '~/library/downloads/metadata-snapshot';
import { fileOf, snapshotOf } from '../season-downloads/download-request';
import type { ShownFilm } from './shown-film';

/** Of the ring around the button: its length is 100. */
const RING_RADIUS = 50 / Math.PI;

/** Downloads a film, shows how far it is, and plays the file. */
@Component({
  selector: 'app-movie-download',
  templateUrl: './movie-download.component.html',
  styleUrl: './movie-download.component.scss',
  host: { style: 'display: contents' },
  imports: [MatIcon, MatTooltip, TranslatePipe],
})
export class MovieDownloadComponent {
  protected readonly downloads = inject(DownloadsService);
  private readonly dialogs = inject(DialogService);
  private readonly notices = inject(NoticesService);
  private readonly translations = inject(TranslateService);
  private readonly translate = injectTranslator();

  readonly film = input.required<ShownFilm>();

  protected readonly radius = RING_RADIUS;
  private readonly content = computed(() => this.film().contentInfo());
  protected readonly isOffered = computed(() => this.downloads.isAvailable() && this.content() !== null);
  private readonly download = computed(() => {
    const content = this.content();
    return content && this.downloads.getDownloadByContent(content.contentXtreamId, content.playlistId, 'vod');
  });
  protected readonly file = computed(() => {
    const download = this.download();
    return hasPlayableFile(download) ? download.filePath : null;
  });
  protected readonly running = computed(() => {
    const download = this.download();
    if (!download || !isInProgressDownload(download)) return null;
    const percent = this.downloads.progressOf(download).totalBytes
      ? Math.min(100, this.downloads.getProgressPercent(download))
      : null;
    const isPaused = download.status === 'paused';
    const label = isPaused
      ? this.translate('DOWNLOADS.RESUME')
      : percent === null
        ? this.translate('DOWNLOADS.STATUS.DOWNLOADING')
        : this.translate('DOWNLOADS.DOWNLOADING_PERCENT', { percent });
    return { id: download.id, isPaused, percent, label };
  });

  protected async start(): Promise<void> {
    const [shown, content] = [this.film().view(), this.content()];
    const playback = await this.film()
      .getPlayback()
      .catch(() => null);
    const { success, error } =
      playback && content
        ? await this.downloads.startDownload({
            playlistId: content.playlistId,
            contentType: 'vod',
            xtreamId: content.contentXtreamId,
            title: shown.title,
            posterUrl: shown.posterUrl || undefined,
            metadataSnapshot: buildMovieMetadataSnapshot(
              snapshotOf(shown, this.translations.currentLang() ?? 'en', playback.place),
            ),
            ...fileOf(playback),
          })
        : { success: false, error: undefined };
    if (success) return;
    const text = this.translate('DOWNLOADS.ACTION_FAILED');
    this.notices.show(error ? `${text}: ${error}` : text, { duration: 4000, error: true });
  }

  protected pauseOrResume({ id, isPaused }: { id: number; isPaused: boolean }): void {
    if (isPaused) {
      void this.downloads.resumeDownload(id);
      return;
    }
    this.dialogs.openConfirmDialog({
      title: this.translate('DOWNLOADS.CANCEL_CONFIRM_TITLE'),
      message: this.translate('DOWNLOADS.CANCEL_CONFIRM_MESSAGE'),
      onConfirm: () => void this.downloads.cancelDownload(id),
    });
  }
}
