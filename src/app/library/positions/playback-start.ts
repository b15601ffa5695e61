import { signal } from '@angular/core';
import type { ExternalPlayerSession } from '~common/players/player-records';

export interface PendingStartTracker<Owner> {
  /** Notes that playback is about to begin, in place of any earlier start. */
  begin(owner: Owner): number;
  /** Ends the wait, unless a newer start has begun. */
  settle(startId: number): void;
  /** Reactive. */
  isPendingFor(owner: Owner): boolean;
}

/** Knows for whom a stream is being looked up, so that a page can show it on the button that was pressed. */
export function createPendingStartTracker<Owner = string>(): PendingStartTracker<Owner> {
  const pending = signal<{ startId: number; owner: Owner } | null>(null);
  let lastStartId = 0;
  return {
    begin: (owner) => {
      pending.set({ startId: ++lastStartId, owner });
      return lastStartId;
    },
    settle: (startId) => pending.update((start) => (start?.startId === startId ? null : start)),
    isPendingFor: (owner) => {
      const start = pending();
      return start !== null && start.owner === owner;
    },
  };
}

/** Whether mpv or VLC is still there. After an error it may be. */
export function isExternalSessionActive(session: ExternalPlayerSession | null | undefined): boolean {
  if (!session || session.status === 'closed') return false;
  return session.status !== 'error' || session.canClose;
}
