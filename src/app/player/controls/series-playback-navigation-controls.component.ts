/*
 * Offers buttons for the previous and next episode and passes requests on as outputs. It holds no
 * state of its own: the parent supplies the navigation state and acts on the requests.
 */
import { Component, computed, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { LabelDirective } from '~/widgets/label.directive';
import type { SeriesNavigationState } from '../controller/hosted-player';

/** Previous and next episode, for an engine that draws its own controls. */
@Component({
  selector: 'app-series-playback-navigation-controls',
  templateUrl: './series-playback-navigation-controls.component.html',
  styleUrl: './series-playback-navigation-controls.component.scss',
  imports: [LabelDirective, MatIcon, MatIconButton, TranslatePipe],
})
export class SeriesPlaybackNavigationControlsComponent {
  readonly navigation = input<SeriesNavigationState | null>();
  readonly previousEpisodeRequested = output();
  readonly nextEpisodeRequested = output();

  /**
   * The comparison with true makes a missing or null navigation state count as not possible, so
   * both directions are off until the parent supplies one.
   */
  protected readonly canPrevious = computed(() => this.navigation()?.canPrevious === true);
  protected readonly canNext = computed(() => this.navigation()?.canNext === true);
}
