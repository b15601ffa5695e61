/*
 * Decides whether a stream stays in the page, and otherwise turns it into a launch message for mpv
 * or VLC. `openResolvedPlayback` goes by the user's setting and may add a notice, while
 * `openExternalPlayback` takes the player from its caller and skips both. The two share the same
 * message, and the session that comes back is passed on as it is. Nothing about running sessions
 * is kept here.
 */
import { inject, Injectable } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import type { ResolvedPlayback } from '~common/playback-records';
import type { ExternalPlayerSession } from '~common/players/player-records';
import { isWebPlayer } from '~common/settings/settings-rules';
import { DataService, OPEN_MPV_PLAYER, OPEN_VLC_PLAYER } from '~/core/data/data.service';
import { SettingsStore } from '~/core/settings/settings.store';
import type { PortalPlayer } from '~/library/portal-tokens';

/**
 * One fixed id lets an open notice be found again, so that a second one is not stacked on it.
 */
const NOTICE_ID = 'external-player-notice';

/** Knows whether streams play in the page, and hands them to mpv and VLC. */
@Injectable({ providedIn: 'root' })
export class PortalPlayerService implements PortalPlayer {
  private readonly data = inject(DataService);
  private readonly settings = inject(SettingsStore);
  private readonly dialogs = inject(MatDialog);

  isEmbeddedPlayer(player = this.settings.player()): boolean {
    return isWebPlayer(player) || player === 'embedded-mpv';
  }

  async openResolvedPlayback(
    playback: ResolvedPlayback,
    suppressNotice = true,
  ): Promise<ExternalPlayerSession | undefined> {
    const player = this.settings.player();
    // Undefined here means that nothing was launched and the page has to play the stream.
    if (player !== 'mpv' && player !== 'vlc') return undefined;
    // Not awaited, so the launch does not wait for the notice. The import inside yields first, and
    // the message to the player is sent before the dialog can open.
    if (!suppressNotice) void this.showExternalPlayerInfoDialog();
    return this.openExternalPlayback(playback, player);
  }

  async openExternalPlayback(
    playback: ResolvedPlayback,
    player: ExternalPlayerSession['player'],
  ): Promise<ExternalPlayerSession | undefined> {
    const { streamUrl: url, title, thumbnail, userAgent } = playback;
    const { referer, origin, headers, contentInfo, startTime, place, portalItem, portalLink } = playback;
    // The fields are listed by name, so a new field of the playback reaches the player only when
    // it is added here.
    return this.data.sendIpcEvent(player === 'mpv' ? OPEN_MPV_PLAYER : OPEN_VLC_PLAYER, {
      url,
      title,
      thumbnail,
      'user-agent': userAgent,
      referer,
      origin,
      headers,
      contentInfo,
      startTime,
      place,
      portalItem,
      portalLink,
    });
  }

  private async showExternalPlayerInfoDialog(): Promise<void> {
    const { ExternalPlayerInfoDialogComponent } = await import('./external-player-info-dialog.component');
    // Who goes from channel to channel needs it once.
    if (!this.dialogs.getDialogById(NOTICE_ID))
      this.dialogs.open(ExternalPlayerInfoDialogComponent, { id: NOTICE_ID });
  }
}
