/*
 * Joins a player's state, its commands and the input of mouse, keyboard and remote control into
 * one set of controls. State comes in through ControlledPlayer as signals, from which the computed
 * values decide what is offered and whether the controls show. Clicks, keys and gestures on the
 * picture end in the same few methods, most of which call reveal() first and then check the state
 * before they send a command. The effects started in the constructor carry state the other way: to
 * the engine, the volume, the menus, the focus and the pointer.
 */
import {
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  output,
  signal,
  untracked,
} from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { observeElementSize } from '~/core/dom/element-size';
import { injectTranslator } from '~/core/locale/translator';
import { RemoteKeysService } from '~/tv/remote-keys.service';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import type { PlayerMediaTitle, PlayerUpNextItem, TimelineSegment } from '../controller/hosted-player';
import type { PlayerController } from '../controller/player-controller';
import { ControlledPlayer } from './controlled-player';
import type { PlayerKeyHandlers } from './keys/player-key-actions';
import { PlayerRemoteKeys } from './keys/player-remote-keys';
import { PlayerShortcuts } from './keys/player-shortcuts';
import { PlayerButtonDirective } from './player-button.directive';
import { menuAvailability, PlayerControlsMenus } from './player-controls-menus';
import { PlayerSettingsPanelComponent } from './settings/player-settings-panel.component';
import { summarizePlayerSettings } from './settings/player-settings-summary';
import { PlayerStreamInfoComponent } from './stats/player-stream-info.component';
import { releasePointerFocus } from './surface/event-targets';
import { PlayerControlsChrome } from './surface/player-controls-chrome';
import { PlayerControlsVisibility } from './surface/player-controls-visibility';
import { PlayerFeedback } from './surface/player-feedback';
import { PlayerFullscreen } from './surface/player-fullscreen';
import { followPlayerSurface } from './surface/player-surface-interactions';
import { PlayerTimelineComponent } from './timeline/player-timeline.component';
import { PlayerUpNextCardComponent } from './up-next/player-up-next-card.component';
import { PlayerUpNextPrompt } from './up-next/player-up-next-prompt';
import { PlayerVolumeControlComponent } from './volume/player-volume-control.component';
import { PlayerVolume } from './volume/player-volume';

/** Up to this width the controls are small, from the other one there is room for a panel beside them. */
const COMPACT_WIDTH = 719;
const ROOMY_WIDTH = 960;

/** The controls that every player in the window wears over its picture, whichever engine plays. */
@Component({
  selector: 'app-player-controls',
  templateUrl: './player-controls.component.html',
  styleUrls: ['./player-button.scss', './player-controls.component.scss'],
  host: {
    class: 'dark-theme',
    '[class.compact]': 'isCompact()',
    '[class.resting]': '!areControlsVisible()',
    '[attr.data-tv-picture-keys]': "fillsTvScreen() && isPlaying() ? '' : null",
    '[class.sound-alone]': '!state().hasPicture',
    '[class.beside-panel]': 'areSettingsOpen() && isRoomy()',
  },
  imports: [
    MatIcon,
    PlayerButtonDirective,
    PlayerSettingsPanelComponent,
    PlayerStreamInfoComponent,
    PlayerTimelineComponent,
    PlayerUpNextCardComponent,
    PlayerVolumeControlComponent,
    TranslatePipe,
  ],
})
export class PlayerControlsComponent {
  readonly controller = input.required<PlayerController>();
  /** The picture: it is clicked and pointed at, and may hold the controls. */
  readonly playerSurface = input<HTMLElement | null>(null);
  /** What fills the screen; the picture when nothing else is given. */
  readonly fullscreenTarget = input<HTMLElement | null>(null);
  /** Shown in fullscreen, where the page around the player does not tell. */
  readonly mediaTitle = input<PlayerMediaTitle | null>(null);
  readonly timelineSegments = input<readonly TimelineSegment[] | null>(null);
  readonly upNext = input<PlayerUpNextItem | null>(null);
  readonly previousEpisodeRequested = output();
  readonly nextEpisodeRequested = output();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly translate = injectTranslator();
  private readonly isTv = inject(TvRuntimeService).tvFocusEnabled;

  /**
   * Starts as roomy, so the controls are not laid out as compact before the first measurement. A
   * width of 719 is compact, 800 is neither, and 960 is roomy.
   */
  private readonly width = signal(ROOMY_WIDTH);
  protected readonly isCompact = computed(() => this.width() <= COMPACT_WIDTH);
  protected readonly isRoomy = computed(() => this.width() >= ROOMY_WIDTH);

