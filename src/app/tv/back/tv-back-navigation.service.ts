import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { Router } from '@angular/router';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { sendEscape } from '~/core/dom/close-by-back';
import { hasModifier, hasOpenSurface } from '~/core/dom/page-state';
import { SettingsStore } from '~/core/settings/settings.store';
import { RemoteKeysService } from '../remote-keys.service';
import { TvRuntimeService } from '../tv-runtime.service';
import { resolveBackNavigationPath } from './back-navigation-path';
import { NavigationBackExitDialogComponent } from './navigation-back-exit-dialog.component';

/** A tooltip takes the key and closes, though there is nothing of it to go back from. So long it takes to go. */
const TOOLTIP = '.mat-mdc-tooltip-show';
const TOOLTIP_GOES_MS = 150;

/** What sets give a web application, and not the pages in their browser: there a page can't end itself. */
interface ApplicationWindow {
  tizen?: { application?: { getCurrentApplication?(): { exit?(): void } | null } };
  webOSSystem?: object;
  PalmSystem?: object;
}

/** The back key of a remote leads where the user came from, and out of the program from its first page. Does nothing off a TV. */
@Injectable({ providedIn: 'root' })
export class TvBackNavigationService {
  private readonly document = inject(DOCUMENT);
  private readonly keys = inject(RemoteKeysService);
  private readonly router = inject(Router);
  private readonly settings = inject(SettingsStore);
  private readonly dialogs = inject(MatDialog);
  /** Whether a dialog or menu was there when the press began; Escape may have closed it since. */
  private hadOpenSurface = false;
  /** Whether a control or its page has acted on the press, before tooltips and dialogs get it. */
  private isTakenByPage = false;

  constructor() {
    const window = this.document.defaultView;
    if (!window || !inject(TvRuntimeService).tvFocusEnabled()) return;
    const listening = new AbortController();
    inject(DestroyRef).onDestroy(() => listening.abort());
    const { signal } = listening;
    const onStart = (): void => void (this.hadOpenSurface = hasOpenSurface());
    window.addEventListener('keydown', onStart, { capture: true, signal });
    const onPageDone = (event: Event): void => void (this.isTakenByPage = event.defaultPrevented);
    this.document.body.addEventListener('keydown', onPageDone, { signal });
    window.addEventListener('keydown', (event) => this.onKey(event), { signal });
  }

  private onKey(event: KeyboardEvent): void {
    if (event.defaultPrevented || event.repeat || hasModifier(event)) return;
    if (this.keys.normalize(event) !== 'back') return;
    const hasActed = event.key === 'Escape' ? this.goBack(event.target) : this.sendEscape(event.target);
    if (hasActed) event.preventDefault();
  }

  /** Each make has its own back key, but dialogs, players and pages know Escape. It comes by here as well. */
  private sendEscape(target: EventTarget | null): boolean {
    const hasTooltip = this.document.querySelector(TOOLTIP) !== null;
    const hasActed = sendEscape(target);
    const again = (): void => void (this.document.activeElement === target && this.sendEscape(target));
    if (hasActed && hasTooltip && !this.isTakenByPage) setTimeout(again, TOOLTIP_GOES_MS);
    return hasActed;
  }

  private goBack(target: EventTarget | null): boolean {
    if (this.hadOpenSurface) return false;
    if (target instanceof Element && target.closest('[inert]')) return false;
    if (this.document.fullscreenElement) {
      void this.document.exitFullscreen();
      return true;
    }
    const top = this.settings.showDashboard() ? '/workspace/dashboard' : '/workspace/sources';
    const path = resolveBackNavigationPath(this.router.url, top);
    const exit = path ? null : this.findExit();
    // How many pages of the program lie behind this one.
    const { depth } = (window.history.state ?? {}) as { depth?: number };
    if (path && depth) window.history.back();
    else if (path) void this.router.navigateByUrl(path);
    else if (exit) this.askToExit(exit);
    else return false;
    return true;
  }

  private askToExit(exit: () => void): void {
    this.dialogs
      .open<NavigationBackExitDialogComponent, void, boolean>(NavigationBackExitDialogComponent)
      .afterClosed()
      .subscribe((shallExit) => {
        if (shallExit) exit();
      });
  }

  private findExit(): (() => void) | null {
    const bridge = desktopBridge();
    if (bridge?.closeWindow) return () => void bridge.closeWindow?.();
    const window = this.document.defaultView as (Window & ApplicationWindow) | null;
    const application = window?.tizen?.application?.getCurrentApplication?.();
    if (application?.exit) return () => application.exit?.();
    return window?.webOSSystem || window?.PalmSystem ? () => window.close() : null;
  }
}
