import { computed, effect, inject, Injectable, untracked } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { debounceTime, map, merge, of, skip, switchMap } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { EpgService } from '~/core/epg/epg.service';
import { guideSourcesOf } from '~/core/epg-sources/epg-source-urls';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { ArchiveCopyService } from '~/epg/catchup/archive-copy.service';
import { describeListGuide } from '~/epg/imports/list-guide-state';
import { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import type { EpgProgramActivation } from '~/epg/panel/epg-panel';
import { buildEpgTimelineSegments } from '~/player/controls/timeline/epg-timeline-segments';
import { catchupDaysOf, hasCatchup, readCatchupNowParam } from '~/playlists/channels/channel-catchup';
import { ChannelArchive } from '~/playlists/channels/channel-archive.service';
import { isRadioChannel } from '~/playlists/channels/channel-kind';
import { guideKeyOf } from '~/playlists/guides/guide-keys';
import { EPG_AVAILABLE_REFETCH_DELAY_MS } from '../channels/channel-list-previews';
import { M3uWatchedChannel } from './watched-channel';

const NO_PROGRAMS: EpgProgram[] = [];

/** The programmes of the channel that is watched, now and from its archive. */
@Injectable()
export class M3uLiveProgrammes extends ChannelProgrammes {
  private readonly live = inject(M3uWatchedChannel);
  private readonly epg = inject(EpgService);
  private readonly archive = inject(ChannelArchive);
  private readonly archiveCopy = inject(ArchiveCopyService);

  private readonly chosen = computed(() => this.live.playlist()?.guideChannels);
  /** Empty for a channel that the guide can't know by any name. */
  private readonly guideId = computed(() => {
    const channel = this.live.channel();
    return channel && !isRadioChannel(channel) ? guideKeyOf(channel, this.chosen()) : '';
  });
  private readonly lastAnswer = toSignal(this.epg.currentEpgPrograms$, { initialValue: NO_PROGRAMS });
  /** The answer for the last channel that had a guide, which need not be this one. */
  readonly programs = computed(() => (this.guideId() ? this.lastAnswer() : NO_PROGRAMS));
  protected readonly archived = this.live.program;
  private readonly guideLogo = toSignal(
    toObservable(this.guideId).pipe(
      switchMap((id) =>
        id
          ? this.epg
              .getChannelMetadataForChannels([id], { sourceUrls: this.live.playlist()?.epgUrls })
              .pipe(map((channels) => channels.get(id)?.iconUrl?.trim() ?? ''))
          : of(''),
      ),
    ),
    { initialValue: '' },
  );

  /** What a stretch of the archive holds. */
  readonly timelineSegments = computed(() => {
    const program = this.archived();
    if (!program) return null;
    const end = readCatchupNowParam(
      this.live.playback()?.streamUrl,
      this.settings.resolvedEpgOffsetMinutes(),
    );
    return buildEpgTimelineSegments(this.programs(), program, end);
  });

  private readonly guideSources = computed(() =>
    guideSourcesOf(this.live.playlist(), this.settings.epgUrl()),
  );
  readonly guide = computed<LiveGuide>(() => {
    const channel = this.live.channel();
    return {
      ...this.shownBelow(),
      channelLogo: channel?.tvg.logo.trim() || this.guideLogo(),
      ...(this.programs().length > 0
        ? { emptyReason: 'none' }
        : describeListGuide(this.guideSources(), this.imports)),
      archivePlaybackAvailable: hasCatchup(channel),
      archiveDays: catchupDaysOf(channel),
      archiveContextKey: JSON.stringify([this.live.playlistId(), channel?.id, channel?.url]),
      guideAvailable: true,
    };
  });

  constructor() {
    super();
    if (!inject(RuntimeService).supportsEpg) return;
    effect(() => {
      if (this.guideId()) untracked(() => void this.load());
    });
    // Its guide may come later, or become another one.
    merge(toObservable(this.imports.finishedCount).pipe(skip(1)), inject(EpgSourcesService).changed$)
      .pipe(debounceTime(EPG_AVAILABLE_REFETCH_DELAY_MS), takeUntilDestroyed())
      .subscribe(() => void this.load());
  }

  protected nameOfChannel(): string | undefined {
    const channel = this.live.channel();
    return channel?.name || channel?.tvg.name;
  }

  protected override guidesOfList(): readonly string[] {
    return this.guideSources();
  }

  async load(): Promise<void> {
    if (this.guideId()) this.epg.getChannelPrograms(this.guideId(), this.live.playlist());
  }

  activate({ program, type }: EpgProgramActivation): void {
    const channel = this.live.channel();
    if (type === 'copy-catchup-url')
      void this.archiveCopy.copy(() => this.archive.addressOf(channel, program), this.live.playlistId());
    else if (type === 'timeshift') void this.live.playProgram(program);
  }

  returnToLive(): void {
    void this.live.returnToLive();
  }
}
