/*
 * Finds the programmes of the watched channel and shapes them for the panel below the player. The
 * channel and the guide choices of the list give a guide id; the base class gets that id as its
 * key, and `find` asks the desktop host with it. `guide` then joins what the base class shows with
 * the logo and archive facts of the channel. What the user picks in the panel comes back through
 * `activate`.
 */
import { computed, inject, Injectable } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { switchMap } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { EpgService } from '~/core/epg/epg.service';
import { normalizeProgramTimes } from '~/core/epg/program-times';
import { guideSourcesOf } from '~/core/epg-sources/epg-source-urls';
import { ArchiveCopyService } from '~/epg/catchup/archive-copy.service';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import type { EpgProgramActivation } from '~/epg/panel/epg-panel';
import { AskedProgrammes } from '~/player/live/asked-programmes';
import { catchupDaysOf, hasCatchup } from '~/playlists/channels/channel-catchup';
import { ChannelArchive } from '~/playlists/channels/channel-archive.service';
import { isRadioChannel } from '~common/playlists/channel-kind';
import { guideKeyOf } from '~/playlists/guides/guide-keys';
import type { M3uWatchedChannel } from './watched-channel';

/** What the guides of the list say about the channel that is watched. */
@Injectable()
export class M3uLiveProgrammes extends AskedProgrammes<M3uWatchedChannel> {
  private readonly epg = inject(EpgService);
  private readonly archive = inject(ChannelArchive);
  private readonly archiveCopy = inject(ArchiveCopyService);

  private readonly chosen = computed(() => this.live.playlist()?.guideChannels);
  /** Empty for a channel that the guide can't know by any name. */
  private readonly guideId = computed(() => {
    // Radio stations get no id, so `find` answers an empty list for them without asking the host.
    const channel = this.live.channel();
    return channel && !isRadioChannel(channel) ? guideKeyOf(channel, this.chosen()) : '';
  });
  private readonly guideSources = computed(() =>
    guideSourcesOf(this.live.playlist(), this.settings.epgUrl()),
  );
  /**
   * Asks again when the guide id changes, not when the sources alone do, as they are read inside
   * the async step. With `switchMap`, a late answer for the previous channel is dropped and can't
   * replace the logo of the new one.
   */
  private readonly guideLogo = toSignal(
    toObservable(this.guideId).pipe(
      switchMap(async (id) => {
        const channels = await this.epg.getChannelMetadataForChannels([id], this.guideSources());
        return channels.get(id)?.iconUrl?.trim() ?? '';
      }),
    ),
    { initialValue: '' },
  );

  /**
   * Later entries win over earlier ones: `lack()` may replace what `shownBelow()` gives, and the
   * archive fields stand above both. The logo of the list comes first; a blank one is trimmed to
   * nothing and gives way to that of the guide. `archiveContextKey` changes with the playlist, the
   * channel id or the address, so two entries that share an id still differ by address.
   */
  readonly guide = computed<LiveGuide>(() => {
    const channel = this.live.channel();
    return {
      ...this.shownBelow(),
      channelLogo: channel?.tvg.logo.trim() || this.guideLogo(),
      ...this.lack(),
      archivePlaybackAvailable: hasCatchup(channel),
      archiveDays: catchupDaysOf(channel),
      archiveContextKey: JSON.stringify([this.live.playlistId(), channel?.id, channel?.url]),
      guideAvailable: true,
    };
  });

  protected keyOfChannel(): string {
    return this.guideId();
  }

  protected async find(): Promise<EpgProgram[]> {
    // Id and sources are both read before the await, so one request never mixes two channels.
    const id = this.guideId();
    if (!id) return [];
    const sourceUrls = this.guideSources();
    return normalizeProgramTimes(await askDesktopHost('getChannelPrograms', id, { sourceUrls }));
  }

  /**
   * An empty name also falls back to the tvg name, hence `||` and not `??`.
   */
  protected nameOfChannel(): string | undefined {
    const channel = this.live.channel();
    return channel?.name || channel?.tvg.name;
  }

  protected override guidesOfList(): readonly string[] {
    return this.guideSources();
  }

  /**
   * The channel is read once, at the click, so the copied address belongs to it even if the user
   * switches while the copy runs. The address is passed as a function, to be worked out when the
   * copy service calls it. Other activation types do nothing.
   */
  activate({ program, type }: EpgProgramActivation): void {
    const channel = this.live.channel();
    if (type === 'copy-catchup-url')
      void this.archiveCopy.copy(() => this.archive.addressOf(channel, program), this.live.playlistId());
    else if (type === 'timeshift') void this.live.playProgram(program);
  }
}
