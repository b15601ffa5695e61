import { inject, Injectable, type Signal, signal } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { EpgBridgeService } from '~/core/epg/epg-bridge.service';
import { xtreamEpgMappingKey } from '~/core/epg/epg-entries';
import { changeEpgMapping } from '~/epg/mapping/change-epg-mapping';
import type { LiveChannelRow, LiveChannelRows } from '~/portal/live/live-source';
import { getXtreamArchiveDays, isXtreamCatchupAvailable } from '~/widgets/channels/xtream-catchup';
import { isRadioStation } from '../store/catalog-list';
import { XtreamStore } from '../store/xtream.store';
import { XtreamChannelPreviews } from './channel-previews';
import { XtreamFavoriteChannels } from './favorite-channels';

/** What the lists show of each channel, and let the user change. */
@Injectable()
export class XtreamChannelRows implements LiveChannelRows<XtreamContentRow> {
  private readonly store = inject(XtreamStore);
  private readonly dialog = inject(MatDialog);
  private readonly bridge = inject(EpgBridgeService);
  private readonly previews = inject(XtreamChannelPreviews);
  private readonly favorites = inject(XtreamFavoriteChannels);

  readonly showPrograms = signal(this.previews.areSupported).asReadonly();
  readonly canMapGuide = signal(this.bridge.supportsEpgMapping).asReadonly();

  idOf({ xtream_id }: XtreamContentRow): number {
    return xtream_id;
  }

  rowOf(channel: XtreamContentRow): LiveChannelRow {
    const program = this.previews.programOf(channel);
    return {
      name: channel.title,
      logo: channel.poster_url,
      isFavorite: this.favorites.has(channel),
      program,
      progress: this.previews.progressOf(program),
      catchupAvailable: isXtreamCatchupAvailable(channel),
      catchupDays: getXtreamArchiveDays(channel),
      isRadio: isRadioStation(channel),
    };
  }

  follow(channels: Signal<readonly XtreamContentRow[]>): void {
    this.previews.follow(channels);
  }

  toggleFavorite(channel: XtreamContentRow): void {
    void this.favorites.toggle(channel);
  }

  async mapGuide(channel: XtreamContentRow): Promise<void> {
    const playlistId = this.store.playlistId();
    if (!playlistId) return;
    const channelKey = xtreamEpgMappingKey(playlistId, channel.xtream_id);
    const data = { channelKey, channelName: channel.title || `${channel.xtream_id}`, playlistId };
    if (await changeEpgMapping(data, { dialog: this.dialog, bridge: this.bridge }))
      this.previews.reload(channel);
  }
}
