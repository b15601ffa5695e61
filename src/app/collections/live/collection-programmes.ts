/*
 * Puts together what the guide panel shows for the watched channel, and supplies the base class
 * with that channel's key, name, programmes and guide sources. The guide is computed from signals,
 * so it follows a change of channel, logo or programmes by itself. Catch-up choices made in the
 * panel go back to the player through the same watched channel.
 */
import { computed, inject, Injectable } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import type { EpgProgramActivation } from '~/epg/panel/epg-panel';
import { AskedProgrammes } from '~/player/live/asked-programmes';
import { StreamResolver } from '../resolver/stream-resolver.service';
import { archiveDaysOf } from './collection-archive';
import type { CollectionChannel } from './collection-channel';
import { CollectionPreviews } from './collection-previews';

/** What guides and portals say about the channel that is watched. */
@Injectable()
export class CollectionProgrammes extends AskedProgrammes<CollectionChannel> {
  private readonly resolver = inject(StreamResolver);
  private readonly previews = inject(CollectionPreviews);

  /**
   * The M3U channel's own logo goes before the one from the previews. An archive of 3 days gives
   * true and 3, null gives false and 0. The context key joins uid and address as JSON, such as
   * ["a","b"], so the two can't run into each other.
   */
  readonly guide = computed<LiveGuide>(() => {
    const [item, channel] = [this.live.channel(), this.live.m3uChannel()];
    const archiveDays = item && archiveDaysOf(item, channel);
    return {
      ...this.shownBelow(),
      channelLogo: channel?.tvg.logo.trim() || (item && this.previews.logoOf(item)) || '',
      ...this.lack(),
      archivePlaybackAvailable: archiveDays !== null,
      archiveDays: archiveDays ?? 0,
      archiveContextKey: JSON.stringify([item?.uid, channel?.url]),
    };
  });

  protected keyOfChannel(): string | undefined {
    return this.live.channel()?.uid;
  }

  protected async find(): Promise<EpgProgram[]> {
    const item = this.live.channel();
    return item ? this.resolver.loadPrograms(item) : [];
  }

  protected nameOfChannel(): string | undefined {
    return this.live.channel()?.name;
  }

  /**
   * Only M3U channels name guide sources; for other kinds the answer is null.
   */
  protected override guidesOfList(): readonly string[] | null {
    const item = this.live.channel();
    return item?.sourceType === 'm3u' ? this.resolver.guideSourcesOf(item) : null;
  }

  activate({ program, type }: EpgProgramActivation): void {
    if (type === 'copy-catchup-url') void this.live.copyAddress(program);
    else if (type === 'timeshift') void this.live.playProgram(program);
  }
}
