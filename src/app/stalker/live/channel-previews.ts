import { computed, inject, Injectable, type Signal, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { debounceTime } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { epgFetchCountForOffset, guideClockSignal } from '~/core/epg/epg-clock';
import { programOnAir, resolveProgramProgress } from '~/core/epg/program-times';
import { PacedQueue } from '~/core/paced-queue';
import { SettingsStore } from '~/core/settings/settings.store';
import { StalkerStore } from '../catalog/stalker.store';
import type { StalkerLiveChannel } from './live-channels';

const FETCHED_PROGRAMMES = 3;
/** Scrolling through a long list asks for nothing until it rests. */
const SCROLL_REST_MS = 300;
const FRESH_MS = 300_000;

type ChannelId = StalkerLiveChannel['id'];

/** The next programmes of a channel, and what they belong to. */
interface Preview {
  programs: readonly EpgProgram[];
  scope: string;
  readAt: number;
}

/** What is on now on the channels in sight: by the portal's guide of all channels, else channel by channel. */
@Injectable()
export class StalkerChannelPreviews {
  private readonly store = inject(StalkerStore);
  private readonly settings = inject(SettingsStore);
  readonly areSupported = inject(RuntimeService).supportsEpg;

  /** Portals count from their own "now", so with another offset they have to be asked anew. */
  private readonly scope = computed(
    () => `${this.store.portalKey()} ${this.settings.resolvedEpgOffsetMinutes()}`,
  );
  private readonly nowMs = guideClockSignal();
  private readonly previews = signal<ReadonlyMap<ChannelId, Preview>>(new Map());
  private readonly loads = createLatestRequestTracker();
  private inSight: ReadonlySet<ChannelId> = new Set();
  private readonly queue = new PacedQueue<ChannelId>(
    (id) => this.inSight.has(id) && this.isMissing(id),
    (id) => this.fetch(id),
  );

  /** Loads what the channels lack from now on, as long as the caller lives. */
  follow(channels: Signal<readonly StalkerLiveChannel[]>): void {
    if (!this.areSupported) return;
    const needed = computed(() => ({
      channels: this.store.selectedContentType() === 'itv' ? channels() : [],
      // What a programme ends or a guide brings may leave a row without one.
      state: [this.scope(), this.nowMs(), this.isGuideComing(), this.store.itvProgramsOf()],
    }));
    toObservable(needed)
      .pipe(debounceTime(SCROLL_REST_MS), takeUntilDestroyed())
      .subscribe(({ channels }) => void this.load(channels.map(({ id }) => id)));
  }

  /** After the user has chosen another guide channel for it. */
  async reload({ id }: StalkerLiveChannel): Promise<void> {
    this.store.clearMappedItvEpg();
    await this.load([...this.inSight, id]);
  }

  programOf({ id }: StalkerLiveChannel): EpgProgram | null {
    const known = programOnAir(this.store.itvProgramsOf()(id), this.nowMs());
    if (known || this.store.hasItvEpgMappingOverride(id)) return known;
    const preview = this.previews().get(id);
    return preview?.scope === this.scope() ? programOnAir(preview.programs, this.nowMs()) : null;
  }

  /** In whole percent. */
  progressOf(program: EpgProgram | null): number {
    return Math.round(resolveProgramProgress(program, this.nowMs()) ?? 0);
  }

  /** Whether one answer may soon tell of all channels. */
  private isGuideComing(): boolean {
    const { itvFullListLoading, itvFullListProgress, isLoadingBulkItvEpg } = this.store;
    return (itvFullListLoading() && itvFullListProgress() === null) || isLoadingBulkItvEpg();
  }

  private async load(ids: readonly ChannelId[]): Promise<void> {
    const load = this.loads.start();
    this.inSight = new Set(ids);
    if (ids.length === 0) return;
    if (this.store.itvFullListActive()) void this.store.ensureBulkItvEpg();
    await this.store.applyMappedItvEpg(ids);
    if (this.loads.isLatest(load) && !this.isGuideComing())
      this.queue.replace(ids.filter((id) => this.isMissing(id)));
  }

  private isMissing(id: ChannelId): boolean {
    const { itvProgramsOf, hasItvEpgMappingOverride } = this.store;
    if (hasItvEpgMappingOverride(id) || programOnAir(itvProgramsOf()(id), this.nowMs())) return false;
    const preview = this.previews().get(id);
    return preview?.scope !== this.scope() || Date.now() - preview.readAt > FRESH_MS;
  }

  /** A channel without programmes is kept too, and left alone as long. */
  private async fetch(id: ChannelId): Promise<'again' | void> {
    const scope = this.scope();
    const count = epgFetchCountForOffset(this.settings.resolvedEpgOffsetMinutes(), FETCHED_PROGRAMMES);
    const programs = (await this.store.fetchChannelEpg(id, count, { background: true })) ?? [];
    if (scope !== this.scope()) return 'again';
    this.previews.update((previews) => new Map(previews).set(id, { programs, scope, readAt: Date.now() }));
  }
}
