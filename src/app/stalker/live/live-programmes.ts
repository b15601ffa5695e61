import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { epgFetchCountForOffset } from '~/core/epg/epg-clock';
import { dedupePrograms, programStartMs, programStopMs } from '~/core/epg/program-times';
import { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerWatchedChannel } from './watched-channel';

const FETCHED_PROGRAMMES = 10;

/** The programmes of the channel that is watched. Portals play no earlier ones. */
@Injectable()
export class StalkerLiveProgrammes extends ChannelProgrammes {
  private readonly store = inject(StalkerStore);
  private readonly watched = inject(StalkerWatchedChannel);
  private readonly loads = createLatestRequestTracker();
  /** What the portal answers for this channel alone. */
  private readonly next = signal<readonly EpgProgram[]>([]);
  private readonly isLoading = signal(false);
  private readonly hasFailed = signal(false);
  private readonly askedAt = signal(0);
  /** Portals count from their own "now". */
  private readonly count = computed(() =>
    epgFetchCountForOffset(this.settings.resolvedEpgOffsetMinutes(), FETCHED_PROGRAMMES),
  );

  readonly programs = computed(() =>
    dedupePrograms([...this.store.selectedItvEpgPrograms(), ...this.next()]),
  );
  protected readonly archived = signal(null).asReadonly();
  readonly timelineSegments = signal(null).asReadonly();

  readonly guide = computed<LiveGuide>(() => ({
    ...this.shownBelow(),
    channelLogo: this.watched.channel()?.logo ?? '',
    emptyReason: this.hasFailed() && this.programs().length === 0 ? 'error' : 'none',
    loading: this.isLoading(),
    archivePlaybackAvailable: false,
    archiveDays: 0,
    archiveContextKey: `${this.store.portalKey()} ${this.watched.channel()?.id}`,
    sourceLabel: 'Stalker Portal',
  }));

  private readonly channelId = computed(() =>
    this.store.selectedContentType() === 'itv' ? this.watched.channel()?.id : undefined,
  );
  /** Whether the last known programme has begun, or ended, since the portal was asked. */
  private readonly isRunningOut = computed(() => {
    const last = this.programs().at(-1);
    const times = last ? [programStartMs(last), programStopMs(last)] : [];
    return times.some((time) => time > this.askedAt() && time <= this.now());
  });

  constructor() {
    super();
    effect(() => {
      this.channelId();
      this.count();
      untracked(() => void this.load());
    });
    effect(() => {
      if (this.isRunningOut()) untracked(() => void this.loadMore());
    });
  }

  protected nameOfChannel(): string | undefined {
    return this.watched.channel()?.name;
  }

  activate(): void {
    // There is nothing to play but the channel itself.
  }

  returnToLive(): void {
    // It is always live.
  }

  /** Also to be called when the user has chosen another guide channel, or tries again. */
  async load(): Promise<void> {
    const [load, id] = [this.loads.start(), this.channelId()];
    this.askedAt.set(this.now());
    this.next.set([]);
    this.isLoading.set(id !== undefined);
    if (id === undefined) return;
    await this.store.applyMappedItvEpg([id]);
    const isKnown = this.store.hasItvEpgMappingOverride(id) || this.playing() !== null;
    const programs = isKnown ? [] : await this.store.fetchChannelEpg(id, this.count());
    if (!this.loads.isLatest(load)) return;
    this.next.set(programs ?? []);
    this.hasFailed.set(programs === null);
    this.isLoading.set(false);
  }

  private async loadMore(): Promise<void> {
    const [load, id] = [this.loads.start(), this.channelId()];
    this.askedAt.set(this.now());
    if (id === undefined || this.store.hasItvEpgMappingOverride(id)) return;
    const more = await this.store.fetchChannelEpg(id, this.count(), { background: true });
    if (!this.loads.isLatest(load)) return;
    this.next.update((known) => [...known, ...(more ?? [])]);
    this.isLoading.set(false);
  }
}
