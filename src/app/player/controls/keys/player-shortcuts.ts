import { arePlayerKeysSuspended, isWithin, PLAYER_INTERACTIVE_SELECTOR } from '../surface/event-targets';
import { PlaybackKeyOwners } from './playback-key-owners';

/** What keys do to a player, and what they can do now. */
export interface PlayerKeyHandlers {
  isAvailable(): boolean;
  /** Takes no keys while something covers it. */
  hostElement?(): Element | null;
  canTogglePaused(): boolean;
  canSeek(): boolean;
  canAdjustVolume(): boolean;
  togglePaused(): void;
  seekBy(seconds: number): void;
  /** From -1 to 1. */
  adjustVolume(delta: number): void;
}

export interface PlayerShortcutHandlers extends PlayerKeyHandlers {
  /** The arrow keys belong to a remote control. */
  arrowsDisabled?(): boolean;
  canToggleFullscreen(): boolean;
  toggleFullscreen(): void;
  toggleMute(): void;
  /** Closes what the player has open, if anything. */
  onEscape(): boolean;
}

export const SEEK_STEP_SECONDS = 5;
export const VOLUME_STEP = 0.05;

/** The keyboard shortcuts of one player. They work anywhere on the page except in fields and on controls. */
export class PlayerShortcuts {
  private static readonly owners = new PlaybackKeyOwners<PlayerShortcuts>();

  private handlers?: PlayerShortcutHandlers;
  private listening?: AbortController;

  attach(handlers: PlayerShortcutHandlers): void {
    this.detach();
    this.handlers = handlers;
    this.listening = new AbortController();
    PlayerShortcuts.owners.add(this);
    document.addEventListener('keydown', (event) => this.onKey(event, handlers), {
      signal: this.listening.signal,
    });
  }

  /** This player was used last. */
  activate(): void {
    PlayerShortcuts.owners.activate(this);
  }

  detach(): void {
    this.listening?.abort();
    this.handlers = undefined;
    PlayerShortcuts.owners.remove(this);
  }

  isAvailable(): boolean {
    return this.handlers?.isAvailable() ?? false;
  }

  private onKey(event: KeyboardEvent, handlers: PlayerShortcutHandlers): void {
    if (event.defaultPrevented || arePlayerKeysSuspended(handlers.hostElement?.())) return;
    if (event.key === 'Escape') {
      if (handlers.onEscape()) event.preventDefault();
      return;
    }
    if (event.metaKey || event.ctrlKey || event.altKey) return;
    if (isWithin(event.target, PLAYER_INTERACTIVE_SELECTOR) || !PlayerShortcuts.owners.isOwner(this)) return;
    const action = this.actionOf(event.key, handlers);
    if (!action) return;
    event.preventDefault();
    action();
  }

  private actionOf(key: string, handlers: PlayerShortcutHandlers): (() => void) | false {
    if (key.startsWith('Arrow') && handlers.arrowsDisabled?.()) return false;
    switch (key.toLowerCase()) {
      case ' ':
      case 'k':
        return handlers.canTogglePaused() && (() => handlers.togglePaused());
      case 'f':
        return handlers.canToggleFullscreen() && (() => handlers.toggleFullscreen());
      case 'm':
        return handlers.canAdjustVolume() && (() => handlers.toggleMute());
      case 'arrowleft':
        return handlers.canSeek() && (() => handlers.seekBy(-SEEK_STEP_SECONDS));
      case 'arrowright':
        return handlers.canSeek() && (() => handlers.seekBy(SEEK_STEP_SECONDS));
      case 'arrowup':
        return handlers.canAdjustVolume() && (() => handlers.adjustVolume(VOLUME_STEP));
      case 'arrowdown':
        return handlers.canAdjustVolume() && (() => handlers.adjustVolume(-VOLUME_STEP));
      default:
        return false;
    }
  }
}
