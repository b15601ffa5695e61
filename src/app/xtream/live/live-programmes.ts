/*
 * Feeds the guide panel and the player's timeline with the programmes of the watched channel. The
 * programme list comes from the store, while the channel and the archived programme come from the
 * watched channel's service, and the guide is computed from both. Actions go the other way:
 * playing goes to the watched channel, and copying and downloading go to the archive.
 */
import { computed, inject, Injectable } from '@angular/core';
import { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import type { EpgProgramActivation } from '~/epg/panel/epg-panel';
import { toEpgProgram } from '~/epg/previews/epg-listing-programs';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { buildEpgTimelineSegments } from '~/player/controls/timeline/epg-timeline-segments';
import { getXtreamArchiveDays, isXtreamCatchupAvailable } from '~/widgets/channels/xtream-catchup';
import { XtreamStore } from '../store/xtream.store';
import { XtreamArchive } from './live-archive';
import { XtreamWatchedChannel } from './watched-channel';

/** The programmes of the channel that is watched, now and from its archive. */
@Injectable()
export class XtreamLiveProgrammes extends ChannelProgrammes {
  private readonly store = inject(XtreamStore);
  private readonly live = inject(XtreamWatchedChannel);
  private readonly archive = inject(XtreamArchive);
  private readonly hasDownloads = inject(DownloadsService).isAvailable;

  readonly programs = computed(() => this.store.epgItems().map(toEpgProgram));
  /**
   * The same signal, not a copy. Fields are set in the order they are written, so this must stand
   * below the field for the watched channel.
   */
  protected readonly archived = this.live.program;
  /** The past programme as one chapter. */
  readonly timelineSegments = computed(() => buildEpgTimelineSegments(this.programs(), this.live.program()));

  readonly guide = computed<LiveGuide>(() => {
    const channel = this.live.channel();
    // No channel means no archive, which also turns off playback and downloads of past programmes
    // below.
    const hasArchive = channel !== null && isXtreamCatchupAvailable(channel);
    return {
      ...this.shownBelow(),
      channelLogo: channel?.poster_url ?? '',
      emptyReason: this.store.hasEpgFailed() ? 'error' : 'none',
      loading: this.store.isLoadingEpg(),
      archivePlaybackAvailable: hasArchive,
      archiveDownloadAvailable: hasArchive && this.hasDownloads(),
      archiveDays: channel ? getXtreamArchiveDays(channel) : 0,
      archiveContextKey: JSON.stringify([
        this.store.playlistId(),
        this.store.currentPlaylist()?.serverUrl,
        channel?.xtream_id,
      ]),
      sourceLabel: 'Xtream',
    };
  });

  protected nameOfChannel(): string | undefined {
    return this.live.channel()?.title;
  }

  /**
   * A programme can be activated just as the channel stops, and then nothing happens. Every type
   * other than the two named here plays the programme. The work goes on after the return, so the
   * caller learns nothing of its result.
   */
  activate({ program, type }: EpgProgramActivation): void {
    const channel = this.live.channel();
    if (!channel) return;
    if (type === 'copy-catchup-url') void this.archive.copy(channel, program);
    else if (type === 'download-catchup') void this.archive.download(channel, program);
    else void this.live.playProgram(program);
  }

  load(): Promise<void> {
    return this.store.loadEpg();
  }

  returnToLive(): void {
    void this.live.returnToLive();
  }
}
