/*
 * Shows the picture, facts and plot of one episode and lets the user choose to play it.
 * buildEpisodeInfoDialogData first turns the loose values of the provider into plain texts, which
 * reach the component as the data of the dialog. The template leaves out the picture and the plot
 * where their text is empty. Nothing is played here: the dialog closes with an answer, and its
 * opener has to act on it.
 */
import { Component, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { firstText, toTrimmedString } from '~common/text/loose-values';
import { dayText } from '~/core/text/day-text';
import { describeDuration } from '~/core/text/duration';
import { formatEpisodeCode } from '~/library/positions/series-quick-start';
import { formatRating } from '~/widgets/grid/grid-item';
import { PictureDirective } from '~/widgets/picture.directive';
import { EPISODE_DIALOG_PLAY } from './season-choice';

/** Empty where the provider says nothing. */
export interface EpisodeInfoDialogData {
  /** Such as "S01E05". */
  episodeLabel: string;
  /**
   * When empty, the heading shows the episode label instead.
   */
  title: string;
  plot: string;
  duration: string;
  /**
   * Still the provider's own text; dayText makes it presentable when the facts are built.
   */
  airDate: string;
  thumbnailUrl: string;
  rating: string;
}

/**
 * The season of the episode goes before the fallback key: '2' gives 2, while a missing one gives
 * NaN, which is falsy, and so does 0, so both take the key.
 */
export function buildEpisodeInfoDialogData(
  episode: XtreamEpisode,
  fallbackSeasonKey: string | undefined,
): EpisodeInfoDialogData {
  const info = episode.info ?? {};
  return {
    episodeLabel: formatEpisodeCode(Number(episode.season) || fallbackSeasonKey, episode.episode_num),
    title: toTrimmedString(episode.title),
    plot: firstText(info.plot),
    duration: describeDuration(info.duration, info.duration_secs),
    airDate: firstText(info.releasedate),
    thumbnailUrl: firstText(info.movie_image),
    rating: formatRating(info.rating),
  };
}

/** What is known of an episode. Answers `EPISODE_DIALOG_PLAY` when the user wants to see it. */
@Component({
  selector: 'app-episode-info-dialog',
  template: `
    @if (data.thumbnailUrl && !hasFailed()) {
      <div class="still">
        <img [alt]="data.title" [appPicture]="data.thumbnailUrl" (failed)="hasFailed.set(true)" />
      </div>
    }
    <p class="facts">
      <b>{{ data.episodeLabel }}</b>
      @for (fact of facts; track $index) {
        <span>{{ fact }}</span>
      }
    </p>
    <h2 mat-dialog-title dir="auto">{{ data.title || data.episodeLabel }}</h2>
    @if (data.plot) {
      <mat-dialog-content tabindex="0" dir="auto">{{ data.plot }}</mat-dialog-content>
    }
    <mat-dialog-actions>
      <button matButton mat-dialog-close>{{ 'CLOSE' | translate }}</button>
      <button matButton="filled" [mat-dialog-close]="play">
        <mat-icon>play_arrow</mat-icon>{{ 'XTREAM.PLAY' | translate }}
      </button>
    </mat-dialog-actions>
  `,
  styleUrl: './episode-info-dialog.component.scss',
  imports: [MatButton, MatDialogModule, MatIcon, PictureDirective, TranslatePipe],
})
export class EpisodeInfoDialogComponent {
  /**
   * Must stay above facts, which reads it while the fields are being set up in order.
   */
  protected readonly data = inject<EpisodeInfoDialogData>(MAT_DIALOG_DATA);
  /**
   * Held as a field because the template can reach members of the class but not an imported
   * constant.
   */
  protected readonly play = EPISODE_DIALOG_PLAY;
  /**
   * Stays true once set, which is enough for a dialog that shows a single picture.
   */
  protected readonly hasFailed = signal(false);
  /**
   * Built once, as the data is fixed while the dialog is open. An empty rating stays an empty text
   * through && and is filtered out, so no lone star is shown.
   */
  protected readonly facts = [
    this.data.duration,
    dayText(this.data.airDate),
    this.data.rating && `★ ${this.data.rating}`,
  ].filter((fact) => fact !== '');
}
