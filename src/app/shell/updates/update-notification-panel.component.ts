import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatDialog } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { MatProgressBar } from '@angular/material/progress-bar';
import { TranslatePipe } from '@ngx-translate/core';
import type { AppUpdateState, AppUpdateStatus } from '~common/bridge/bridge-records';
import { AppUpdateInstallService } from '~/core/app-update-install.service';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import { createLogger } from '~/core/logging/logger';
import type { ReleaseNotesDialogData } from './app-update-release-notes-dialog.component';
import { openOutside } from './open-outside';

const SHOWN_STATES: AppUpdateState[] = ['available', 'downloading', 'downloaded'];

const logger = createLogger('UpdateNotificationPanelComponent');

/** Says that a newer version can be loaded or installed, until the user has seen enough of it. */
@Component({
  selector: 'app-update-notification-panel',
  templateUrl: './update-notification-panel.component.html',
  styleUrl: './update-notification-panel.component.scss',
  imports: [MatButton, MatIcon, MatIconButton, MatProgressBar, TranslatePipe],
})
export class UpdateNotificationPanelComponent {
  private readonly dialogs = inject(MatDialog);
  private readonly installer = inject(AppUpdateInstallService);

  protected readonly status = signal<AppUpdateStatus | null>(null);
  private readonly dismissedVersion = signal<string | undefined>(undefined);
  protected readonly isVisible = computed(() => {
    const { status, latestVersion } = this.status() ?? {};
    return (
      status && SHOWN_STATES.includes(status) && latestVersion && latestVersion !== this.dismissedVersion()
    );
  });

  constructor() {
    followHost('onAppUpdateStatusChange', (status) => this.status.set(status));
    void this.follow(askDesktopHost('getAppUpdateStatus'));
  }

  /** Until there is another version, or the page is loaded again. */
  protected dismiss(): void {
    this.dismissedVersion.set(this.status()?.latestVersion);
  }

  protected downloadUpdate(): void {
    const status = this.status();
    if (status?.supportedSelfUpdate) void this.follow(askDesktopHost('downloadAppUpdate'));
    else openOutside(status?.manualDownloadUrl);
  }

  protected installUpdate(): void {
    void this.follow(this.installer.installAppUpdate());
  }

  protected async openReleaseNotes(): Promise<void> {
    const { latestVersion: initialVersion, manualDownloadUrl } = this.status() ?? {};
    try {
      const notes = await import('./app-update-release-notes-dialog.component');
      this.dialogs.open<unknown, ReleaseNotesDialogData>(notes.AppUpdateReleaseNotesDialogComponent, {
        data: { initialVersion },
        width: '720px',
        maxWidth: 'calc(100vw - 32px)',
        autoFocus: false,
      });
    } catch (error) {
      logger.error('Could not load the release notes dialog:', error);
      openOutside(manualDownloadUrl);
    }
  }

  /** After a failure the notice stays as it is, and its buttons can be tried again. */
  private async follow(answer: Promise<AppUpdateStatus | null>): Promise<void> {
    try {
      const status = await answer;
      if (status) this.status.set(status);
    } catch (error) {
      logger.warn('The host could not update the program.', error);
    }
  }
}
