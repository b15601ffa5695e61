import { computed, type Signal } from '@angular/core';
import { hasSameContent } from '~/core/same-content';
import type {
  PlayerCommands,
  PlayerController,
  PlayerControllerState,
  PlayerRecordingState,
} from '../controller/player-controller';

/** The state of a player without what runs on by itself. */
export type PlaybackState = Omit<PlayerControllerState, 'positionSeconds' | 'recording'> & {
  recording: Omit<PlayerRecordingState, 'elapsedSeconds'>;
};

export interface PlaybackClock {
  positionSeconds: number;
  recordedSeconds: number;
}

/**
 * A player as its controls read it. Engines report a whole new state several times a second; here only the clock
 * changes as often, everything else when its content does.
 */
export class ControlledPlayer {
  readonly state: Signal<PlaybackState> = computed(
    () => {
      const { positionSeconds: _, recording, ...state } = this.controller().state();
      const { elapsedSeconds: __, ...recordingState } = recording;
      return { ...state, recording: recordingState };
    },
    { equal: hasSameContent },
  );
  readonly clock: Signal<PlaybackClock> = computed(
    () => {
      const { positionSeconds, recording } = this.controller().state();
      return { positionSeconds, recordedSeconds: recording.elapsedSeconds };
    },
    { equal: hasSameContent },
  );
  readonly capabilities = computed(() => this.controller().capabilities(), { equal: hasSameContent });
  readonly canSeek = computed(() => this.capabilities().seek && this.state().canSeek);

  constructor(readonly controller: Signal<PlayerController>) {}

  get commands(): PlayerCommands {
    return this.controller().commands;
  }
}
