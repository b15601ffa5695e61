import {
  Component,
  computed,
  effect,
  inject,
  Injector,
  input,
  inputBinding,
  linkedSignal,
  outputBinding,
  signal,
  viewChild,
  ViewContainerRef,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { Router } from '@angular/router';
import type { ResolvedPlayback } from '~common/playback-records';
import { parseKodiDrm } from '~common/playlists/kodi-drm';
import { WEB_PLAYER_SHARED_CONTROLS } from '~/player/controller/web-player-shared-controls';
import type { PlayerTimeUpdate } from '~/player/controller/hosted-player';
import type { InlinePlayerTarget, PlaybackDiagnostic } from '~/player/diagnostics/playback-diagnostic';
import { WEB_PLAYER_ENGINES } from '~/player/engines/web-player-engines';

/** Plays any address in any engine. Everything can also be given with the page's own address. */
@Component({
  selector: 'app-player-page',
  templateUrl: './player-page.component.html',
  styleUrl: './player-page.component.scss',
  imports: [MatButton],
})
export class PlayerPageComponent {
  readonly src = input('');
  readonly engine = input<InlinePlayerTarget>();
  /** `film` for a stream with an end, `own` for the engine's own controls, `on` for subtitles. */
  readonly kind = input<string>();
  readonly controls = input<string>();
  readonly captions = input<string>();
  readonly start = input<string>();
  /** A ClearKey as `id:key`, or the name of another licence. */
  readonly key = input<string>();

  protected readonly engines = Object.keys(WEB_PLAYER_ENGINES);
  protected readonly started = signal(0);
  protected readonly ended = signal(false);
  protected readonly issue = signal<PlaybackDiagnostic | null>(null);
  protected readonly time = signal<PlayerTimeUpdate | null>(null);

  protected readonly playback = linkedSignal<ResolvedPlayback | null>(() => {
    const streamUrl = this.src();
    const key = this.key();
    const property = key?.includes(':') ? 'license_key' : 'license_type';
    const drm = key ? parseKodiDrm(`#KODIPROP:inputstream.adaptive.${property}=${key}`) : undefined;
    return streamUrl ? { streamUrl, title: 'Test stream', isLive: this.kind() !== 'film', drm } : null;
  });

  private readonly router = inject(Router);
  private readonly stage = viewChild.required('stage', { read: ViewContainerRef });
  private readonly injector = inject(Injector);

  constructor() {
    const setup = computed(() => ({
      playback: this.playback(),
      load: WEB_PLAYER_ENGINES[this.engine() ?? 'html5'],
      hasSharedControls: this.controls() !== 'own',
    }));
    effect((onCleanup) => {
      const { playback, load, hasSharedControls } = setup();
      const stage = this.stage();
      if (!playback) return;
      let isOver = false;
      onCleanup(() => {
        isOver = true;
        stage.clear();
      });
      this.started.set(0);
      this.ended.set(false);
      this.issue.set(null);
      this.time.set(null);
      void load().then((engine) => {
        if (isOver) return;
        stage.createComponent(engine, {
          injector: Injector.create({
            parent: this.injector,
            providers: [{ provide: WEB_PLAYER_SHARED_CONTROLS, useValue: hasSharedControls }],
          }),
          bindings: [
            inputBinding('playback', () => playback),
            inputBinding('startTime', () => Number(this.start() ?? 0)),
            inputBinding('showCaptions', () => this.captions() === 'on'),
            outputBinding('playbackStarted', () => this.started.update((count) => count + 1)),
            outputBinding('playbackEnded', () => this.ended.set(true)),
            outputBinding<PlaybackDiagnostic | null>('playbackIssue', (issue) => this.issue.set(issue)),
            outputBinding<PlayerTimeUpdate>('timeUpdate', (time) => this.time.set(time)),
          ],
        });
      });
    });
  }

  protected play(event: Event): void {
    event.preventDefault();
    const queryParams = Object.fromEntries(new FormData(event.target as HTMLFormElement));
    void this.router.navigate([], { queryParams });
  }

  protected playAgain(): void {
    this.playback.update((playback) => playback && { ...playback });
  }
}
