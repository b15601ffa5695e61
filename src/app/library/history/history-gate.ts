import { Injectable } from '@angular/core';
import { followHost } from '~/core/bridge/follow-host';
import { createLogger } from '~/core/logging/logger';

/** Tells a playback by its session, or by any of its addresses where it has no session. */
export interface HistoryGateTarget {
  sessionKey?: string | null;
  streamUrls: readonly (string | null | undefined)[];
}

interface NormalizedTarget {
  sessionKey: string | null;
  streamUrls: string[];
}

const MAX_PENDING = 20;

/** Holds back entries of the history until their stream has really played. */
@Injectable({ providedIn: 'root' })
export class HistoryGate {
  private readonly logger = createLogger('HistoryGate');
  private pending: { target: NormalizedTarget; commit: () => void }[] = [];

  constructor() {
    followHost('onExternalPlayerSessionUpdate', ({ status, streamUrl }) => {
      if (status === 'playing') this.confirm({ streamUrls: [streamUrl] });
    });
  }

  /** Commits at once when nothing could ever confirm the target. Of many that wait, the oldest are given up. */
  defer(target: HistoryGateTarget, commit: () => void): void {
    const normalized = normalize(target);
    if (normalized.sessionKey === null && normalized.streamUrls.length === 0) this.run(commit);
    else this.pending = [...this.pending, { target: normalized, commit }].slice(-MAX_PENDING);
  }

  confirm(played: HistoryGateTarget): void {
    const confirmed = normalize(played);
    const matches = ({ sessionKey, streamUrls }: NormalizedTarget): boolean =>
      sessionKey === null
        ? streamUrls.some((url) => confirmed.streamUrls.includes(url))
        : sessionKey === confirmed.sessionKey;
    const ready = this.pending.filter(({ target }) => matches(target));
    this.pending = this.pending.filter((entry) => !ready.includes(entry));
    for (const { commit } of ready) this.run(commit);
  }

  private run(commit: () => void): void {
    try {
      commit();
    } catch (error) {
      this.logger.error('Failed to record recently viewed item:', error);
    }
  }
}

function normalize({ sessionKey, streamUrls }: HistoryGateTarget): NormalizedTarget {
  return {
    sessionKey: sessionKey?.trim() || null,
    streamUrls: streamUrls.map((url) => url?.trim() ?? '').filter((url) => url !== ''),
  };
}
