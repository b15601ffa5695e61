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
  canSkip(): boolean;
  skipBy(seconds: number): void;
}

/** As far as the buttons of the player skip. */
const SKIP_SECONDS = 10;

const MEDIA_KEYS: readonly RemoteKeyAction[] = ['playpause', 'rewind', 'forward'];

/** The keys of a remote control on one player, as far as they do not move the focus. */
export class PlayerRemoteKeys extends PlayerKeyListener<PlayerRemoteKeyHandlers> {
  private static readonly owners = new PlaybackKeyOwners();

  constructor(private readonly remoteKeys: RemoteKeysService) {
    super(PlayerRemoteKeys.owners);
  }

  protected onKey(event: KeyboardEvent, player: PlayerRemoteKeyHandlers): void {
    if (!player.enabled() || !player.isAvailable() || hasModifier(event)) return;
    const key = this.remoteKeys.normalize(event);
    if (!key || !this.isOwner()) return;
    // No field needs the keys that only a remote control has. The space bar and letters may stand for them.
    const isFree = MEDIA_KEYS.includes(key) && event.key.length !== 1;
    if (!isFree && isTextInputTarget(event)) return;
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
    case 'rewind':
    case 'forward': {
      const seconds = key === 'forward' ? SKIP_SECONDS : -SKIP_SECONDS;
      return player.canSkip() ? () => player.skipBy(seconds) : null;
    }
    default:
      return playbackKeyAction(key, player);
  }
}
