/*
 * Gives mpv a canvas in the page to draw into and lays the engine controls over it. While isLate()
 * holds, a status overlay is shown as well, and its retry leaves as restartRequested. Providing
 * the shared-controls token as true makes hasSharedControls true here, so the controls component
 * takes its shared branch.
 */
import { Component, type ElementRef, viewChild } from '@angular/core';
import { WEB_PLAYER_SHARED_CONTROLS } from '../../controller/web-player-shared-controls';
import { CanvasPicture } from '../../embedded-mpv/canvas-picture';
import { EmbeddedMpvStatusOverlayComponent } from '../../embedded-mpv/embedded-mpv-status-overlay.component';
import { EngineControlsComponent } from '../engine-controls.component';
import { EmbeddedMpvEngine } from './embedded-mpv-engine';

/** mpv with its picture in the page. */
@Component({
  selector: 'app-embedded-mpv-player',
  template: `
    <canvas #canvas></canvas>
    @if (isLate()) {
      <app-embedded-mpv-status-overlay [reconnect]="reconnect()" (retryRequested)="restartRequested.emit()" />
    }
    <app-engine-controls [engine]="this" />
  `,
  styleUrl: '../web-player-engine.scss',
  providers: [{ provide: WEB_PLAYER_SHARED_CONTROLS, useValue: true }],
  imports: [EmbeddedMpvStatusOverlayComponent, EngineControlsComponent],
})
export class EmbeddedMpvPlayerComponent extends EmbeddedMpvEngine {
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');

  /**
   * Needs the view: the required query throws when it is read before the canvas exists.
   */
  protected createPicture(): CanvasPicture {
    return new CanvasPicture(this.canvas().nativeElement);
  }
}
