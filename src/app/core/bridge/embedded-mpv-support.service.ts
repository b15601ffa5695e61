import { computed, Injectable, signal } from '@angular/core';
import type { EmbeddedMpvSupport } from '~common/players/player-records';
import { createLogger } from '~/core/logging/logger';
import { desktopBridge } from './bridge-access';

const logger = createLogger('EmbeddedMpvSupportService');

/** Whether the player that draws into the page works on this machine. The host is asked once. */
@Injectable({ providedIn: 'root' })
export class EmbeddedMpvSupportService {
  private readonly answer = signal<EmbeddedMpvSupport | null>(null);
  private loading?: Promise<void>;
  private readonly isAnswered = signal(!desktopBridge());

  /** Null until the host has answered, and where it can't. */
  readonly support = this.answer.asReadonly();
  /** Undefined until that is known. */
  readonly isSupported = computed(() => (this.isAnswered() ? this.answer()?.supported === true : undefined));

  /** Gives nothing when there is nothing to wait for. Never rejects. */
  ensureLoaded(): Promise<void> | undefined {
    const bridge = desktopBridge();
    if (this.isAnswered() || !bridge) return undefined;
    return (this.loading ??= bridge
      .getEmbeddedMpvSupport()
      .then((support) => this.answer.set(support))
      .catch((error: unknown) => logger.warn('Could not ask for the embedded player:', error))
      .finally(() => this.isAnswered.set(true)));
  }

  /** Spares the first playback the player's own start. */
  prepareWhenIdle(): void {
    const prepare = (): void => {
      desktopBridge()
        ?.prepareEmbeddedMpv()
        .catch((error: unknown) => logger.warn('Could not prepare the embedded player:', error));
    };
    if (typeof requestIdleCallback === 'function') requestIdleCallback(prepare);
    else setTimeout(prepare);
  }
}
