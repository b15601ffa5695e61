/*
 * Chooses by the engine's hasSharedControls between the full shared controls and mere episode
 * navigation. What they show is read from the engine, and requests for another episode leave
 * through the engine's own outputs, so its host hears them alike from both branches.
 */
import { Component, input } from '@angular/core';
import { PlayerControlsComponent } from '../controls/player-controls.component';
import { SeriesPlaybackNavigationControlsComponent } from '../controls/series-playback-navigation-controls.component';
import type { PlayerEngine } from './player-engine';

/** What lies over the picture of an engine: the shared controls, or the way to other episodes beside its own ones. */
@Component({
  selector: 'app-engine-controls',
  template: `
    @let player = engine();
    @if (player.hasSharedControls) {
      <app-player-controls
        [controller]="player.controller"
        [playerSurface]="player.surface"
        [fullscreenTarget]="player.fullscreenTarget()"
        [mediaTitle]="player.mediaTitle()"
        [timelineSegments]="player.timelineSegments()"
        [upNext]="player.upNext()"
        (previousEpisodeRequested)="player.previousEpisodeRequested.emit()"
        (nextEpisodeRequested)="player.nextEpisodeRequested.emit()"
      />
    } @else {
      <app-series-playback-navigation-controls
        [navigation]="player.seriesNavigation()"
        (previousEpisodeRequested)="player.previousEpisodeRequested.emit()"
        (nextEpisodeRequested)="player.nextEpisodeRequested.emit()"
      />
    }
  `,
  imports: [PlayerControlsComponent, SeriesPlaybackNavigationControlsComponent],
})
export class EngineControlsComponent {
  /**
   * Engines pass themselves in whole, so the members that the template reads must stay public. As
   * hasSharedControls is a plain readonly field, the branch does not change during an engine's
   * life.
   */
  readonly engine = input.required<PlayerEngine>();
}
