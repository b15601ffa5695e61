import { Component, computed, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import type { ExternalSessionButtonState } from '~/library/positions/external-session-button';
import { formatPlaybackTime } from '~/player/controls/player-labels';

/** The buttons of a film: play or resume, favourite, watched. Others are its content, with the classes of the detail frame. */
@Component({
  selector: 'app-movie-actions',
  templateUrl: './movie-actions.component.html',
  host: { style: 'display: contents' },
  imports: [MatIcon, MatTooltip, TranslatePipe],
})
export class MovieActionsComponent {
  /** Where the film goes on, in seconds. Without it the film begins at its start. */
  readonly resumeSeconds = input<number | null>();
  /** What mpv or VLC does with the film. */
  readonly external = input.required<ExternalSessionButtonState>();
  readonly isFavorite = input(false);
  readonly isWatched = input(false);
  readonly canToggleWatched = input(true);

  /** Also to stop the other player. */
  readonly primaryClicked = output();
  readonly restartClicked = output();
  /** What it is to be now, as for the next one. */
  readonly favoriteToggled = output<boolean>();
  readonly watchedToggled = output<boolean>();

  protected readonly resumeText = computed(() => {
    const seconds = this.resumeSeconds() ?? 0;
    return seconds > 0 ? formatPlaybackTime(seconds) : null;
  });
}
