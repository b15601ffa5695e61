import { computed, Injectable, signal } from '@angular/core';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { desktopBridge } from '~/core/bridge/bridge-access';
import type { ExternalPlayback } from '~/library/portal-tokens';

/** Follows what runs in mpv or VLC, and closes it. */
@Injectable({ providedIn: 'root' })
export class ExternalPlaybackService implements ExternalPlayback {
  private readonly session = signal<ExternalPlayerSession | null>(null);
  private readonly dismissedSessionId = signal<string | null>(null);

  readonly activeSession = this.session.asReadonly();
  readonly visibleSession = computed(() => {
    const session = this.session();
    const isHidden = session?.status === 'closed' || session?.id === this.dismissedSessionId();
    return isHidden ? null : session;
  });

  constructor() {
    // Lives as long as the page, as the subscription does.
    desktopBridge()?.onExternalPlayerSessionUpdate?.((session) => this.adopt(session));
  }

  dismissActiveSession(): void {
    const session = this.session();
    if (session) this.dismissedSessionId.set(session.id);
  }

  async closeSession(session: ExternalPlayerSession | null): Promise<void> {
    if (!session) return;
    const { id, canClose } = session;
    const dismissedBefore = this.dismissedSessionId();
    this.dismissedSessionId.set(id);
    const bridge = desktopBridge();
    if (!canClose || !bridge?.closeExternalPlayerSession) return;
    try {
      const closed = await bridge.closeExternalPlayerSession(id);
      if (closed) this.adopt(closed);
      else this.markClosed(id);
    } catch (error) {
      this.dismissedSessionId.update((dismissed) => (dismissed === id ? dismissedBefore : dismissed));
      throw error;
    }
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

  private markClosed(id: string): void {
    this.session.update((session) =>
      session?.id === id
        ? { ...session, status: 'closed', canClose: false, updatedAt: new Date().toISOString() }
        : session,
    );
  }
}
