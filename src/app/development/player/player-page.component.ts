import {
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Router } from '@angular/router';
import type { ResolvedPlayback } from '~common/playback-records';
import { parseKodiDrm } from '~common/playlists/kodi-drm';
import type { PagePlayer } from '~/player/diagnostics/playback-diagnostic';
import { SettingsStore } from '~/core/settings/settings.store';
import { PORTAL_PLAYER } from '~/library/portal-tokens';
import type { PlayerTimeUpdate } from '~/player/controller/hosted-player';
import { PLAYER_ENGINES } from '~/player/engines/player-engines';
import {
  type ExternalFallbackRequest,
  WebPlayerViewComponent,
} from '~/player/view/web-player-view.component';
import { FramedPlayerComponent } from './framed-player.component';
import { sampleCopies } from './sample-copies';

/** Plays any address in any player with any setting. Everything can also be given with the page's own address. */
@Component({
  selector: 'app-player-page',
  templateUrl: './player-page.component.html',
  styleUrl: './player-page.component.scss',
  imports: [FramedPlayerComponent, MatButton, WebPlayerViewComponent],
})
export class PlayerPageComponent {
  readonly src = input('');
  readonly engine = input<PagePlayer>();
  /** `film` for a stream with an end, `own` for the player's own controls, `on` for subtitles. */
  readonly kind = input<string>();
  readonly controls = input<string>();
  readonly captions = input<string>();
  readonly start = input<string>();
  /** A ClearKey as `id:key`, or the name of another licence. */
  readonly key = input<string>();
  /** `series` or `film`: framed, as the pages about them show it. */
  readonly frame = input<string>();

  // Only with the page's address
  /** `on` for light around a framed film. */
  readonly ambient = input<string>();
  /** The same channel as MPEG-TS. */
  readonly ts = input<string>();
  /** The codec of its sound, as the provider names it. */
  readonly audio = input<string>();
  readonly agent = input<string>();
  readonly referer = input<string>();
  /** How many other copies of the film there are. */
  readonly copies = input<string>();

  protected readonly engines = Object.keys(PLAYER_ENGINES);
  private readonly router = inject(Router);
  private readonly settings = inject(SettingsStore);
  private readonly external = inject(PORTAL_PLAYER);
  private readonly view = viewChild(WebPlayerViewComponent);

  protected readonly isReady = signal(false);
  protected readonly renamed = signal(0);
  protected readonly lastEvent = signal('');

  protected readonly playback = linkedSignal<ResolvedPlayback>(() => {
    const key = this.key();
    const property = key?.includes(':') ? 'license_key' : 'license_type';
    return {
      streamUrl: this.src(),
      title: 'Test stream',
      isLive: this.kind() !== 'film',
      drm: key ? parseKodiDrm(`#KODIPROP:inputstream.adaptive.${property}=${key}`) : undefined,
      liveAutoTsUrl: this.ts(),
      declaredAudioCodec: this.audio(),
      userAgent: this.agent(),
      referer: this.referer(),
    };
  });
  protected readonly startTime = computed(() => Number(this.start() ?? 0));
  protected readonly otherCopies = computed(() => sampleCopies(Number(this.copies() ?? 0)));
  protected readonly issue = computed(() => this.view()?.failure());

  protected readonly started = linkedSignal({ source: this.playback, computation: () => 0 });
  protected readonly ended = linkedSignal({ source: this.playback, computation: () => false });
  protected readonly time = linkedSignal<ResolvedPlayback, PlayerTimeUpdate | null>({
    source: this.playback,
    computation: () => null,
  });

  constructor() {
    effect(() => {
      const webPlayerSharedControls = this.controls() !== 'own';
      const showCaptions = this.captions() === 'on';
      const playerAmbientMode = this.ambient() === 'on';
      // A player looks at these when it begins.
      this.isReady.set(false);
      void this.settings
        .updateSettings({ webPlayerSharedControls, showCaptions, playerAmbientMode })
        .then(() => this.isReady.set(true));
    });
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const countStart = (): void => this.started.update((count) => count + 1);
    host.addEventListener('playing', countStart, { capture: true });
  }

  protected play(event: Event): void {
    event.preventDefault();
    const queryParams = Object.fromEntries(new FormData(event.target as HTMLFormElement));
    void this.router.navigate([], { queryParams, queryParamsHandling: 'merge' });
  }

  protected playAgain(): void {
    this.playback.update((playback) => ({ ...playback }));
  }

  protected openExternally({ playback, player, trackLaunch }: ExternalFallbackRequest): void {
    trackLaunch(this.external.openExternalPlayback(playback, player));
  }
}
