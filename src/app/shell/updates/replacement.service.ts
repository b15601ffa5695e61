/*
 * Answers a request to close this window so that another version can start. makeWay() either
 * passes the request to the unload guard at once or opens a dialog, whose answer goes to the guard
 * or back to the desktop host. The request number goes along unchanged.
 */
import { inject, Injectable } from '@angular/core';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { DialogService } from '~/core/dialogs/dialog.service';
import { isAudioPlaying } from '~/core/dom/page-state';
import { injectTranslator } from '~/core/locale/translator';
import { PlaybackKeepAwakeService } from '~/core/playback-keep-awake.service';
import { UnloadGuardService } from '~/core/unload-guard.service';

/** The user has started another version of the program, which waits until this window is closed. */
@Injectable({ providedIn: 'root' })
export class ReplacementService {
  private readonly dialogs = inject(DialogService);
  private readonly guard = inject(UnloadGuardService);
  private readonly keepAwake = inject(PlaybackKeepAwakeService);
  private readonly translate = injectTranslator();
  private isAsking = false;

  /** Closes the window, but asks first where something plays or would be lost. */
  makeWay(request: number): void {
    const plays = this.keepAwake.hasPlayingVideo() || isAudioPlaying();
    // With unfinished work the guard takes over even while something plays, so this dialog doesn't
    // open as well.
    if (!plays || this.guard.hasUnfinished()) {
      this.guard.requestClose(request);
      return;
    }
    // While the dialog is open further requests are dropped, and its answer carries the number of
    // the first.
    if (this.isAsking) return;
    this.isAsking = true;
    // Wraps both outcomes so that the flag is cleared before acting; if it stayed set, no later
    // request could open the dialog.
    const answer = (act: () => unknown) => () => {
      this.isAsking = false;
      act();
    };
    this.dialogs.openConfirmDialog({
      title: this.translate('STARTUP.UPDATED'),
      message: this.translate('STARTUP.RESTART_ENDS_PLAYBACK'),
      confirmLabel: 'SETTINGS.APP_UPDATE_INSTALL',
      cancelLabel: 'CANCEL',
      onConfirm: answer(() => this.guard.requestClose(request)),
      onCancel: answer(() => askDesktopHost('cancelWindowClose', request)),
    });
  }
}
