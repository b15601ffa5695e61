/*
 * Shows the settings groups that the current player offers and sends each choice to it as a
 * command. Nothing chosen is stored here: the values shown are computed from the player's state,
 * so they change only when the player reports them.
 */
import { InputModalityDetector } from '@angular/cdk/a11y';
import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
} from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { SubtitleStyle } from '~common/players/player-records';
import { LabelDirective } from '~/widgets/label.directive';
import { normalizeSubtitleDelay } from '../../controller/subtitle-style';
import type { ControlledPlayer } from '../controlled-player';
import { formatPlaybackSpeed, formatSubtitleDelay } from '../player-labels';
import type { PlayerSettingsGroup } from '../player-controls-menus';
import { SettingsRadioDirective, SettingsRadioGroupDirective } from './settings-radio-group';
import { defaultAspect, summarizePlayerSettings } from './player-settings-summary';

const SUBTITLE_SIZES = [75, 100, 125, 150, 200];
/**
 * The null stands for no colour chosen, as opposed to a chosen white.
 */
const SUBTITLE_COLORS: readonly { color: string | null; name: string }[] = [
  { color: null, name: 'DEFAULT' },
  { color: '#ffffff', name: 'WHITE' },
  { color: '#ffe94f', name: 'YELLOW' },
  { color: '#7fdbff', name: 'CYAN' },
];
const SUBTITLE_DELAY_STEP_SECONDS = 0.5;

/**
 * Counts the panels made so far, so that each gets its own prefix and two panels in the page never
 * share a heading id.
 */
let panels = 0;

/** The settings of the stream that plays. A choice counts at once; what is marked as chosen is what the player says. */
@Component({
  selector: 'app-player-settings-panel',
  templateUrl: './player-settings-panel.component.html',
  styleUrl: './player-settings-panel.component.scss',
  host: {
    role: 'dialog',
    tabindex: '-1',
    '[class.sheet]': 'mode() === "sheet"',
    '[attr.aria-labelledby]': 'id("title")',
  },
  imports: [LabelDirective, MatIcon, SettingsRadioDirective, SettingsRadioGroupDirective, TranslatePipe],
})
export class PlayerSettingsPanelComponent {
  readonly player = input.required<ControlledPlayer>();
  readonly mode = input<'panel' | 'sheet'>('panel');
  /** The group that the user asked for. */
  readonly focusGroup = input<PlayerSettingsGroup | null>(null);
  readonly closeRequested = output();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly prefix = `player-settings-${panels++}`;

  protected readonly state = computed(() => this.player().state());
  protected readonly capabilities = computed(() => this.player().capabilities());
  protected readonly groups = computed(
    () => summarizePlayerSettings(this.capabilities(), this.state()).groups,
  );
  protected readonly defaultAspect = computed(() => defaultAspect(this.state()));
  protected readonly delay = computed(() => formatSubtitleDelay(this.state().subtitleDelaySeconds));
  protected readonly speedText = formatPlaybackSpeed;
  protected readonly subtitleSizes = SUBTITLE_SIZES;
  protected readonly subtitleColors = SUBTITLE_COLORS;
  protected readonly delayStep = SUBTITLE_DELAY_STEP_SECONDS;

  constructor() {
    // Read while the panel is being created, so it tells how it was opened. The focus itself has
    // to wait for the first render.
    const isByKeyboard = inject(InputModalityDetector).mostRecentModality === 'keyboard';
    afterNextRender(() => {
      // Only a keyboard user is taken into the dialog. The host can take the focus because of its
      // tabindex of -1.
      if (isByKeyboard) this.host.focus({ preventScroll: true });
    });
    // Runs after rendering, when the group is in the page, and again whenever another group is
    // asked for. With 'nearest', a group that is already in view does not move.
    afterRenderEffect(() => {
      const group = this.focusGroup();
      if (group) this.host.querySelector(`[data-group="${group}"]`)?.scrollIntoView({ block: 'nearest' });
    });
  }

  /** Of a heading. */
  protected id(name: string): string {
    return `${this.prefix}-${name}`;
  }

  protected delaySubtitlesBy(seconds: number): void {
    // Starts from the delay that the player reports: at 0.5 s, a step of -0.5 asks for 0. The sum
    // is normalized before it is sent.
    this.delaySubtitles(this.state().subtitleDelaySeconds + seconds);
  }

  protected delaySubtitles(seconds: number): void {
    this.player().commands.setSubtitleDelay(normalizeSubtitleDelay(seconds));
  }

  protected styleSubtitles(change: Partial<SubtitleStyle>): void {
    // Sends the whole style with the change on top, so a new colour keeps the size that was set.
    this.player().commands.setSubtitleStyle({ ...this.state().subtitleStyle, ...change });
  }
}
