import { InputModalityDetector } from '@angular/cdk/a11y';
import { Component, type ElementRef, inject, type OnInit, viewChild } from '@angular/core';
import videojs from 'video.js';
import type Player from 'video.js/dist/types/player';
import { injectTranslator } from '~/core/locale/translator';
import { streamContainerOf } from '~common/players/stream-container';
import { releasePointerFocus } from '../../controls/surface/event-targets';
import { buildDiagnosticMetadata, createThrownDiagnostic } from '../../diagnostics/playback-diagnostic';
import { playbackSourceKindOf } from '../../diagnostics/playback-source-kind';
import { EngineControlsComponent } from '../engine-controls.component';
import { openWithLibrary } from '../streaming/open-stream';
import { metadataOf } from '../streaming/stream-request';
import { WebPlayerEngine } from '../web-player-engine';
import { followAnswers } from './framework-answers';
import { skipDamage } from './framework-damage';
import { createFrameworkDiagnostic } from './framework-diagnostic';
import { addMenu, aspectRatioChoices, qualityChoices } from './framework-menus';
import { frameworkTracks } from './framework-tracks';
import { loadFrameworkStyles } from './framework-styles';

// It would tell the addresses of streams, and with them logins.
videojs.log.level('off');

/** By the container of the address. All others are called MP4: browsers play more than they admit to. */
const MIME_TYPES: Partial<Record<string, string>> = {
  m3u: 'application/x-mpegURL',
  m3u8: 'application/x-mpegURL',
  ts: 'video/mp2t',
  m2ts: 'video/mp2t',
  '': 'video/mp2t',
};

/** Plays a stream in the first player framework, which has a streaming engine of its own for HLS. */
@Component({
  selector: 'app-framework-player',
  template: `
    <video #video class="video-js" playsinline></video>
    <app-engine-controls [engine]="this" />
  `,
  styleUrls: ['../web-player-engine.scss', './framework-player.component.scss'],
  imports: [EngineControlsComponent],
  host: { '(click)': 'releaseFocus()', '(focusin)': 'releaseFocus()' },
})
export class FrameworkPlayerComponent extends WebPlayerEngine implements OnInit {
  protected readonly target = 'videojs';
  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');
  private readonly input = inject(InputModalityDetector);
  private readonly translate = injectTranslator();
  private updateQualityMenu?: () => void;

  async ngOnInit(): Promise<void> {
    const video = this.video().nativeElement;
    try {
      if (!this.hasSharedControls) await loadFrameworkStyles();
    } catch (error) {
      const metadata = buildDiagnosticMetadata({ url: this.playback().streamUrl, player: this.target });
      this.report(createThrownDiagnostic(error, 'source', metadata));
      throw error;
    }
    if (this.signal.aborted) return;

    const player: Player = videojs(video, {
      autoplay: true,
      liveui: true,
      // Subtitles are the media element's then, as with every other engine.
      html5: { nativeTextTracks: true },
      ...(this.hasSharedControls
        ? { controls: false, children: ['mediaLoader'], userActions: { click: false, doubleClick: false } }
        : { controls: true }),
    });
    this.endFramework = () => player.dispose();
    this.connect({
      video,
      takesSubtitleFiles: false,
      toggleFullscreen: () => (player.isFullscreen() ? player.exitFullscreen() : player.requestFullscreen()),
    });
    this.tracks.set(frameworkTracks(player, () => this.onTracksChange()));
    if (this.hasSharedControls) clickAtTaps(player, video);
    else this.addMenus(player, video);
    await this.load(player, video);
  }

  protected override onTracksChange(): void {
    super.onTracksChange();
    this.updateQualityMenu?.();
  }

  /** A clicked button would keep the player's keys to itself. */
  protected releaseFocus(): void {
    const isPointer = /mouse|touch/.test(this.input.mostRecentModality ?? '');
    if (isPointer && !this.hasSharedControls) releasePointerFocus(this.surface);
  }

  private async load(player: Player, video: HTMLVideoElement): Promise<void> {
    const { streamUrl: src } = this.playback();
    const type = MIME_TYPES[streamContainerOf(src)] ?? 'video/mp4';
    const request = this.requestFor(video);
    player.on('error', () => request.onIssue(createFrameworkDiagnostic(player, metadataOf(request, type))));
    // The framework has an engine for HLS only.
    const hasOwnEngine = ['hls', 'dash'].includes(playbackSourceKindOf(src));
    const tracks = !hasOwnEngine && (await openWithLibrary(request));
    if (tracks) {
      this.tracks.set(tracks);
      const updateDuration = (): unknown => player.duration(this.durationOf(video));
      video.addEventListener('progress', updateDuration, { signal: this.signal });
      return;
    }
    followAnswers(player, request);
    skipDamage(player, request);
    player.src({ src, type });
    // By itself it would wait until a slow film has come as far as the browser wishes.
    player.play()?.catch(() => undefined);
  }

  /** Adds what the framework's own control bar lacks. */
  private addMenus(player: Player, video: HTMLVideoElement): void {
    const text = (name: string): string => this.translate(`EMBEDDED_MPV.PLAYER.${name}`);
    const qualities = qualityChoices(() => this.tracks().quality, text('QUALITY_AUTO'));
    this.updateQualityMenu = addMenu(player, text('QUALITY'), qualities);
    addMenu(player, text('ASPECT_RATIO'), aspectRatioChoices(video, text('ASPECT_DEFAULT')));
  }
}

/** The framework keeps the browser from making clicks of taps. */
function clickAtTaps(player: Player, video: HTMLVideoElement): void {
  player.tech(true).on('tap', () => video.click());
}
