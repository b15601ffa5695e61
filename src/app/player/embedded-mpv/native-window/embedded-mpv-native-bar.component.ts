/*
 * Shows the player's controls as a bar of its own and turns clicks, keys and gestures on the
 * picture into commands of the controller. The state comes down from the controller through
 * computed signals, and the commands go back through the wrapped player. The open panel, held in
 * `dock`, ties much of this together: it counts against hiding the bar, takes the arrow keys away
 * from seeking and is what Escape closes. User actions reveal the bar first, which also activates
 * the shortcuts.
 */
import {
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  untracked,
} from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { injectTranslator } from '~/core/locale/translator';
import type { PlayerController } from '../../controller/player-controller';
import { ControlledPlayer } from '../../controls/controlled-player';
import { PlayerShortcuts } from '../../controls/keys/player-shortcuts';
import { PlayerButtonDirective } from '../../controls/player-button.directive';
import { PlayerControlsMenus, settingsGroupAvailability } from '../../controls/player-controls-menus';
import { formatPlaybackSpeed } from '../../controls/player-labels';
import { PlayerControlsChrome } from '../../controls/surface/player-controls-chrome';
import { PlayerControlsVisibility } from '../../controls/surface/player-controls-visibility';
import { PlayerFeedback } from '../../controls/surface/player-feedback';
import { PlayerFullscreen } from '../../controls/surface/player-fullscreen';
import { followPlayerSurface } from '../../controls/surface/player-surface-interactions';
import { PlayerTimelineComponent } from '../../controls/timeline/player-timeline.component';
import { PlayerVolumeControlComponent } from '../../controls/volume/player-volume-control.component';
import { PlayerVolume } from '../../controls/volume/player-volume';
import { EmbeddedMpvDockPanelComponent } from './embedded-mpv-dock-panel.component';
import { chooseDockChip, type DockPanelKind, dockPanelOf } from './embedded-mpv-dock-panels';

/** The controls below a picture over which the page can draw nothing. */
@Component({
  selector: 'app-embedded-mpv-native-bar',
  templateUrl: './embedded-mpv-native-bar.component.html',
  styleUrls: ['../../controls/player-button.scss', './embedded-mpv-native-bar.component.scss'],
  host: { class: 'dark-theme', '[class.resting]': '!isVisible()' },
  imports: [
    EmbeddedMpvDockPanelComponent,
    MatIcon,
    PlayerButtonDirective,
    PlayerTimelineComponent,
    PlayerVolumeControlComponent,
  ],
})
export class EmbeddedMpvNativeBarComponent {
  readonly controller = input.required<PlayerController>();
  /** The picture with these controls. */
  readonly playerSurface = input.required<HTMLElement>();
  /**
   * With null the player surface itself goes fullscreen.
   */
  readonly fullscreenTarget = input<HTMLElement | null>(null);
  /** The page shows something over the player. */
  readonly isCovered = input(false);
  readonly previousEpisodeRequested = output();
  readonly nextEpisodeRequested = output();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly translate = injectTranslator();
  /**
   * Gets the input signal and not its value: a required input can't be read yet while the fields
   * are initialised.
   */
  protected readonly player = new ControlledPlayer(this.controller);
  protected readonly state = this.player.state;
  protected readonly capabilities = this.player.capabilities;
  protected readonly groups = computed(() => settingsGroupAvailability(this.capabilities(), this.state()));
  protected readonly isLoading = computed(() => this.state().status === 'loading');
  protected readonly isPlaying = computed(() => this.state().status === 'playing');
  protected readonly canRecord = computed(() => this.capabilities().recording && this.state().isLive);
  protected readonly speed = computed(() => formatPlaybackSpeed(this.state().playbackSpeed));
  protected readonly aspect = computed(() =>
    this.state().aspectRatio === 'no'
      ? this.translate('EMBEDDED_MPV.PLAYER.ASPECT_DEFAULT')
      : this.state().aspectRatio,
  );

  protected readonly menus = new PlayerControlsMenus();
  /**
   * Falls back to null whenever another controller comes in, so that a panel opened for one player
   * doesn't stay open for the next.
   */
  protected readonly dock = linkedSignal<PlayerController, DockPanelKind | null>({
    source: this.controller,
    computation: () => null,
  });
  /**
   * Computed from the state as well as from the kind, so an open panel follows changes in the
   * player.
   */
  protected readonly panel = computed(() => {
    const kind = this.dock();
    return kind && dockPanelOf(kind, this.state(), this.translate);
  });
  protected readonly feedback = new PlayerFeedback();
  protected readonly volume = new PlayerVolume({
    apply: (volume) => this.player.commands.setVolume(volume),
    flash: (icon, label) => this.feedback.flash(icon, label),
    mutedLabel: () => this.translate('EMBEDDED_MPV.PLAYER.MUTED'),
  });
  /**
   * Both inputs are read inside the function, at the time of use, since they have no values yet
   * when this field is made.
   */
  protected readonly fullscreen = new PlayerFullscreen(
    () => this.fullscreenTarget() ?? this.playerSurface(),
    () => this.reveal(),
  );
  private readonly chrome = new PlayerControlsChrome(this.host, () => this.reveal());
  /**
   * True only while the picture plays, no panel is open and the chrome isn't engaged. A pause or
   * an open panel makes it false, so that the bar doesn't go from under the user's hand.
   */
  private readonly visibility = new PlayerControlsVisibility(
    () => this.isPlaying() && !this.dock() && !this.chrome.engaged(),
  );
  /**
   * Only a playing picture lets the bar rest. While it loads, is paused or has ended, the bar
   * shows whatever `visibility` says.
   */
  protected readonly isVisible = computed(() => this.visibility.visible() || !this.isPlaying());
  private readonly shortcuts = new PlayerShortcuts();

