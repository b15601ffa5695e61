import { Component, type ElementRef, type OnInit, viewChild } from '@angular/core';
import { injectTranslator } from '~/core/locale/translator';
import Artplayer from 'artplayer';
import { redactForLog } from '~common/text/redaction';
import { hasSameContent } from '~/core/same-content';
import type { PlayerTrack } from '../../controller/player-controller';
import { readStoredVolume } from '../../controller/player-preferences';
import { EngineControlsComponent } from '../engine-controls.component';
import { WebPlayerEngine } from '../web-player-engine';
import { endDocumentListeners } from './document-listeners';

// How long it offers to go on where the user stopped the last time.
Artplayer.AUTO_PLAYBACK_TIMEOUT = 10_000;
// Whoever shows the player decides what follows a failure.
Artplayer.RECONNECT_TIME_MAX = 0;

/** Plays a stream in the second player framework. */
@Component({
  selector: 'app-second-framework-player',
  template: `
    <div #container class="picture"></div>
    <app-engine-controls [engine]="this" />
  `,
  styleUrls: ['../web-player-engine.scss', './second-framework-player.component.scss'],
  imports: [EngineControlsComponent],
  host: { '[class.shared-controls]': 'hasSharedControls' },
})
export class SecondFrameworkPlayerComponent extends WebPlayerEngine implements OnInit {
  private readonly translate = injectTranslator();
  protected readonly target = 'artplayer';
  private readonly container = viewChild.required<ElementRef<HTMLDivElement>>('container');
  private player?: Artplayer;
  private offeredSounds: readonly PlayerTrack[] = [];

  ngOnInit(): void {
    const hasOwnControls = !this.hasSharedControls;
    const player = new Artplayer({
      container: this.container().nativeElement,
      // The stream is loaded into its element below, whatever its kind.
      url: '',
      // Under this it stores where the user stopped.
      id: redactForLog(this.playback().streamUrl),
      isLive: this.isLive(),
      volume: readStoredVolume(),
      autoplay: true,
      theme: '#ff0000',
      pip: hasOwnControls,
      autoPlayback: hasOwnControls,
      autoSize: hasOwnControls,
      autoMini: hasOwnControls,
      screenshot: hasOwnControls,
      setting: hasOwnControls,
      playbackRate: hasOwnControls,
      aspectRatio: hasOwnControls,
      fullscreen: hasOwnControls,
      fullscreenWeb: hasOwnControls,
      airplay: hasOwnControls,
      gesture: hasOwnControls,
      hotkey: false,
    });
    this.player = player;
    this.endFramework = () => player.destroy();
    endDocumentListeners(player.video, this.signal);
    // An empty track for subtitles of its own, which would be offered as one.
    player.video.querySelector('track')?.remove();
    this.connect({
      video: player.video,
      takesSubtitleFiles: true,
      toggleFullscreen: () => (player.fullscreen = !player.fullscreen),
      onEscape: () => {
        const wasOpen = player.fullscreenWeb;
        if (wasOpen) player.fullscreenWeb = false;
        return wasOpen;
      },
    });
    void this.open(player.video);
  }

  protected override onTracksChange(): void {
    super.onTracksChange();
    const { audio } = this.tracks();
    const sounds = audio.list();
    if (this.hasSharedControls || sounds.length < 2 || hasSameContent(sounds, this.offeredSounds)) return;
    this.offeredSounds = sounds;
    this.player?.setting.update({
      name: 'audio',
      html: this.translate('EMBEDDED_MPV.PLAYER.STATS_AUDIO'),
      icon: this.player.icons.volume,
      width: 220,
      tooltip: asHtml(sounds.find(({ selected }) => selected)?.label ?? ''),
      selector: sounds.map(({ id, label, selected }) => ({
        id,
        html: asHtml(label) || String(id + 1),
        default: selected,
      })),
      onSelect: ({ id, html }) => {
        audio.select(id);
        return html;
      },
    });
  }
}

/** What the framework shows is HTML, and names come from the stream. */
const asHtml = (text: string): string => new Option(text).innerHTML;
