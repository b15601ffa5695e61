import { Component, computed, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { formatPlaybackTime } from '~/player/controls/player-labels';
import { LabelDirective } from '~/widgets/label.directive';
import type { FilmDownload } from './film-download';
import type { FilmPlayer } from './film-player';

/** The buttons of a film: play or resume, favourite, watched. Others are its content, with the classes of the detail frame. */
@Component({
  selector: 'app-movie-actions',
  templateUrl: './movie-actions.component.html',
  host: { style: 'display: contents' },
  imports: [LabelDirective, MatIcon, TranslatePipe],
})
export class MovieActionsComponent {
  readonly player = input.required<FilmPlayer>();
  /** Its file goes before the stream. */
  readonly download = input<FilmDownload | null>(null);
  readonly isFavorite = input(false);

  /** What it is to be now. */
  readonly favoriteToggled = output<boolean>();

  protected readonly resumeText = computed(() => {
    const seconds = this.player().resumeSeconds() ?? 0;
    return seconds > 0 ? formatPlaybackTime(seconds) : null;
  });
  /** While no other player has the film. */
  protected readonly isLocal = computed(
    () => this.player().external.buttonState() === 'idle' && !!this.download()?.finished(),
  );

  protected onPrimaryAction(): void {
    if (this.isLocal()) void this.download()?.play();
    else if (this.player().external.isStopAction()) void this.player().stopWindow();
    else void this.player().resume();
  }
}