  /**
   * Gets the input signal itself and not its value, because a required input cannot be read while
   * the fields are being set up.
   */
  protected readonly player = new ControlledPlayer(this.controller);
  protected readonly state = this.player.state;
  protected readonly capabilities = this.player.capabilities;
  protected readonly isLoading = computed(() => this.state().status === 'loading');
  protected readonly isPlaying = computed(() => this.state().status === 'playing');
  /**
   * Whatever neither loads nor plays counts as paused here, an error included.
   */
  protected readonly isPaused = computed(() => !this.isLoading() && !this.isPlaying());
  /**
   * False while the stream is stalled, is loading or has failed. togglePlay() and both key
   * listeners rely on it.
   */
  protected readonly canTogglePlay = computed(
    () => !this.state().stalled && !this.isLoading() && this.state().status !== 'error',
  );
  /**
   * Loading is not ruled out here but in toggleRecording().
   */
  protected readonly canRecord = computed(
    () => this.capabilities().recording && this.state().isLive && this.state().status !== 'error',
  );

  protected readonly menus = new PlayerControlsMenus();
  protected readonly feedback = new PlayerFeedback();
  protected readonly volume = new PlayerVolume({
    apply: (volume) => this.player.commands.setVolume(volume),
    flash: (icon, label) => this.feedback.flash(icon, label),
    mutedLabel: () => this.translate('EMBEDDED_MPV.PLAYER.MUTED'),
  });
  /**
   * Both arguments are functions, so the target is looked up when it is needed and may change with
   * the inputs.
   */
  protected readonly fullscreen = new PlayerFullscreen(
    () => this.fullscreenTarget() ?? this.playerSurface(),
    () => this.reveal(),
  );
  protected readonly canFullscreen = computed(
    () => this.capabilities().fullscreen && this.fullscreen.canFullscreen(),
  );
  /**
   * Null unless the player is in fullscreen or has no picture. A title whose main part is only
   * white space also counts as none.
   */
  protected readonly title = computed(() => {
    const title = this.mediaTitle();
    const isWanted = this.fullscreen.isFullscreen() || !this.state().hasPicture;
    return isWanted && title?.primary.trim() ? title : null;
  });

  protected readonly settings = computed(() => summarizePlayerSettings(this.capabilities(), this.state()));
  protected readonly areSettingsOpen = computed(() => this.menus.open() === 'settings');
  protected readonly hasChips = computed(() => this.isRoomy() && !this.areSettingsOpen());
  protected readonly upNextCard = new PlayerUpNextPrompt(this.player, this.upNext, this.timelineSegments);

  /** There the arrow keys belong to the picture as long as no control has the focus. */
  protected readonly fillsTvScreen = computed(() => this.isTv() && this.fullscreen.isFullscreen());
  private readonly chrome = new PlayerControlsChrome(this.host, () => this.reveal());
  /**
   * The condition under which the controls need not stay for the user: something plays, there is
   * no message, no menu is open, and neither pointer nor focus is on the controls. In fullscreen
   * on a TV the focus does not count, or a focused button would keep this condition false.
   */
  private readonly visibility = new PlayerControlsVisibility(
    computed(
      () =>
        this.isPlaying() &&
        this.state().statusMessage === '' &&
        this.menus.open() === null &&
        !this.chrome.hovered() &&
        (!this.chrome.focused() || this.fillsTvScreen()),
    ),
  );
  /**
   * Hiding by way of visibility works only while something plays without a message or an open
   * menu. In the other cases this stays true whatever visibility says, so a paused player keeps
   * its controls.
   */
  protected readonly areControlsVisible = computed(
    () =>
      this.visibility.visible() ||
      !this.isPlaying() ||
      this.state().statusMessage !== '' ||
      this.menus.open() !== null,
  );

  private readonly shortcuts = new PlayerShortcuts();
  private readonly remoteKeys = new PlayerRemoteKeys(inject(RemoteKeysService));

