import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { AppUpdateInstallService, type AppUpdateUnloadGuard } from './app-update-install.service';
import { desktopBridge } from './bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import { createLogger } from './logging/logger';

/** Something that would be lost with the page. */
export interface Unfinished {
  isThere(): boolean;
  /** Asks the user. True when the page may go. */
  confirmLoss(): Promise<boolean>;
}

const logger = createLogger('UnloadGuardService');

/**
 * Asks before the window closes or reloads over something unfinished. A browser does so in its own words. The desktop
 * window only refuses, and leaves the question to the page.
 */
@Injectable({ providedIn: 'root' })
export class UnloadGuardService implements AppUpdateUnloadGuard {
  private readonly window = inject(DOCUMENT).defaultView;
  private readonly guarded = new Set<Unfinished>();
  /** The latest request to close the window; an answer to it answers all. */
  private closeRequest = 0;
  /** What the user is being asked about. */
  private intent: 'close' | 'reload' | null = null;

  constructor() {
    followHost('onWindowCloseRequested', (request) => this.requestClose(request));
    const unregister = inject(AppUpdateInstallService).registerUnloadGuard(this);
    inject(DestroyRef).onDestroy(() => {
      unregister();
      this.suspendForAppQuit();
    });
  }

  /** Gives the function that ends it. */
  guard(unfinished: Unfinished): () => void {
    this.guarded.add(unfinished);
    this.resumeAfterAbortedAppQuit();
    return () => {
      this.guarded.delete(unfinished);
      if (this.guarded.size === 0) this.suspendForAppQuit();
    };
  }

  hasUnfinished(): boolean {
    return [...this.guarded].some((unfinished) => unfinished.isThere());
  }

  /** Closes the window when the user lets everything go. */
  requestClose(request: number): void {
    this.closeRequest = request;
    void this.ask('close');
  }

  suspendForAppQuit(): void {
    this.window?.removeEventListener('beforeunload', this.holdBack);
    void desktopBridge()?.setWindowCloseGuard(false);
  }

  resumeAfterAbortedAppQuit(): void {
    if (this.guarded.size === 0) return;
    this.window?.addEventListener('beforeunload', this.holdBack);
    void desktopBridge()?.setWindowCloseGuard(true);
  }

  private readonly holdBack = (event: BeforeUnloadEvent): void => {
    if (!this.hasUnfinished()) return;
    event.preventDefault();
    // Chromium before 119 asks only for this.
    event.returnValue = true;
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
    const mayLeave = await this.confirmLoss().catch((error: unknown) => {
      logger.error('Could not ask about what would be lost:', error);
      return false;
    });
    const decided = this.intent;
    const answered = this.closeRequest;
    try {
      if (decided === 'close') {
        if (mayLeave) await desktopBridge()?.confirmWindowClose();
        else await desktopBridge()?.cancelWindowClose(answered);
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

  private async confirmLoss(): Promise<boolean> {
    for (const unfinished of this.guarded)
      if (unfinished.isThere() && !(await unfinished.confirmLoss())) return false;
    return true;
  }
}
