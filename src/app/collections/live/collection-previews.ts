import { computed, DestroyRef, inject, Injectable, type Signal, signal, untracked } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { debounceTime, merge, skip, timer } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { guideClockSignal } from '~/core/epg/epg-clock';
import { EpgService } from '~/core/epg/epg.service';
import { programOnAir, resolveProgramProgress } from '~/core/epg/program-times';
import { PacedQueue } from '~/core/paced-queue';
import { SettingsStore } from '~/core/settings/settings.store';
import { itemsBySource, type UnifiedCollectionItem } from '~/library/collections/collection-item';
import { type CurrentPrograms, StreamResolver } from '../resolver/stream-resolver.service';

/** Scrolling through a long list asks for nothing until it rests. */
const SCROLL_REST_MS = 300;
const REFRESH_MS = 60_000;

type Items = readonly UnifiedCollectionItem[];

/** What is on now on the channels in sight: as imported guides know it, else as their portals do, asked one after the other. */
@Injectable()
export class CollectionPreviews {
  private readonly resolver = inject(StreamResolver);
  private readonly settings = inject(SettingsStore);
  private readonly loads = createLatestRequestTracker();
  readonly areSupported = inject(RuntimeService).supportsEpg;

  private readonly programs = signal<ReadonlyMap<string, EpgProgram | null>>(new Map());
  private readonly logos = signal<ReadonlyMap<string, string>>(new Map());
  private readonly nowMs = guideClockSignal();

  /** What each list shows: there may be another one over the picture. */
  private readonly lists = signal<readonly Signal<Items>[]>([]);
  private readonly wanted = computed(
    () => new Map(this.lists().flatMap((items) => items().map((item) => [item.uid, item]))),
  );
  /** One for each source: a portal that doesn't answer holds up no other. */
  private readonly queues = new Map<string, PacedQueue<string>>();

  constructor() {
    if (!this.areSupported) return;
    merge(
      toObservable(this.wanted),
      toObservable(this.settings.resolvedEpgOffsetMinutes).pipe(skip(1)),
      toObservable(inject(EpgService).changes),
      timer(REFRESH_MS, REFRESH_MS),
    )
      .pipe(debounceTime(SCROLL_REST_MS), takeUntilDestroyed())
      .subscribe(() => void this.load());
    inject(DestroyRef).onDestroy(() => {
      this.loads.start();
      for (const queue of this.queues.values()) queue.clear();
    });
  }

  /** Loads what the channels lack from now on, as long as the caller lives. */
  follow(items: Signal<Items>): void {
    this.lists.update((lists) => [...lists, items]);
    inject(DestroyRef).onDestroy(() => this.lists.update((lists) => lists.filter((one) => one !== items)));
  }

  /** After the user has chosen another guide channel. */
  async reload({ uid }: UnifiedCollectionItem): Promise<void> {
    this.keep(new Map([[uid, null]]));
    await this.load();
  }

  programOf({ uid }: UnifiedCollectionItem): EpgProgram | null {
    const program = this.programs().get(uid);
    return program ? programOnAir([program], this.nowMs()) : null;
  }

  /** The one that the source names, else the guide's; empty without either. */
  logoOf({ uid, logo }: UnifiedCollectionItem): string {
    return logo?.trim() || (this.logos().get(uid) ?? '');
  }

  /** In whole percent. */
  progressOf(program: EpgProgram | null): number {
    return Math.round(resolveProgramProgress(program, this.nowMs()) ?? 0);
  }

  private async load(): Promise<void> {
    const load = this.loads.start();
    const items = [...untracked(this.wanted).values()];
    this.resolver.keepGuidesUpToDate(items);
    const [imported, logos] = await Promise.all([
      this.resolver.loadImportedPrograms(items),
      this.resolver.loadGuideLogos(items),
    ]);
    if (!this.loads.isLatest(load)) return;
    if (logos.size > 0) this.logos.update((before) => new Map([...before, ...logos]));
    this.keep(new Map([...imported].filter(([, program]) => program !== null)));
    // What portals have said is kept until it is over.
    const missing = items.filter((item) => this.resolver.hasPortalGuide(item) && !this.programOf(item));
    for (const queue of this.queues.values()) queue.replace([]);
    for (const [playlistId, channels] of itemsBySource(missing))
      this.queueOf(playlistId).replace(channels.map(({ uid }) => uid));
  }

  private queueOf(playlistId: string): PacedQueue<string> {
    const queue = this.queues.get(playlistId) ?? this.createQueue();
    this.queues.set(playlistId, queue);
    return queue;
  }

  private createQueue(): PacedQueue<string> {
    return new PacedQueue<string>(
      (uid) => this.wanted().has(uid),
      async (uid) => {
        const item = this.wanted().get(uid);
        if (item) this.keep(new Map([[uid, await this.resolver.loadPortalProgram(item)]]));
      },
    );
  }

  private keep(programs: CurrentPrograms): void {
    if (programs.size > 0) this.programs.update((before) => new Map([...before, ...programs]));
  }
}
