import { computed, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { Store } from '@ngrx/store';
import { debounceTime, map, merge, of, skip, switchMap } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import { uniqueTrimmed } from '~common/playlists/epg-urls';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { subtractEpgOffset } from '~/core/epg/epg-clock';
import { EpgService } from '~/core/epg/epg.service';
import { programOnAir } from '~/core/epg/program-times';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import { clockSignal } from '~/core/timing/clock-signal';
import { ArchiveCopyService } from '~/epg/catchup/archive-copy.service';
import { EpgProgressService, isActionableSecurityError } from '~/epg/imports/epg-progress.service';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import type { EpgEmptyReason, EpgProgramActivation } from '~/epg/panel/epg-panel';
import type { PlayerMediaTitle } from '~/player/controller/hosted-player';
import { buildEpgTimelineSegments } from '~/player/controls/timeline/epg-timeline-segments';
import {
  buildCatchupUrl,
  catchupDaysOf,
  hasCatchup,
  readCatchupNowParam,
} from '~/playlists/channels/channel-catchup';
import { isRadioChannel } from '~/playlists/channels/channel-kind';
import { getChannelEpgId } from '~/playlists/records/channel-requests';
import { EpgActions } from '~/playlists/store/playlist.actions';
import { selectActiveEpgProgram } from '~/playlists/store/playlist.selectors';
import { ChannelGuideMapping } from '../channels/channel-guide-mapping.service';
import { EPG_AVAILABLE_REFETCH_DELAY_MS } from '../channels/channel-list-previews';
import { M3uWatchedChannel } from './watched-channel';

const NO_PROGRAMS: EpgProgram[] = [];

/** The programmes of the channel that is watched, now and from its archive. */
@Injectable()
export class M3uLiveProgrammes {
  private readonly store = inject(Store);
  private readonly live = inject(M3uWatchedChannel);
  private readonly settings = inject(SettingsStore);
  private readonly epg = inject(EpgService);
  private readonly imports = inject(EpgProgressService);
  private readonly archiveCopy = inject(ArchiveCopyService);
  private readonly clock = clockSignal();

  /** Empty for a channel that the guide can't know by any name. */
  private readonly guideId = computed(() => {
    const channel = this.live.channel();
    return channel && !isRadioChannel(channel) ? getChannelEpgId(channel) : '';
  });
  private readonly lastAnswer = toSignal(this.epg.currentEpgPrograms$, { initialValue: NO_PROGRAMS });
  /** The answer for the last channel that had a guide, which need not be this one. */
  readonly programs = computed(() => (this.guideId() ? this.lastAnswer() : NO_PROGRAMS));
  readonly onAir = computed(() =>
    programOnAir(this.programs(), subtractEpgOffset(this.clock(), this.settings.resolvedEpgOffsetMinutes())),
  );
  /** The one that plays from the archive. */
  readonly archived = this.store.selectSignal(selectActiveEpgProgram);
  readonly playing = computed(() => this.archived() ?? this.onAir());

  readonly channelName = computed(() => {
    const channel = this.live.channel();
    return channelDisplayName(channel?.name || channel?.tvg.name, this.settings.stripCountryPrefix());
  });
  private readonly guideLogo = toSignal(
    toObservable(this.guideId).pipe(
      switchMap((id) =>
        id
          ? this.epg
              .getChannelMetadataForChannels([id])
              .pipe(map((channels) => channels.get(id)?.iconUrl?.trim() ?? ''))
          : of(''),
      ),
    ),
    { initialValue: '' },
  );

  /** Over the picture. */
  readonly mediaTitle = computed<PlayerMediaTitle>(() => {
    const [title, channelName] = [this.playing()?.title.trim(), this.channelName()];
    return title ? { primary: title, secondary: channelName } : { primary: channelName };
  });
  /** What a stretch of the archive holds. */
  readonly timelineSegments = computed(() => {
    const url = this.live.archiveUrl();
    const end = readCatchupNowParam(url, this.settings.resolvedEpgOffsetMinutes());
    return url === null ? null : buildEpgTimelineSegments(this.programs(), this.archived(), end);
  });

  private readonly guideSources = computed(() =>
    uniqueTrimmed([...this.settings.epgUrl(), ...(this.live.playlist()?.epgUrls ?? [])]),
  );
  /** Those that are being read, wait for that, or were refused. */
  private readonly guideImports = computed(() =>
    this.imports.imports().filter(({ url }) => this.guideSources().includes(url)),
  );
  private readonly emptyReason = computed((): EpgEmptyReason => {
    if (this.programs().length > 0) return 'none';
    if (this.guideSources().length === 0) return 'm3u-needs-setup';
    return this.guideImports().some(isActionableSecurityError) ? 'source-not-allowed' : 'none';
  });
  readonly guide = computed<LiveGuide>(() => {
    const channel = this.live.channel();
    return {
      channelName: this.channelName(),
      channelLogo: channel?.tvg.logo.trim() || this.guideLogo(),
      programs: this.programs(),
      emptyReason: this.emptyReason(),
      loading:
        this.programs().length === 0 &&
        this.guideImports().some(({ status }) => status === 'loading' || status === 'queued'),
      activeProgram: this.archived(),
      summary: this.playing(),
      archivePlaybackAvailable: hasCatchup(channel),
      archiveDays: catchupDaysOf(channel),
      archiveContextKey: JSON.stringify([this.live.playlistId(), channel?.id, channel?.url]),
      guideAvailable: true,
    };
  });

  constructor() {
    if (!inject(RuntimeService).supportsEpg) return;
    // The store asks for them when a channel is chosen. Its guide may come later, or become another one.
    const newGuide = merge(
      toObservable(this.imports.finishedCount).pipe(skip(1)),
      inject(EpgSourcesService).changed$,
    ).pipe(debounceTime(EPG_AVAILABLE_REFETCH_DELAY_MS));
    merge(newGuide, inject(ChannelGuideMapping).changed$)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.guideId() && this.epg.getChannelPrograms(this.guideId()));
  }

  activate({ program, type }: EpgProgramActivation): void {
    const [channel, offset] = [this.live.channel(), this.settings.resolvedEpgOffsetMinutes()];
    if (type === 'copy-catchup-url')
      void this.archiveCopy.copy(() => buildCatchupUrl(channel, program, offset), this.live.playlistId());
    else if (type === 'timeshift') this.store.dispatch(EpgActions.setActiveEpgProgram({ program }));
  }

  returnToLive(): void {
    this.store.dispatch(EpgActions.returnToLivePlayback());
  }
}
