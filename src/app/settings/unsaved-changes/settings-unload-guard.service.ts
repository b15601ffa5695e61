import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { AppUpdateInstallService, type AppUpdateUnloadGuard } from '~/core/app-update-install.service';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';

export interface SettingsUnloadGuardHost {
  hasChanges(): boolean;
  /** True when the page may be left: nothing is unsaved, or the user saved or gave up the changes. */
  confirmClose(): Promise<boolean>;
}

const logger = createLogger('SettingsUnloadGuardService');

/**
 * Asks before the window closes or reloads over unsaved changes. A browser does so in its own words. The desktop
 * window only refuses, and leaves the question to the page.
 */
@Injectable()
export class SettingsUnloadGuardService implements AppUpdateUnloadGuard {
  private readonly window = inject(DOCUMENT).defaultView;
  private host?: SettingsUnloadGuardHost;
  /** The latest request to close the window; an answer to it answers all. */
  private closeRequest = 0;
  /** What the user is being asked about. */
  private intent: 'close' | 'reload' | null = null;

  constructor() {
    const stopListening = desktopBridge()?.onWindowCloseRequested?.((request) => {
      this.closeRequest = request;
      void this.ask('close');
    });
    const unregister = inject(AppUpdateInstallService).registerUnloadGuard(this);
    inject(DestroyRef).onDestroy(() => {
      stopListening?.();
      unregister();
      this.suspendForAppQuit();
    });
  }

  activate(host: SettingsUnloadGuardHost): void {
    this.host = host;
    this.resumeAfterAbortedAppQuit();
  }

  suspendForAppQuit(): void {
    this.window?.removeEventListener('beforeunload', this.holdBack);
    void desktopBridge()?.setWindowCloseGuard?.(false);
  }

  resumeAfterAbortedAppQuit(): void {
    this.window?.addEventListener('beforeunload', this.holdBack);
    void desktopBridge()?.setWindowCloseGuard?.(true);
  }

  private readonly holdBack = (event: BeforeUnloadEvent): void => {
    if (!this.host?.hasChanges()) return;
    event.preventDefault();
    // Also comes before a request to close, which then takes its place.
    if (desktopBridge()) setTimeout(() => void this.ask('reload'));
  };

  /** One question at a time; closing the window outdoes loading the page anew. */
  private async ask(intent: 'close' | 'reload'): Promise<void> {
    if (this.intent) {
      if (intent === 'close') this.intent = intent;
      return;
    }
    this.intent = intent;
    const mayLeave = await this.host?.confirmClose().catch((error: unknown) => {
      logger.error('Could not ask about unsaved changes:', error);
      return false;
    });
    const decided = this.intent;
    const answered = this.closeRequest;
    try {
      if (decided === 'close') {
        if (mayLeave) await desktopBridge()?.confirmWindowClose?.();
        else await desktopBridge()?.cancelWindowClose?.(answered);
      } else if (mayLeave) {
        this.window?.location.reload();
      }
    } catch (error) {
      logger.error('Could not answer the window:', error);
    } finally {
      this.intent = null;
    }
    // The window was to be closed once more while the refusal was on its way.
    if (!mayLeave && this.closeRequest !== answered) await this.ask('close');
  }
}
