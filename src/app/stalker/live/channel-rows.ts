/*
 * Turns each channel into the row that the lists draw, joining its name and logo with the
 * favourite mark and, for television where a guide is supported, with what is on now. The
 * programmes come from the previews, which load nothing by themselves until follow has told them
 * which channels are in sight. Choosing another guide channel goes through the mapping service and
 * then refreshes the previews before the programmes of the live page.
 */
import { computed, inject, Injectable, type Signal } from '@angular/core';
import { EpgMapping } from '~/epg/mapping/epg-mapping.service';
import type { LiveChannelRow, LiveChannelRows } from '~/portal/live/live-source';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerChannelPreviews } from './channel-previews';
import { type StalkerLiveChannel, StalkerLiveChannels } from './live-channels';
import { StalkerLiveProgrammes } from './live-programmes';

/** What the lists show of each channel, and let the user change. */
@Injectable()
export class StalkerChannelRows implements LiveChannelRows<StalkerLiveChannel> {
  private readonly store = inject(StalkerStore);
  private readonly mapping = inject(EpgMapping);
  private readonly previews = inject(StalkerChannelPreviews);
  private readonly programmes = inject(StalkerLiveProgrammes);
  private readonly isRadio = inject(StalkerLiveChannels).isRadio;

  readonly showPrograms = computed(() => this.previews.areSupported && !this.isRadio());
  readonly canMapGuide = computed(() => this.mapping.isPossible && !this.isRadio());
  /** Filled as rows are drawn: to compare a channel with all favourites takes long. */
  private readonly marks = computed(() => {
    // Both are read only to depend on them: a change of the favourites or a switch between
    // channels and stations gives an empty map, so no mark outlives what it was made from.
    this.store.favorites();
    this.isRadio();
    return new Map<StalkerLiveChannel['id'], boolean>();
  });

  idOf({ id }: StalkerLiveChannel): string | number {
    return id;
  }

  rowOf(channel: StalkerLiveChannel): LiveChannelRow {
    const program = this.showPrograms() ? this.previews.programOf(channel) : null;
    return {
      name: channel.name,
      logo: channel.logo ?? '',
      isFavorite: this.isFavorite(channel),
      program,
      progress: this.previews.progressOf(program),
      isRadio: this.isRadio(),
    };
  }

  follow(channels: Signal<readonly StalkerLiveChannel[]>): void {
    this.previews.follow(channels);
  }

  toggleFavorite(channel: StalkerLiveChannel): void {
    void this.store.setFavorite(channel, !this.isFavorite(channel));
  }

  async mapGuide(channel: StalkerLiveChannel): Promise<void> {
    const playlistId = this.store.currentPlaylist()?._id;
    if (!playlistId) return;
    const { id, name } = channel;
    // Unless the mapping reports a change, nothing is loaded anew. The id stands in for an empty
    // name.
    if (!(await this.mapping.open({ playlistId, channel: id, channelName: name || `${id}` }))) return;
    await this.previews.reload(channel);
    await this.programmes.load();
  }

  private isFavorite(channel: StalkerLiveChannel): boolean {
    const marks = this.marks();
    const isFavorite = marks.get(channel.id) ?? this.store.isFavorite(channel);
    // Writing into the map notifies no signal, so it can be filled while a row is being drawn.
    marks.set(channel.id, isFavorite);
    return isFavorite;
  }
}
