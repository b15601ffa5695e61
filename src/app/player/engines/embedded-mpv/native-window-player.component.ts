/*
 * Offers an empty viewport element as the place for a picture that the host shows in its own
 * window, with a native bar for the controls. The viewport and the covered state go to a bounds
 * sync, which is told to sync again when that state changes.
 */
import { Component, effect, type ElementRef, inject, viewChild } from '@angular/core';
import { EmbeddedMpvStatusOverlayComponent } from '../../embedded-mpv/embedded-mpv-status-overlay.component';
import { MpvOverlayVisibilityService } from '../../embedded-mpv/mpv-overlay-visibility.service';
import { EmbeddedMpvBoundsSync } from '../../embedded-mpv/native-window/embedded-mpv-bounds';
import { EmbeddedMpvNativeBarComponent } from '../../embedded-mpv/native-window/embedded-mpv-native-bar.component';
import { EmbeddedMpvEngine } from './embedded-mpv-engine';

/** mpv with its picture in a window of the host, for hosts that can't draw into the page. */
@Component({
  selector: 'app-embedded-mpv-player',
  template: `
    <div #viewport class="viewport">
      @if (isLate()) {
        <app-embedded-mpv-status-overlay
          [reconnect]="reconnect()"
          (retryRequested)="restartRequested.emit()"
        />
      }
    </div>
    <app-embedded-mpv-native-bar
      [controller]="controller"
      [playerSurface]="surface"
      [fullscreenTarget]="fullscreenTarget()"
      [isCovered]="isCovered()"
      (previousEpisodeRequested)="previousEpisodeRequested.emit()"
      (nextEpisodeRequested)="nextEpisodeRequested.emit()"
    />
  `,
  styleUrls: ['../web-player-engine.scss', './native-window-player.component.scss'],
  imports: [EmbeddedMpvNativeBarComponent, EmbeddedMpvStatusOverlayComponent],
})
export class NativeWindowPlayerComponent extends EmbeddedMpvEngine {
  private readonly viewport = viewChild.required<ElementRef<HTMLElement>>('viewport');
  protected readonly isCovered = inject(MpvOverlayVisibilityService).overlayActive;
  /**
   * Empty until createPicture has run. It is no signal, so setting it does not run the effect
   * again.
   */
  private picture?: EmbeddedMpvBoundsSync;

  constructor() {
    super();
    effect(() => {
      // Read only so that the effect depends on it, even on a run where there is no picture yet.
      // Without this line a later change would not reach sync().
      this.isCovered();
      this.picture?.sync();
    });
  }

  protected createPicture(): EmbeddedMpvBoundsSync {
    return (this.picture = new EmbeddedMpvBoundsSync(this.viewport().nativeElement, this.isCovered));
  }
}
