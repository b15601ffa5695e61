/*
 * Turns key presses on the page into actions of one player. An event passes the checks in onKey,
 * then shortcutAction looks up its key name and gives back a closure or null. Only a closure marks
 * the event as handled, so a key without an action keeps its normal effect in the browser.
 */
import { keyName } from '~/core/dom/keyboard';
import { hasModifier } from '~/core/dom/page-state';
import { isKeyOfControl } from '../surface/event-targets';
import { PlaybackKeyOwners } from './playback-key-owners';
import { playbackKeyAction, type PlaybackKey, type PlayerKeyHandlers } from './player-key-actions';
import { PlayerKeyListener } from './player-key-listener';

export interface PlayerShortcutHandlers extends PlayerKeyHandlers {
  /** The arrow keys belong to a remote control. */
  arrowsDisabled?(): boolean;
  canToggleFullscreen(): boolean;
  toggleFullscreen(): void;
  toggleMute(): void;
  /** Closes what the player has open. Tells whether there was anything. */
  onEscape(): boolean;
}

const PLAYBACK_KEYS: Readonly<Record<string, PlaybackKey>> = {
  ' ': 'play',
  K: 'play',
  ArrowLeft: 'left',
  ArrowRight: 'right',
  ArrowUp: 'up',
  ArrowDown: 'down',
};

/** The keyboard shortcuts of one player. They work anywhere on the page where no control needs them. */
export class PlayerShortcuts extends PlayerKeyListener<PlayerShortcutHandlers> {
  /**
   * Static, so that all instances hand the same owner object to the base class. The remote keys
   * have another one of their own.
   */
  private static readonly owners = new PlaybackKeyOwners();

  constructor() {
    super(PlayerShortcuts.owners);
  }

  protected onKey(event: KeyboardEvent, player: PlayerShortcutHandlers): void {
    // Escape comes before the checks for modifiers, controls and ownership, so it also reaches a
    // player whose control has the focus.
    if (event.key === 'Escape') {
      if (player.onEscape()) event.preventDefault();
      return;
    }
    if (hasModifier(event) || isKeyOfControl(event) || !this.isOwner()) return;
    const action = shortcutAction(keyName(event), player);
    if (!action) return;
    event.preventDefault();
    action();
  }
}

function shortcutAction(key: string, player: PlayerShortcutHandlers): (() => void) | null {
  if (key === 'F') return player.canToggleFullscreen() ? () => player.toggleFullscreen() : null;
  if (key === 'M') return player.canAdjustVolume() ? () => player.toggleMute() : null;
  // Looks at own entries only, as a plain lookup would also find inherited names such as toString.
  if (!Object.hasOwn(PLAYBACK_KEYS, key) || (key.startsWith('Arrow') && player.arrowsDisabled?.()))
    return null;
  return playbackKeyAction(PLAYBACK_KEYS[key], player);
}
