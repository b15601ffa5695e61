import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialog } from '@angular/material/dialog';
import { ResolveEnd, Router } from '@angular/router';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { sendEscape } from '~/core/dom/close-by-back';
import { hasOpenSurface, isTextField } from '~/core/dom/page-state';
import { SettingsStore } from '~/core/settings/settings.store';
import { RemoteKeysService } from '../remote-keys.service';
import { TvRuntimeService } from '../tv-runtime.service';
import { resolveBackNavigationPath, sourceOfPath } from './back-navigation-path';
import { NavigationBackExitDialogComponent } from './navigation-back-exit-dialog.component';

/** Marks a navigation that leads back: the page comes as its state says. */
export const RETURN = 'return';

/** A page with all that its entry in the browser's history says of it. */
interface LeftPage {
  url: string;
  state: Record<string, unknown>;
}

/** A tooltip takes the key and closes, though there is nothing of it to go back from. So long it takes to go. */
const TOOLTIP = '.mat-mdc-tooltip-show';
const TOOLTIP_GOES_MS = 150;

/** What Tizen gives a web application to end itself. */
interface TizenWindow {
  tizen?: { application?: { getCurrentApplication?(): { exit?(): void } | null } };
}

/** The back key of a remote leads one level up, and out of the program from the top. Does nothing off a TV. */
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
  /** From where the open source was opened, such as the list of all channels. */
  private openedFrom?: LeftPage;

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
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      // Here the address and its entry are still those of the page that is left.
      if (event instanceof ResolveEnd) this.noteOpener(event.urlAfterRedirects);
    });
  }

  private noteOpener(url: string): void {
    const [source, left] = [sourceOfPath(url), sourceOfPath(this.router.url)];
    if (source === left) return;
    // Who goes back to a source doesn't open it.
    const isOpened = source && !left && this.router.currentNavigation()?.trigger !== 'popstate';
    const state = window.history.state as Record<string, unknown> | null;
    this.openedFrom = isOpened ? { url: this.router.url, state: { ...state } } : undefined;
  }

  private onKey(event: KeyboardEvent): void {
    if (event.defaultPrevented || event.repeat || event.metaKey || event.ctrlKey || event.altKey) return;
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
    if (this.hadOpenSurface || isTextField(target)) return false;
    if (target instanceof Element && target.closest('[inert]')) return false;
    if (this.document.fullscreenElement) {
      void this.document.exitFullscreen();
      return true;
    }
    const top = this.settings.showDashboard() ? '/workspace/dashboard' : '/workspace/sources';
    const path = resolveBackNavigationPath(this.router.url, top);
    const { url, state } = this.openedFrom ?? {};
    if (path === top && url) void this.router.navigateByUrl(url, { state, info: RETURN });
    else if (path) void this.router.navigateByUrl(path);
    else this.askToExit();
    return true;
  }

  private askToExit(): void {
    this.dialogs
      .open<NavigationBackExitDialogComponent, void, boolean>(NavigationBackExitDialogComponent)
      .afterClosed()
      .subscribe((shallExit) => {
        if (shallExit) this.exit();
      });
  }

  private exit(): void {
    const window = this.document.defaultView as (Window & TizenWindow) | null;
    const bridge = desktopBridge();
    const application = window?.tizen?.application?.getCurrentApplication?.();
    if (bridge?.closeWindow) void bridge.closeWindow();
    else if (application?.exit) application.exit();
    else window?.close();
  }
}
