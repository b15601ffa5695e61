import { inject, Injectable } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { Subject } from 'rxjs';
import type { M3uChannel } from '~common/playlists/playlist';
import { EpgBridgeService } from '~/core/epg/epg-bridge.service';
import { changeEpgMapping } from '~/epg/mapping/change-epg-mapping';
import { getChannelEpgId } from '~/playlists/records/channel-requests';

/** Lets the user say which programmes belong to a channel. */
@Injectable({ providedIn: 'root' })
export class ChannelGuideMapping {
  private readonly dialog = inject(MatDialog);
  private readonly bridge = inject(EpgBridgeService);
  private readonly changes = new Subject<void>();

  /** A channel has other programmes now. */
  readonly changed$ = this.changes.asObservable();
  readonly isPossible = this.bridge.supportsEpgMapping;

  /** A channel that the guide can't know by any name is left as it is. */
  async open(channel: M3uChannel): Promise<void> {
    const channelKey = getChannelEpgId(channel);
    if (!channelKey) return;
    const data = { channelKey, channelName: channel.name || channelKey };
    if (await changeEpgMapping(data, { dialog: this.dialog, bridge: this.bridge })) this.changes.next();
  }
}
