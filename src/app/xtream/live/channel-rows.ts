/*
 * Puts together the row that a list displays for a channel, from its record, its current programme
 * and the favourites. What the user does in a row is handed on to the services concerned. Previews
 * load only for lists that have been passed to the follow method; after a new guide channel has
 * been chosen, the preview of that one channel is loaded again.
 */
import { inject, Injectable, type Signal, signal } from '@angular/core';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { EpgMapping } from '~/epg/mapping/epg-mapping.service';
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
  private readonly mapping = inject(EpgMapping);
  private readonly previews = inject(XtreamChannelPreviews);
  private readonly favorites = inject(XtreamFavoriteChannels);

  /**
   * Read once at creation; the signal only fits the interface and doesn't change afterwards.
   */
  readonly showPrograms = signal(this.previews.areSupported).asReadonly();
  readonly canMapGuide = signal(this.mapping.isPossible).asReadonly();

  idOf({ xtream_id }: XtreamContentRow): number {
    return xtream_id;
  }

  rowOf(channel: XtreamContentRow): LiveChannelRow {
    // Looked up once, so that the programme and its progress in the row belong together.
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
    const { xtream_id: id, title } = channel;
    // A channel with an empty title is named by its id, so 42 appears as "42".
    const isChanged = await this.mapping.open({ playlistId, channel: id, channelName: title || `${id}` });
    // When nothing was changed, the cached preview stays and no request is made.
    if (isChanged) this.previews.reload(channel);
  }
}
