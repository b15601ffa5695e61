/*
 * Shows the state of the program's updates and passes the user's wishes on to the desktop host.
 * The state lives in one signal, which is filled both by events from the host and by the answers
 * to requests made here. What the template may offer is derived from that signal and from the
 * channel chosen in the form, so no button keeps a state of its own.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialog } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { MatProgressBar } from '@angular/material/progress-bar';
import { TranslatePipe } from '@ngx-translate/core';
import type { AppUpdateStatus } from '~common/bridge/bridge-records';
import { UPDATE_CHANNELS } from '~common/settings/settings-rules';
import { AppUpdateInstallService } from '~/core/app-update-install.service';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import { createLogger } from '~/core/logging/logger';
import { SettingsFormService } from '../form/settings-form.service';
import { SettingsItemComponent } from '../layout/settings-item.component';
import { SettingsSelectComponent } from '../layout/settings-select.component';
import { appUpdateView, channelLabelKey } from './app-update-view';

const logger = createLogger('AppUpdatePanelComponent');

/** How this installation is kept up to date. */
@Component({
  selector: 'app-update-panel',
  templateUrl: './app-update-panel.component.html',
  styleUrl: './app-update-panel.component.scss',
  imports: [
    MatButton,
    MatIcon,
    MatProgressBar,
    SettingsItemComponent,
    SettingsSelectComponent,
    TranslatePipe,
  ],
})
export class AppUpdatePanelComponent {
  private readonly installer = inject(AppUpdateInstallService);
  private readonly dialogs = inject(MatDialog);
  protected readonly form = inject(SettingsFormService);
  protected readonly controls = this.form.form.controls;

  /**
   * Built once from the shared list, so a channel added there turns up here too.
   */
  protected readonly channels = UPDATE_CHANNELS.map((value) => ({ value, labelKey: channelLabelKey(value) }));
  protected readonly channelLabelKey = channelLabelKey;
  protected readonly status = signal<AppUpdateStatus | null>(null);
  protected readonly chosenChannel = computed(() => this.form.value().updateChannel);
  /**
   * Null until a first status has come. It reads the channel from the form, so choosing another
   * one changes the view before anything is saved.
   */
  protected readonly view = computed(() => {
    const status = this.status();
    return status && appUpdateView(status, this.chosenChannel());
  });

  /**
   * Listening starts before the current status is asked for, so a change that happens in between
   * is not missed.
   */
  constructor() {
    followHost('onAppUpdateStatusChange', (status) => this.status.set(status));
    void this.follow(askDesktopHost('getAppUpdateStatus'));
  }

  protected download(): void {
    void this.follow(askDesktopHost('downloadAppUpdate'));
  }

  protected install(): void {
    void this.follow(this.installer.installAppUpdate());
  }

  /**
   * Works without a status too: the defaults then leave the versions undefined and the dialog is
   * told to fall back to the latest. With status 'available' and latestVersion '1.3.0' it opens at
   * 1.3.0; with 'not-available' it opens at the current version.
   */
  protected async openReleaseNotes(): Promise<void> {
    const { status = '', currentVersion, latestVersion, release } = this.status() ?? {};
    const isNewVersionKnown = ['available', 'downloading', 'downloaded'].includes(status);
    // Imported on demand, so the dialog's code is fetched only when somebody wants to read the
    // notes.
    const { AppUpdateReleaseNotesDialogComponent: notes } =
      await import('~/shell/updates/app-update-release-notes-dialog.component');
    this.dialogs.open(notes, {
      data: isNewVersionKnown
        ? { initialVersion: latestVersion || release?.version || currentVersion }
        : { initialVersion: currentVersion, fallbackToLatest: true },
      width: '720px',
      maxWidth: 'calc(100vw - 32px)',
      autoFocus: false,
    });
  }

  /**
   * Shared end of all requests. An empty answer or a failure keeps the status shown before, and
   * errors end here, which is why callers may drop the promise.
   */
  private async follow(answer: Promise<AppUpdateStatus | null>): Promise<void> {
    try {
      const status = await answer;
      if (status) this.status.set(status);
    } catch (error) {
      logger.warn('The host could not update the program.', error);
    }
  }
}
