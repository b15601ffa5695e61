/*
 * Builds the frame around the current page and starts the services that run beside it. The
 * constructor sets them going and ends with the startup tasks. Their success sets lookReady, the
 * first activated route sets routeReady, and the startup status takes both; the page counts as
 * covered until that status is complete. Panels are loaded only when their condition first holds,
 * and listeners on the document handle one shortcut and dropped files.
 */
import { Component, DOCUMENT, effect, inject, signal } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { closeSurfacesByBack } from '~/core/dom/close-by-back';
import { commandKey } from '~/core/dom/keyboard';
import { followLongPresses } from '~/core/dom/long-press';
import { PlaybackKeepAwakeService } from '~/core/playback-keep-awake.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { EpgProgressPanelComponent } from '~/epg/imports/epg-progress-panel.component';
import { EpgProgressService } from '~/epg/imports/epg-progress.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import { WORKSPACE_SHELL_ACTIONS } from '~/navigation/workspace-frame';
import { TvBackNavigationService } from '~/tv/back/tv-back-navigation.service';
import { FocusService } from '~/tv/focus/focus.service';
import { ParentalLockEnforcementService } from './parental-lock-enforcement.service';
import { showStartFailure } from './start/splash';
import { StartupStatusComponent } from './start/startup-status.component';
import { StartupTasksService } from './start/startup-tasks.service';
import { ProgramReloadService } from './updates/program-reload.service';
import { UpdateNotificationPanelComponent } from './updates/update-notification-panel.component';
import { WindowControlsComponent } from './window-controls.component';

/** The root component: what covers the window, the current page, and what lives as long as the program. */
@Component({
  selector: 'app-root',
  template: `
    <app-startup-status #status [routeReady]="routeReady()" [lookReady]="lookReady()" />
    <div class="page" [class.covered]="!status.complete()">
      <router-outlet (activate)="routeReady.set(true)" />
    </div>
    @defer (when guideImports.isVisible()) {
      <app-epg-progress-panel />
    }
    @defer (when runtime.isDesktopShell) {
      <app-update-notification-panel />
    }
    @defer (when runtime.usesCustomWindowControls) {
      <app-window-controls />
    }
  `,
  styleUrl: './app.component.scss',
  host: {
    '(document:keydown)': 'openRecent($event)',
    '(document:dragover)': 'keepFileOut($event)',
    '(document:drop)': 'keepFileOut($event)',
  },
  imports: [
    EpgProgressPanelComponent,
    RouterOutlet,
    StartupStatusComponent,
    UpdateNotificationPanelComponent,
    WindowControlsComponent,
  ],
})
export class AppComponent {
  protected readonly runtime = inject(RuntimeService);
  private readonly drawer = inject(ContextDrawerService);
  /**
   * May be missing; openRecent then still holds back the browser's reload, but opens nothing.
   */
  private readonly shellActions = inject(WORKSPACE_SHELL_ACTIONS, { optional: true });
  protected readonly guideImports = inject(EpgProgressService);
  /**
   * Set by the outlet and not taken back, so later changes of page leave it true.
   */
  protected readonly routeReady = signal(false);
  /**
   * Stays false when a startup task fails; showStartFailure runs instead.
   */
  protected readonly lookReady = signal(false);

  constructor() {
    const document = inject(DOCUMENT);
    const { body, documentElement } = document;
    const settings = inject(SettingsStore);
    // The results of these two calls are not used: injecting creates the service, and that is all
    // that is needed here.
    inject(FocusService);
    inject(TvBackNavigationService);
    followLongPresses(document);
    closeSurfacesByBack(document);
    body.classList.toggle('frameless-platform', this.runtime.usesCustomWindowControls);
    inject(PlaybackKeepAwakeService).start();
    // Not awaited, so the enforcement on the next line starts without waiting for it to finish.
    void inject(ParentalLockService).initialize();
    inject(ParentalLockEnforcementService).start();
    // Becomes the data-cover-size attribute of the html element, where styles can select by it,
    // and is written again whenever the setting changes.
    effect(() => (documentElement.dataset['coverSize'] = settings.coverSize()));
    inject(ProgramReloadService).followUpdates();
    // A constructor cannot wait, so the page renders while the tasks run. The failure handler is
    // the second argument of then and thus hears only of run() itself.
    inject(StartupTasksService)
      .run()
      .then(() => this.lookReady.set(true), showStartFailure);
  }

  /** In the desktop window Ctrl+R shows what was watched last; the browser would load the page again. */
  protected openRecent(event: KeyboardEvent): void {
    // With Shift held the event is left alone, and so it is outside the desktop window.
    if (!this.runtime.isDesktopShell || commandKey(event) !== 'R' || event.shiftKey) return;
    if (this.drawer.isOpen()) return;
    event.preventDefault();
    this.shellActions?.openGlobalRecent();
  }

  /** The browser would open a dropped file in the place of the program. */
  protected keepFileOut(event: DragEvent): void {
    // Bound to dragover as well as drop, because a page receives dropped files only where dragover
    // was cancelled. Dragged text does not list 'Files' and keeps its usual behaviour.
    if (event.dataTransfer?.types.includes('Files')) event.preventDefault();
  }
}
