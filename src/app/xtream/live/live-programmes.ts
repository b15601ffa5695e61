import { computed, inject, Injectable } from '@angular/core';
import { subtractEpgOffset } from '~/core/epg/epg-clock';
import { programOnAir } from '~/core/epg/program-times';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import { clockSignal } from '~/core/timing/clock-signal';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import type { EpgProgramActivation } from '~/epg/panel/epg-panel';
import { toEpgProgram } from '~/epg/previews/epg-listing-programs';
import { DownloadsService } from '~/library/downloads/downloads.service';
import type { PlayerMediaTitle } from '~/player/controller/hosted-player';
import { buildEpgTimelineSegments } from '~/player/controls/timeline/epg-timeline-segments';
import { getXtreamArchiveDays, isXtreamCatchupAvailable } from '~/widgets/channels/xtream-catchup';
import { XtreamStore } from '../store/xtream.store';
import { XtreamArchive } from './live-archive';
import { XtreamWatchedChannel } from './watched-channel';

/** The programmes of the channel that is watched, now and from its archive. */
@Injectable()
export class XtreamLiveProgrammes {
  private readonly store = inject(XtreamStore);
  private readonly live = inject(XtreamWatchedChannel);
  private readonly archive = inject(XtreamArchive);
  private readonly settings = inject(SettingsStore);
  private readonly hasDownloads = inject(DownloadsService).isAvailable;
  private readonly clock = clockSignal();

  readonly programs = computed(() => this.store.epgItems().map(toEpgProgram));
  private readonly onAir = computed(() =>
    programOnAir(this.programs(), subtractEpgOffset(this.clock(), this.settings.resolvedEpgOffsetMinutes())),
  );
  readonly playing = computed(() => this.live.program() ?? this.onAir());

  private readonly channelName = computed(() =>
    channelDisplayName(this.live.channel()?.title, this.settings.stripCountryPrefix()),
  );
  /** Over the picture. */
  readonly mediaTitle = computed<PlayerMediaTitle>(() => {
    const [title, channelName] = [this.playing()?.title.trim(), this.channelName()];
    return title ? { primary: title, secondary: channelName } : { primary: channelName };
  });
  /** The past programme as one chapter. */
  readonly timelineSegments = computed(() => buildEpgTimelineSegments(this.programs(), this.live.program()));

  readonly guide = computed<LiveGuide>(() => {
    const channel = this.live.channel();
    const hasArchive = channel !== null && isXtreamCatchupAvailable(channel);
    return {
      channelName: this.channelName(),
      channelLogo: channel?.poster_url ?? '',
      programs: this.programs(),
      emptyReason: 'none',
      loading: this.store.isLoadingEpg(),
      activeProgram: this.live.program(),
      summary: this.playing(),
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

  activate({ program, type }: EpgProgramActivation): void {
    const channel = this.live.channel();
    if (!channel) return;
    if (type === 'copy-catchup-url') void this.archive.copy(channel, program);
    else if (type === 'download-catchup') void this.archive.download(channel, program);
    else void this.live.playProgram(program);
  }

  returnToLive(): void {
    const channel = this.live.channel();
    if (channel) void this.live.play(channel, true);
  }
}