  constructor() {
    const destroyed = inject(DestroyRef);
    destroyed.onDestroy(
      observeElementSize(this.host, ({ width }) => {
        // A width of 0 says nothing about the layout, as a host that is not displayed has it too.
        // The last real width stays, so the controls do not turn compact in between.
        if (width > 0) this.width.set(width);
      }),
    );
    this.listenToKeys();
    // Both listeners must be detached with the component, or their handlers would go on holding a
    // destroyed player.
    destroyed.onDestroy(() => {
      this.shortcuts.detach();
      this.remoteKeys.detach();
    });
    followPlayerSurface(this.playerSurface, this.host, {
      reveal: () => this.reveal(),
      // Decides by what is really shown, not by visibility alone. While paused the controls count
      // as shown, so this calls hide(), which takes effect on screen only once nothing else holds
      // them.
      toggleControls: () => (this.areControlsVisible() ? this.visibility.hide() : this.reveal()),
      togglePlay: () => this.togglePlay(),
      toggleFullscreen: () => this.toggleFullscreen(),
      closePopovers: () => this.menus.close(),
    });
    this.followVolume();
    // Tells the engine whether the controls are shown, if it wants to know. It runs again when the
    // controller is replaced, so a new engine learns the current state. The call is untracked, so
    // signals that the engine reads inside it do not trigger this effect.
    effect(() => {
      const [player, areShown] = [this.controller(), this.areControlsVisible()];
      untracked(() => player.makeRoomForControls?.(areShown));
    });
    this.closeUnavailableMenus();
    this.returnFocusFromSettings();
    this.restWithControls();
    // State and labels are read in the tracked part. What followRecording reads or writes must not
    // start the effect again, hence untracked.
    effect(() => {
      const { recording } = this.state();
      const labels = {
        active: this.translate('EMBEDDED_MPV.PLAYER.RECORDING'),
        saved: this.translate('EMBEDDED_MPV.PLAYER.RECORDING_SAVED'),
      };
      untracked(() => this.feedback.followRecording(recording, labels));
    });
  }

  /**
   * Shows the controls even if the command is refused, so a press during loading still has a
   * visible answer.
   */
  protected togglePlay(): void {
    this.reveal();
    if (this.canTogglePlay()) this.player.commands.togglePlay();
  }

  protected seekBy(seconds: number): void {
    this.reveal();
    // Checked after reveal() and before the flash, so a stream that cannot seek shows its controls
    // but never claims a jump.
    if (!this.player.canSeek()) return;
    this.player.commands.seekBy(seconds);
    const isForward = seconds >= 0;
    // A minus sign is already part of the number, only the plus has to be added: 10 gives "+10s"
    // and -10 gives "-10s".
    this.feedback.flash(isForward ? 'forward_10' : 'replay_10', `${isForward ? '+' : ''}${seconds}s`);
  }

  protected requestPreviousEpisode(): void {
    // A player button with isDisabled set still delivers its clicks, so the condition has to be
    // checked here as well. The same goes for the next episode, recording and picture-in-picture.
    if (!this.isLoading() && this.state().canPreviousEpisode) this.previousEpisodeRequested.emit();
  }

  protected requestNextEpisode(): void {
    if (!this.isLoading() && this.state().canNextEpisode) this.nextEpisodeRequested.emit();
  }

  protected toggleRecording(): void {
    if (this.canRecord() && !this.isLoading()) this.player.commands.toggleRecording();
  }

  protected togglePictureInPicture(): void {
    if (this.state().canPictureInPicture) this.player.commands.togglePictureInPicture();
  }

  protected toggleFullscreen(): void {
    this.reveal();
    if (this.canFullscreen()) void this.fullscreen.toggle();
  }

  protected toggleSettings(): void {
    this.reveal();
    // Without any group on offer the menu stays closed. A second call closes it again, as toggle()
    // does for the menu that is open.
    if (this.settings().isAvailable) this.menus.toggle('settings');
  }

  /**
   * Switches off with the track id -1. Switching on takes the first track in the list, not the one
   * chosen before. With no track at all it opens the settings at the subtitles, where an external
   * file may be on offer.
   */
  protected toggleSubtitles(event: Event): void {
    event.preventDefault();
    const { subtitlesEnabled, subtitleTracks } = this.state();
    const first = subtitleTracks.at(0);
    if (subtitlesEnabled) this.player.commands.setSubtitleTrack(-1);
    else if (first) this.player.commands.setSubtitleTrack(first.id);
    else this.menus.show('settings', 'subtitles');
  }

  /** Shows the controls for a while. Of several players on the page, the keys are for this one from now on. */
  private reveal(): void {
    // Both listeners are activated together, since each class keeps its own owners. With only one
    // of them, shortcuts and remote keys could act on different players.
    this.shortcuts.activate();
    this.remoteKeys.activate();
    this.visibility.reveal();
  }

