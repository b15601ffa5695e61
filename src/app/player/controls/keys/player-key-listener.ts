import { arePlayerKeysSuspended } from '../surface/event-targets';
import type { PlaybackKeyOwners } from './playback-key-owners';
import type { PlayerKeyHandlers } from './player-key-actions';

/** Hears the keys of the page for one player, from `attach` to `detach`. */
export abstract class PlayerKeyListener<Handlers extends PlayerKeyHandlers> {
  private handlers?: Handlers;
  private listening?: AbortController;

  protected constructor(private readonly owners: PlaybackKeyOwners) {}

  /** For a key that nobody has handled yet. */
  protected abstract onKey(event: KeyboardEvent, handlers: Handlers): void;

  attach(handlers: Handlers): void {
    this.detach();
    this.handlers = handlers;
    this.listening = new AbortController();
    this.owners.add(this);
    const onKey = (event: KeyboardEvent): void => {
      if (event.defaultPrevented || arePlayerKeysSuspended(handlers.hostElement?.())) return;
      this.onKey(event, handlers);
    };
    document.addEventListener('keydown', onKey, { signal: this.listening.signal });
  }

  /** To be called when the user turns to this player. */
  activate(): void {
    this.owners.activate(this);
  }

  detach(): void {
    this.listening?.abort();
    this.handlers = undefined;
    this.owners.remove(this);
  }

  isAvailable(): boolean {
    return this.handlers?.isAvailable() ?? false;
  }

  protected isOwner(): boolean {
    return this.owners.isOwner(this);
  }
}
