/*
 * Builds a `ControlledPlayer` around a controller that consists of two signals. A test writes to
 * the returned `state` and sees how the player follows.
 */
import { signal, type WritableSignal } from '@angular/core';
import {
  createDefaultPlayerState,
  DEFAULT_PLAYER_CAPABILITIES,
  type PlayerCapabilities,
  type PlayerController,
  type PlayerControllerState,
} from '~/player/controller/player-controller';
import { ControlledPlayer } from '~/player/controls/controlled-player';

/** A player for tests of its controls, whose state is set by hand. */
export function createControlledPlayer(
  given: Partial<PlayerControllerState> = {},
  can: Partial<PlayerCapabilities> = {},
): { player: ControlledPlayer; state: WritableSignal<PlayerControllerState> } {
  const state = signal({ ...createDefaultPlayerState(), ...given });
  const capabilities = signal({ ...DEFAULT_PLAYER_CAPABILITIES, ...can });
  // The cast hides that the controller has no methods: code that calls one fails here.
  const controller = { state, capabilities } as unknown as PlayerController;
  return { player: new ControlledPlayer(signal(controller)), state };
}
