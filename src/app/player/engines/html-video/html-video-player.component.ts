/*
 * Plays through a bare video element, with the browser's own controls unless the shared ones are
 * in use. Once the element is there, it is connected to the base engine together with a way to
 * toggle fullscreen, and then the stream is opened on it.
 */
import { Component, type ElementRef, type OnInit, viewChild } from '@angular/core';
import { EngineControlsComponent } from '../engine-controls.component';
import { WebPlayerEngine } from '../web-player-engine';

/** Plays a stream in a plain media element. */
@Component({
  selector: 'app-html-video-player',
  template: `
    <video #video playsinline autoplay [controls]="!hasSharedControls"></video>
    <app-engine-controls [engine]="this" />
  `,
  styleUrl: '../web-player-engine.scss',
  imports: [EngineControlsComponent],
})
export class HtmlVideoPlayerComponent extends WebPlayerEngine implements OnInit {
  protected readonly target = 'html5';
  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');

  ngOnInit(): void {
    const video = this.video().nativeElement;
    this.connect({
      video,
      takesSubtitleFiles: true,
      // The inner name is the function at the end of the module, not this property.
      toggleFullscreen: () => toggleFullscreen(video),
    });
    void this.open(video);
  }
}

/** Leaves alone what else fills the screen. */
function toggleFullscreen(video: HTMLVideoElement): void {
  const { fullscreenElement } = document;
  if (fullscreenElement && fullscreenElement !== video) return;
  const change = fullscreenElement ? document.exitFullscreen() : video.requestFullscreen();
  // Browsers reject the change when, for example, no user gesture led to it; the picture then just
  // stays as it is.
  change.catch(() => undefined);
}
