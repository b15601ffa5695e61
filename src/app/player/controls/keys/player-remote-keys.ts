import { hasModifier, isTextInputTarget } from '~/core/dom/page-state';
import type { RemoteKeyAction, RemoteKeysService } from '~/tv/remote-keys.service';
import { isWithin, PLAYER_INTERACTIVE_SELECTOR } from '../surface/event-targets';
import { PlaybackKeyOwners } from './playback-key-owners';
import { playbackKeyAction, type PlayerKeyHandlers } from './player-key-actions';
import { PlayerKeyListener } from './player-key-listener';

export interface PlayerRemoteKeyHandlers extends PlayerKeyHandlers {
  /** Whether this is a TV. */
  enabled(): boolean;
  anyMenuOpen(): boolean;
  closeMenus(): void;
  toggleSettings(): void;
}

/** The keys of a remote control on one player, as far as they do not move the focus. */
export class PlayerRemoteKeys extends PlayerKeyListener<PlayerRemoteKeyHandlers> {
  private static readonly owners = new PlaybackKeyOwners();

  constructor(private readonly remoteKeys: RemoteKeysService) {
    super(PlayerRemoteKeys.owners);
  }

  protected onKey(event: KeyboardEvent, player: PlayerRemoteKeyHandlers): void {
    if (!player.enabled() || !player.isAvailable() || hasModifier(event)) return;
    const key = this.remoteKeys.normalize(event);
    if (!key || isTextInputTarget(event) || !this.isOwner()) return;
    if (key === 'ok' && isWithin(event.target, PLAYER_INTERACTIVE_SELECTOR)) return;
    const action = remoteAction(key, player);
    if (!action) return;
    event.preventDefault();
    action();
  }
}

function remoteAction(key: RemoteKeyAction, player: PlayerRemoteKeyHandlers): (() => void) | null {
  switch (key) {
    case 'back':
      return player.anyMenuOpen() ? () => player.closeMenus() : null;
    case 'menu':
      return () => player.toggleSettings();
    case 'ok':
    case 'playpause':
      return playbackKeyAction('play', player);
    default:
      return playbackKeyAction(key, player);
  }
}