  private listenToKeys(): void {
    // What both listeners have in common. Each adds its own isAvailable, and the remote control
    // replaces some of the entries below.
    const player: Omit<PlayerKeyHandlers, 'isAvailable'> = {
      hostElement: () => this.host,
      canTogglePaused: this.canTogglePlay,
      canSeek: this.player.canSeek,
      canAdjustVolume: () => this.capabilities().volume,
      togglePaused: () => this.togglePlay(),
      seekBy: (seconds) => this.seekBy(seconds),
      // Goes through PlayerVolume and not straight to the player, unlike play and seek. The engine
      // gets the result through the apply callback.
      adjustVolume: (delta) => {
        this.reveal();
        this.volume.adjust(delta);
      },
    };
    // On a TV arrowsDisabled is true, so the arrow keys are left to the remote listener and one
    // press does not act twice.
    this.shortcuts.attach({
      ...player,
      isAvailable: () => true,
      arrowsDisabled: this.isTv,
      canToggleFullscreen: this.canFullscreen,
      toggleFullscreen: () => this.toggleFullscreen(),
      toggleMute: () => {
        this.reveal();
        this.volume.toggleMute();
      },
      onEscape: () => this.menus.close(),
    });
    // The spread has to come first: togglePaused, canSeek and seekBy below replace the common
    // versions.
    this.remoteKeys.attach({
      ...player,
      // In fullscreen on a TV, play or pause also puts the focus on the play button. Elsewhere
      // enterControls() returns at once and only the toggle remains.
      togglePaused: () => {
        this.togglePlay();
        this.enterControls();
      },
      // Where there is nowhere to seek to, these keys lead into the controls.
      canSeek: () => this.player.canSeek() || this.fillsTvScreen(),
      // With a live stream that cannot seek, left or right in fullscreen on a TV focuses the play
      // button instead of doing nothing.
      seekBy: (seconds) => (this.player.canSeek() ? this.seekBy(seconds) : this.enterControls()),
      canSkip: this.player.canSeek,
      // The rewind and forward keys ask for the player's real ability to seek, not the widened
      // canSeek above. They therefore never lead into the controls.
      skipBy: (seconds) => this.seekBy(seconds),
      isAvailable: () => true,
      enabled: this.isTv,
      anyMenuOpen: () => this.menus.open() !== null,
      closeMenus: () => this.menus.close(),
      toggleSettings: () => this.toggleSettings(),
    });
  }

  /** From a fullscreen picture on a TV, where a remote control finds no other way. */
  private enterControls(): void {
    // A focus that is already on the controls stays where it is, so a press on another button does
    // not throw the user back to the play button.
    if (!this.fillsTvScreen() || this.chrome.focused()) return;
    this.reveal();
    this.host.querySelector<HTMLElement>('.play')?.focus();
  }

  /**
   * Makes the volume follow the engine and the level it reports. An engine that cannot change its
   * volume is passed on as null. The two computed values keep the effect from running on each
   * change of the state, such as a new position: it runs only when the engine or the level
   * differs.
   */
  private followVolume(): void {
    const engine = computed(() => (this.capabilities().volume ? this.controller() : null));
    const reported = computed(() => this.state().volume);
    effect(() => {
      const [player, volume] = [engine(), reported()];
      untracked(() => this.volume.follow(player, volume));
    });
  }

  /**
   * Closes a menu that loses its reason while it is open. If audio is the only group and the
   * tracks go from two to one, the settings are no longer available and close. Closing sets off
   * the effect once more, which then ends at the check for no menu.
   */
  private closeUnavailableMenus(): void {
    effect(() => {
      const menu = this.menus.open();
      if (!menu) return;
      if (!menuAvailability(this.capabilities(), this.state())[menu]) this.menus.close();
    });
  }

  /** To the button that opens them, when they close under the keyboard. */
  private returnFocusFromSettings(): void {
    effect((onCleanup) => {
      if (!this.areSettingsOpen()) return;
      // Runs when the settings close. It needs the panel to be still in the page, because the
      // focus inside it is the only sign that the user would be left without one. If the focus is
      // elsewhere, it is not moved.
      onCleanup(() => {
        const panel = this.host.querySelector('app-player-settings-panel');
        if (!panel?.contains(document.activeElement)) return;
        // Put off until the running code is done, so the focus is not moved in the middle of the
        // update that takes the panel away.
        queueMicrotask(() =>
          this.host.querySelector<HTMLElement>('.settings')?.focus({ preventScroll: true }),
        );
      });
    });
  }

  /** While the controls rest in fullscreen, so does the pointer, and the keys of a remote control act on the picture. */
  private restWithControls(): void {
    // A computed value, so the effect below runs when resting starts or ends and not on each
    // change of what it depends on.
    const isResting = computed(() => this.fullscreen.isFullscreen() && !this.areControlsVisible());
    effect((onCleanup) => {
      const surface = this.playerSurface();
      if (!surface || !isResting()) return;
      if (this.isTv()) releasePointerFocus(this.host);
      // The inline cursor from before is kept for the cleanup. With 'pointer' set, the surface
      // goes to 'none' and back to 'pointer'.
      const { cursor } = surface.style;
      surface.style.cursor = 'none';
      onCleanup(() => {
        // Restores only what this effect set. If other code has given the surface another cursor
        // in the meantime, that one stays.
        if (surface.style.cursor === 'none') surface.style.cursor = cursor;
      });
    });
  }
}