  constructor() {
    followPlayerSurface(this.playerSurface, this.host, {
      reveal: () => this.reveal(),
      // Reveals as well and never hides: the bar goes only by way of `visibility`.
      toggleControls: () => this.reveal(),
      togglePlay: () => this.togglePlay(),
      toggleFullscreen: () => this.toggleFullscreen(),
      closePopovers: () => this.closeDock(),
    });
    this.shortcuts.attach({
      // While the page shows something over the player, the shortcuts are not available to it.
      isAvailable: () => !this.isCovered(),
      hostElement: () => this.host,
      // An open panel uses the arrows to move between its entries, so they must not seek at the
      // same time.
      arrowsDisabled: () => this.dock() !== null,
      canTogglePaused: () => !this.isLoading(),
      canSeek: this.player.canSeek,
      canAdjustVolume: () => true,
      canToggleFullscreen: () => this.fullscreen.canFullscreen(),
      togglePaused: () => this.togglePlay(),
      seekBy: (seconds) => this.seekBy(seconds),
      adjustVolume: (delta) => {
        this.reveal();
        this.volume.adjust(delta);
      },
      toggleMute: () => {
        this.reveal();
        this.volume.toggleMute();
      },
      toggleFullscreen: () => this.toggleFullscreen(),
      // Passes on whether there was a panel to close.
      onEscape: () => this.closeDock(),
    });
    // Without this the shortcuts would stay attached to a bar that is gone.
    inject(DestroyRef).onDestroy(() => this.shortcuts.detach());
    effect(() => {
      // Both values are read before `untracked`, so that only a new controller or a change of the
      // state reruns this, and nothing that `follow` reads itself.
      const [player, volume] = [this.controller(), this.state().volume];
      untracked(() => this.volume.follow(player, volume));
    });
    effect(() => {
      // Depends on the whole state, so `followRecording` is also called when the recording has
      // stayed the same.
      const { recording } = this.state();
      const labels = {
        active: this.translate('EMBEDDED_MPV.PLAYER.RECORDING'),
        saved: this.translate('EMBEDDED_MPV.PLAYER.RECORDING_SAVED'),
      };
      untracked(() => this.feedback.followRecording(recording, labels));
    });
  }

  protected togglePlay(): void {
    this.reveal();
    // While loading, the call still shows the bar but sends no command.
    if (!this.isLoading()) this.player.commands.togglePlay();
  }

  protected seekBy(seconds: number): void {
    this.reveal();
    // Checked here too, so that no caller can send a seek or flash a step where the stream doesn't
    // allow it.
    if (!this.player.canSeek()) return;
    this.player.commands.seekBy(seconds);
    const isForward = seconds > 0;
    // A step of 10 flashes "+10s" and one of -10 flashes "-10s", whose minus comes from the number
    // itself. The icon depends on the direction alone, not on the size of the step.
    this.feedback.flash(isForward ? 'forward_10' : 'replay_10', `${isForward ? '+' : ''}${seconds}s`);
  }

  protected toggleFullscreen(): void {
    this.reveal();
    void this.fullscreen.toggle();
  }

  protected choose(id: string): void {
    // Has to be read before `closeDock`, which clears it. If no panel is open, nothing is sent.
    const kind = this.dock();
    if (kind) chooseDockChip(kind, id, this.player.commands);
    this.closeDock();
  }

  /** Tells whether a panel was open. The focus goes back to the button that opened it. */
  protected closeDock(): boolean {
    const kind = this.dock();
    if (!kind) return false;
    // Asked before the panel goes, because a focused element that is removed loses the focus and
    // the answer would then be false.
    const hadFocus = this.host.contains(document.activeElement);
    this.dock.set(null);
    const button = `[data-embedded-mpv-menu-button="${kind}"]`;
    // Waits a turn, so that the controls are rendered again in place of the panel and the button
    // can be found. If the focus was outside the bar, it stays there.
    if (hadFocus) setTimeout(() => this.host.querySelector<HTMLElement>(button)?.focus());
    return true;
  }

  private reveal(): void {
    this.shortcuts.activate();
    this.visibility.reveal();
  }
}
