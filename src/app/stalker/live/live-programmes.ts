import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { epgFetchCountForOffset, subtractEpgOffset } from '~/core/epg/epg-clock';
import { dedupePrograms, programOnAir } from '~/core/epg/program-times';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import { clockSignal } from '~/core/timing/clock-signal';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import type { PlayerMediaTitle } from '~/player/controller/hosted-player';
import type { WatchedProgrammes } from '~/portal/live/live-source';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerWatchedChannel } from './watched-channel';

const FETCHED_PROGRAMMES = 10;

/** The programmes of the channel that is watched. Portals play no earlier ones. */
@Injectable()
export class StalkerLiveProgrammes implements WatchedProgrammes {
  private readonly store = inject(StalkerStore);
  private readonly watched = inject(StalkerWatchedChannel);
  private readonly settings = inject(SettingsStore);
  private readonly clock = clockSignal();
  private readonly loads = createLatestRequestTracker();
  /** What the portal answers for this channel alone. */
  private readonly next = signal<readonly EpgProgram[]>([]);
  private readonly isLoading = signal(false);

  private readonly programs = computed(() =>
    dedupePrograms([...this.store.selectedItvEpgPrograms(), ...this.next()]),
  );
  readonly onAir = computed(() =>
    programOnAir(this.programs(), subtractEpgOffset(this.clock(), this.settings.resolvedEpgOffsetMinutes())),
  );
  private readonly channelName = computed(() =>
    channelDisplayName(this.watched.channel()?.name, this.settings.stripCountryPrefix()),
  );
  /** Over the picture. */
  readonly mediaTitle = computed<PlayerMediaTitle>(() => {
    const [title, channelName] = [this.onAir()?.title.trim(), this.channelName()];
    return title ? { primary: title, secondary: channelName } : { primary: channelName };
  });
  readonly timelineSegments = signal(null).asReadonly();

  readonly guide = computed<LiveGuide>(() => ({
    channelName: this.channelName(),
    channelLogo: this.watched.channel()?.logo ?? '',
    programs: this.programs(),
    emptyReason: 'none',
    loading: this.isLoading(),
    activeProgram: null,
    summary: this.onAir(),
    archivePlaybackAvailable: false,
    archiveDays: 0,
    archiveContextKey: `${this.store.portalKey()} ${this.watched.channel()?.id}`,
    sourceLabel: 'Stalker Portal',
  }));

  constructor() {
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
    const isKnown = this.store.hasItvEpgMappingOverride(id) || this.onAir() !== null;
    const programs = isKnown ? [] : await this.store.fetchChannelEpg(id, count);
    if (!this.loads.isLatest(load)) return;
    this.next.set(programs);
    this.isLoading.set(false);
  }
}
