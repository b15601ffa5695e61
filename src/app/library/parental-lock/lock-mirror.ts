import { signal } from '@angular/core';
import type { ParentalLockMap } from '~common/bridge/bridge-records';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';

interface HostFilter {
  active: boolean;
  /** Absent while the page can't read them: the host keeps those it has. */
  locks?: ParentalLockMap;
}

/** Tells the host which categories to leave out of its answers. */
export class LockMirror {
  private readonly logger = createLogger('ParentalLockService');
  private readonly lastAnswer = signal({ isFiltered: desktopBridge() === undefined });
  private wanted: HostFilter = { active: true };
  private sending?: Promise<boolean>;

  /** Whether the host leaves out what it should. Each answer is a new record: lists are worth reading again then. */
  readonly answer = this.lastAnswer.asReadonly();

  /**
   * Answers whether the host took over the newest state, which may be newer than this change: one message is under way
   * at a time, and the next carries all that came meanwhile.
   */
  update(change: Partial<HostFilter>): Promise<boolean> {
    this.wanted = { ...this.wanted, ...change };
    return (this.sending ??= this.send());
  }

  /** Resolves when the host has taken over, or refused, the newest state. */
  async settled(): Promise<void> {
    await this.sending;
  }

  private async send(): Promise<boolean> {
    let state: HostFilter;
    let isFiltered: boolean;
    do {
      state = this.wanted;
      isFiltered = await this.ask(state);
    } while (state !== this.wanted);
    this.sending = undefined;
    if (desktopBridge()) this.lastAnswer.set({ isFiltered });
    return isFiltered;
  }

  private async ask(state: HostFilter): Promise<boolean> {
    const bridge = desktopBridge();
    if (!bridge) return true;
    try {
      return (await bridge.dbSetParentalLockState(state)).success;
    } catch (error) {
      this.logger.error('The host could not take over the parental lock:', error);
      return false;
    }
  }
}
