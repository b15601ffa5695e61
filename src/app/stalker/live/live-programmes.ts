import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { epgFetchCountForOffset } from '~/core/epg/epg-clock';
import { dedupePrograms } from '~/core/epg/program-times';
import { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import type { WatchedProgrammes } from '~/portal/live/live-source';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerWatchedChannel } from './watched-channel';

const FETCHED_PROGRAMMES = 10;

/** The programmes of the channel that is watched. Portals play no earlier ones. */
@Injectable()
export class StalkerLiveProgrammes extends ChannelProgrammes implements WatchedProgrammes {
  private readonly store = inject(StalkerStore);
  private readonly watched = inject(StalkerWatchedChannel);
  private readonly loads = createLatestRequestTracker();
  /** What the portal answers for this channel alone. */
  private readonly next = signal<readonly EpgProgram[]>([]);
  private readonly isLoading = signal(false);

  readonly programs = computed(() =>
    dedupePrograms([...this.store.selectedItvEpgPrograms(), ...this.next()]),
  );
  protected readonly archived = signal(null).asReadonly();
  readonly timelineSegments = signal(null).asReadonly();

  readonly guide = computed<LiveGuide>(() => ({
    ...this.shownBelow(),
    channelLogo: this.watched.channel()?.logo ?? '',
    emptyReason: 'none',
    loading: this.isLoading(),
    archivePlaybackAvailable: false,
    archiveDays: 0,
    archiveContextKey: `${this.store.portalKey()} ${this.watched.channel()?.id}`,
    sourceLabel: 'Stalker Portal',
  }));

  constructor() {
    super();
    const channelId = computed(() =>
      this.store.selectedContentType() === 'itv' ? this.watched.channel()?.id : undefined,
    );
    effect(() => {
      const id = channelId();
      // Portals count from their own "now".
      const count = epgFetchCountForOffset(this.settings.resolvedEpgOffsetMinutes(), FETCHED_PROGRAMMES);
      untracked(() => void this.load(id, count));
    });
  }

  protected nameOfChannel(): string | undefined {
    return this.watched.channel()?.name;
  }

  /** To be called when the user has chosen another guide channel. */
  async reload(): Promise<void> {
    const id = this.watched.channel()?.id;
    const count = epgFetchCountForOffset(this.settings.resolvedEpgOffsetMinutes(), FETCHED_PROGRAMMES);
    await this.load(id, count);
  }

  activate(): void {
    // There is nothing to play but the channel itself.
  }

  returnToLive(): void {
    // It is always live.
  }

  private async load(id: string | number | undefined, count: number): Promise<void> {
    const load = this.loads.start();
    this.next.set([]);
    this.isLoading.set(id !== undefined);
    if (id === undefined) return;
    await this.store.applyMappedItvEpg([id]);
    const isKnown = this.store.hasItvEpgMappingOverride(id) || this.playing() !== null;
    const programs = isKnown ? [] : await this.store.fetchChannelEpg(id, count);
    if (!this.loads.isLatest(load)) return;
    this.next.set(programs);
    this.isLoading.set(false);
  }
}
