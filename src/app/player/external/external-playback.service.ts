import { computed, Injectable, signal } from '@angular/core';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import type { ExternalPlayback } from '~/library/portal-tokens';
import { isExternalSessionActive } from '~/library/positions/playback-start';

/** Follows what runs in mpv or VLC, and closes it. */
@Injectable({ providedIn: 'root' })
export class ExternalPlaybackService implements ExternalPlayback {
  private readonly session = signal<ExternalPlayerSession | null>(null);
  private readonly running = signal<ReadonlyMap<string, ExternalPlayerSession>>(new Map());
  private readonly dismissedSessionId = signal<string | null>(null);
  /** Windows that are ended to make room for another one. */
  private readonly replacedIds = new Set<string>();
  private repeatedStream?: string;

  readonly activeSession = this.session.asReadonly();
  readonly visibleSession = computed(() => {
    const session = this.session();
    const isHidden = session?.status === 'closed' || session?.id === this.dismissedSessionId();
    return isHidden ? null : session;
  });
  /** Every window that is still open: the others go on while the card shows the newest. */
  readonly runningSessions = computed(() => [...this.running().values()]);

  constructor() {
    followHost('onExternalPlayerSessionUpdate', (session) => this.follow(session));
    void this.takeOver();
  }

  /** The windows that were opened before the page was loaded anew. */
  private async takeOver(): Promise<void> {
    const open =
      (await desktopBridge()
        ?.getExternalPlayerSessions()
        .catch(() => undefined)) ?? [];
    // The newest is the one to show.
    for (const session of open.reverse()) {
      const isKnown = this.session()?.id === session.id || this.running().has(session.id);
      if (!isKnown) this.follow(session);
    }
  }

  dismissActiveSession(): void {
    const session = this.session();
    if (session) this.dismissedSessionId.set(session.id);
  }

  async closeSession(session: ExternalPlayerSession | null): Promise<void> {
    if (!session) return;
    const { id, canClose } = session;
    const dismissedBefore = this.dismissedSessionId();
    if (id === this.session()?.id) this.dismissedSessionId.set(id);
    const bridge = desktopBridge();
    if (!canClose || !bridge?.closeExternalPlayerSession) return;
    try {
      const closed = await bridge.closeExternalPlayerSession(id);
      this.follow(
        closed ?? { ...session, status: 'closed', canClose: false, updatedAt: new Date().toISOString() },
      );
    } catch (error) {
      this.dismissedSessionId.update((dismissed) => (dismissed === id ? dismissedBefore : dismissed));
      throw error;
    }
  }

  /** Ends a window whose card another one takes over at once. */
  async replaceSession({ id }: ExternalPlayerSession): Promise<void> {
    this.replacedIds.add(id);
    try {
      await desktopBridge()?.closeExternalPlayerSession(id);
    } finally {
      this.replacedIds.delete(id);
    }
  }

  /** While a stream is tried again and again, its card does not speak of failures. */
  repeatStream(streamUrl: string | undefined): void {
    this.repeatedStream = streamUrl;
  }

  private follow(update: ExternalPlayerSession): void {
    this.running.update((sessions) => {
      const others = new Map(sessions);
      if (isExternalSessionActive(update)) others.set(update.id, update);
      else others.delete(update.id);
      return others;
    });
    if (!this.isFollowedByAnother(update)) this.adopt(update);
  }

  private isFollowedByAnother({ id, status, streamUrl }: ExternalPlayerSession): boolean {
    return status === 'error' ? streamUrl === this.repeatedStream : this.replacedIds.has(id);
  }

  /** Late news of an earlier session do not displace the current one. */
  private adopt(update: ExternalPlayerSession): void {
    const active = this.session();
    const replacesActive = update.restoredFromSessionId === active?.id;
    const isNew = update.status === 'launching' || replacesActive;
    if (active && active.id !== update.id && !isNew) return;
    this.session.set(update);
    if (isNew) this.dismissedSessionId.set(null);
  }
}
