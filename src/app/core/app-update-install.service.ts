import { Injectable } from '@angular/core';
import type { AppUpdateStatus } from '~common/bridge/bridge-records';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';

/** Keeps the window from closing over unsaved changes, except for an installation. */
export interface AppUpdateUnloadGuard {
  suspendForAppQuit(): void;
  resumeAfterAbortedAppQuit(): void;
}

/** Installs a downloaded version, which ends the program. */
@Injectable({ providedIn: 'root' })
export class AppUpdateInstallService {
  private readonly guards = new Set<AppUpdateUnloadGuard>();
  private isQuitPending = false;

  constructor() {
    followHost('onAppUpdateStatusChange', ({ status }) => {
      if (status === 'error' && this.isQuitPending) this.abortQuit();
    });
  }

  /** Gives the function that takes the guard out again. */
  registerUnloadGuard(guard: AppUpdateUnloadGuard): () => void {
    this.guards.add(guard);
    return () => this.guards.delete(guard);
  }

  /** Null where the program can't install anything. With the status `downloaded` it is about to end. */
  async installAppUpdate(): Promise<AppUpdateStatus | null> {
    const install = desktopBridge()?.installAppUpdate;
    if (!install) return null;
    this.isQuitPending = true;
    this.guards.forEach((guard) => guard.suspendForAppQuit());
    try {
      const status = await install();
      if (status.status !== 'downloaded') this.abortQuit();
      return status;
    } catch (error) {
      this.abortQuit();
      throw error;
    }
  }

  private abortQuit(): void {
    this.isQuitPending = false;
    this.guards.forEach((guard) => guard.resumeAfterAbortedAppQuit());
  }
}
