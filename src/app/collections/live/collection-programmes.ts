import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { debounceTime, merge, skip } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { describeListGuide } from '~/epg/imports/list-guide-state';
import { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import type { EpgProgramActivation } from '~/epg/panel/epg-panel';
import { buildEpgTimelineSegments } from '~/player/controls/timeline/epg-timeline-segments';
import { readCatchupNowParam } from '~/playlists/channels/channel-catchup';
import { StreamResolver } from '../resolver/stream-resolver.service';
import { archiveDaysOf } from './collection-archive';
import { CollectionChannel } from './collection-channel';
import { CollectionPreviews } from './collection-previews';

/** A new guide arrives in pieces, each of which is reported. */
const NEW_GUIDE_DELAY_MS = 2000;

/** The programmes of the channel that is watched, now and from its archive. */
@Injectable()
export class CollectionProgrammes extends ChannelProgrammes {
  private readonly resolver = inject(StreamResolver);
  private readonly live = inject(CollectionChannel);
  private readonly previews = inject(CollectionPreviews);
  private readonly logger = createLogger('CollectionProgrammes');
  private readonly loads = createLatestRequestTracker();
  readonly programs = signal<readonly EpgProgram[]>([]);
  protected readonly archived = this.live.program;
  private readonly isLoading = signal(false);
  private readonly hasFailed = signal(false);

  /** What a stretch of the archive holds. */
  readonly timelineSegments = computed(() => {
    const end = readCatchupNowParam(
      this.live.playback()?.streamUrl,
      this.settings.resolvedEpgOffsetMinutes(),
    );
    return buildEpgTimelineSegments(this.programs(), this.live.program(), end);
  });

  /** What to say while there are no programmes. */
  private readonly lack = computed((): Pick<LiveGuide, 'emptyReason' | 'loading'> => {
    const item = this.live.channel();
    if (!item || this.programs().length > 0) return { emptyReason: 'none' };
    if (this.isLoading()) return { emptyReason: 'none', loading: true };
    if (this.hasFailed()) return { emptyReason: 'error' };
    if (item.sourceType !== 'm3u') return { emptyReason: 'none' };
    return describeListGuide(this.resolver.guideSourcesOf(item), this.imports);
  });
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

  constructor() {
    super();
    const uid = computed(() => this.live.channel()?.uid);
    effect(() => {
      uid();
      untracked(() => {
        this.programs.set([]);
        void this.load();
      });
    });
    merge(inject(EpgSourcesService).changed$, toObservable(this.imports.finishedCount).pipe(skip(1)))
      .pipe(debounceTime(NEW_GUIDE_DELAY_MS), takeUntilDestroyed())
      .subscribe(() => void this.load());
  }

  protected nameOfChannel(): string | undefined {
    return this.live.channel()?.name;
  }

  protected override guidesOfList(): readonly string[] {
    const item = this.live.channel();
    return item?.sourceType === 'm3u' ? this.resolver.guideSourcesOf(item) : [];
  }

  /** Also to be called when the user has chosen another guide channel. */
  async load(): Promise<void> {
    const load = this.loads.start();
    const item = this.live.channel();
    this.isLoading.set(item !== null && this.programs().length === 0);
    let programs: EpgProgram[] | null = [];
    try {
      if (item) programs = await this.resolver.loadPrograms(item);
    } catch (error) {
      this.logger.warn('The programmes of a channel could not be loaded:', error);
      programs = null;
    }
    if (!this.loads.isLatest(load)) return;
    // Those that are known already stay.
    if (programs) this.programs.set(programs);
    this.hasFailed.set(programs === null);
    this.isLoading.set(false);
  }

  activate({ program, type }: EpgProgramActivation): void {
    if (type === 'copy-catchup-url') void this.live.copyAddress(program);
    else if (type === 'timeshift') void this.live.playProgram(program);
  }

  returnToLive(): void {
    void this.live.returnToLive();
  }
}
