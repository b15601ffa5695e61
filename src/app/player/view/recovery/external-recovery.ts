/*
 * Keeps, as plain data, how far mpv and VLC have come with opening the content, and works out the
 * next states from an event. A launch event stores its number with the target; later answers find
 * their player by that number, and session news finds it by the session id stored on opening. An
 * event that matches no player leaves the states as they are. The functions change nothing in
 * place, so the caller has to keep the returned states and give each launch a number of its own.
 */
import type { ExternalPlayerSession } from '~common/players/player-records';
import type { ExternalPlayerTarget } from '../../diagnostics/playback-recommendations';

/** How far one external player has come with the content that failed in the page. */
export interface ExternalRecoveryState {
  status: 'idle' | 'launching' | 'playing' | 'error';
  /**
   * Counted when a launch begins and not lowered when it fails or is cancelled.
   */
  attempts: number;
  /** Names the newest launch. */
  launch: number | null;
  /** The session that came of it. */
  sessionId: string | null;
}

export type ExternalRecoveryStates = Readonly<Record<ExternalPlayerTarget, ExternalRecoveryState>>;

export type ExternalRecoveryEvent =
  | { type: 'launch'; launch: number; target: ExternalPlayerTarget }
  | { type: 'opened'; launch: number; session: ExternalPlayerSession }
  | { type: 'cancelled' | 'failed'; launch: number }
  /** News of whatever runs in an external player. */
  | { type: 'session'; session: ExternalPlayerSession };

const NEVER_LAUNCHED: ExternalRecoveryState = { status: 'idle', attempts: 0, launch: null, sessionId: null };

export const NO_EXTERNAL_RECOVERY: ExternalRecoveryStates = { mpv: NEVER_LAUNCHED, vlc: NEVER_LAUNCHED };

const STATUS: Record<ExternalPlayerSession['status'], ExternalRecoveryState['status']> = {
  launching: 'launching',
  playing: 'playing',
  error: 'error',
  closed: 'idle',
};

export function isExternalLaunchPending(states: ExternalRecoveryStates): boolean {
  return targetWhere(states, ({ status }) => status === 'launching') !== undefined;
}

/** While a player opens, its button stays where the user has pressed it. */
export function pastAttempts({ status, attempts }: ExternalRecoveryState): number {
  // The first launch sets attempts to 1 at once, which still gives 0 here while the player opens
  // and 1 after that.
  return status === 'launching' ? attempts - 1 : attempts;
}

/** What comes of earlier launches and of other sessions changes nothing. */
export function stepExternalRecovery(
  states: ExternalRecoveryStates,
  event: ExternalRecoveryEvent,
): ExternalRecoveryStates {
  // Without a target the same object comes back, so a signal that holds it sees no change.
  const change = (
    target: ExternalPlayerTarget | undefined,
    changes: Partial<ExternalRecoveryState>,
  ): ExternalRecoveryStates => (target ? { ...states, [target]: { ...states[target], ...changes } } : states);

  switch (event.type) {
    case 'launch': {
      const { target, launch } = event;
      const attempts = states[target].attempts + 1;
      // The new number and the cleared session id cut off the launch before: its late answers and
      // its session's news no longer match.
      return change(target, { status: 'launching', attempts, launch, sessionId: null });
    }
    case 'opened': {
      // The status is not asked for, so a launch already marked as failed can still turn to
      // playing when its session arrives late.
      const target = targetWhere(states, ({ launch }) => launch === event.launch);
      return change(target, { status: STATUS[event.session.status], sessionId: event.session.id });
    }
    case 'session': {
      const target = targetWhere(states, ({ sessionId }) => sessionId === event.session.id);
      return change(target, { status: STATUS[event.session.status] });
    }
    default: {
      // Unlike 'opened', a failure or cancellation counts only while the launch is pending; a
      // player that already plays is not set to error by it.
      const isPending = ({ launch, status }: ExternalRecoveryState): boolean =>
        launch === event.launch && status === 'launching';
      return change(targetWhere(states, isPending), { status: event.type === 'failed' ? 'error' : 'idle' });
    }
  }
}

function targetWhere(
  states: ExternalRecoveryStates,
  matches: (state: ExternalRecoveryState) => boolean,
): ExternalPlayerTarget | undefined {
  return (['mpv', 'vlc'] as const).find((target) => matches(states[target]));
}
