import { inject, Injectable } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import type { M3uChannel } from '~common/playlists/playlist';
import { StreamAddressCopies } from '~/library/parental-lock/stream-address-copies.service';
import { ChannelDetailsDialogComponent, type ShownChannel } from './channel-details-dialog.component';

/** Shows what a list says about a channel, its addresses included. */
@Injectable({ providedIn: 'root' })
export class ChannelDetailsService {
  private readonly dialogs = inject(MatDialog);
  private readonly addresses = inject(StreamAddressCopies);

  /** For menus. */
  async open(channel: M3uChannel, playlistId: string | undefined): Promise<void> {
    // Only then has the menu given the focus back, which the dialog is to return in the end.
    await new Promise((resolve) => setTimeout(resolve));
    if (!(await this.addresses.mayShow(JSON.stringify(channel), playlistId))) return;
    this.dialogs.open<ChannelDetailsDialogComponent, ShownChannel>(ChannelDetailsDialogComponent, {
      data: { channel, playlistId },
      width: 'calc(100vw - 32px)',
      maxWidth: '720px',
    });
  }
}
