/*
 * Puts the player's controls on a page with a plain video element and lets the kind of content be
 * switched. The view's video element and the kind signal go into a SamplePlayer, which serves as
 * the controller, while the other signals hold what the page itself switches or displays.
 */
import { Component, computed, type ElementRef, input, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { PlayerControlsComponent } from '~/player/controls/player-controls.component';
import { SeriesPlaybackNavigationControlsComponent } from '~/player/controls/series-playback-navigation-controls.component';
import { SamplePlayer, type SampleKind } from './sample-player';

const NEXT_EPISODE = { label: 'S01E02', title: 'The other side of the river', progressPercent: 30 };

/** The player's controls over a plain video; its address comes with the page's own, as `?src=`. */
@Component({
  selector: 'app-controls-page',
  templateUrl: './controls-page.component.html',
  styleUrl: './controls-page.component.scss',
  imports: [MatButton, PlayerControlsComponent, SeriesPlaybackNavigationControlsComponent],
})
export class ControlsPageComponent {
  readonly src = input<string>();

  protected readonly kinds: readonly SampleKind[] = ['film', 'episode', 'live'];
  protected readonly kind = signal<SampleKind>('film');
  protected readonly showControls = signal(true);
  protected readonly requests = signal('');
  protected readonly title = { primary: 'The secret life of rivers', secondary: 'River HD' };
  protected readonly chapters = [
    { startSeconds: 0, endSeconds: 30, title: 'Spring' },
    { startSeconds: 30, endSeconds: 95, title: 'Through the gorge' },
  ];
  /**
   * Null for films and live channels, so there is a next episode only while the kind is 'episode'.
   */
  protected readonly upNext = computed(() => (this.kind() === 'episode' ? NEXT_EPISODE : null));

  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');
  /**
   * Passes the kind signal itself, not its value: switching the kind updates the same player, and
   * a new one is made only for another video element. The required query throws if this is read
   * before the view exists.
   */
  protected readonly player = computed(() => new SamplePlayer(this.video().nativeElement, this.kind));
}
