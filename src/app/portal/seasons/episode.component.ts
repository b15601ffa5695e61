import { Component, computed, input, output, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { ProgressCapsuleComponent } from '~/widgets/cards/progress-capsule.component';
import { PictureDirective } from '~/widgets/picture.directive';
import type { EpisodeDownloadPresentation } from '../season-downloads/episode-download-presentation';
import type { ShownEpisode } from './episode-state';

/** An episode of the season panel: a card in its grid, a row in its list. All of it plays but its own buttons. */
@Component({
  selector: 'app-episode',
  templateUrl: './episode.component.html',
  styleUrl: './episode.component.scss',
  host: {
    '[class.row]': "layout() === 'list'",
    '[class.watched]': 'episode().isWatched',
    '[class.begun]': "episode().isBegun || episode().playState !== 'idle'",
    '[class.busy]': "episode().playState !== 'idle'",
    '[attr.data-episode-id]': 'episode().id',
  },
  imports: [MatIcon, MatProgressSpinner, PictureDirective, ProgressCapsuleComponent, TranslatePipe],
})
export class EpisodeComponent {
  readonly episode = input.required<ShownEpisode>();
  readonly layout = input<'grid' | 'list'>('grid');
  /** Without pictures a row shows its number in their place. */
  readonly showsPicture = input(true);

  readonly tabIndex = input<number | null>(null);
  /** Absent where nothing is to be downloaded. */
  readonly download = input<EpisodeDownloadPresentation>();

  readonly played = output();
  readonly infoRequested = output();
  readonly watchedToggled = output();
  readonly downloadClicked = output();

  protected readonly failedPicture = signal<string | null>(null);
  protected readonly picture = computed(() => {
    const { picture } = this.episode();
    return picture === this.failedPicture() ? null : picture;
  });
}
