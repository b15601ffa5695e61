import { computed, effect, inject, Injectable, Injector, signal, untracked } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import { isRadioItem } from '~/collections/resolver/channel-resolver';
import type { StreamResolver } from '~/collections/resolver/stream-resolver.service';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { EpgService } from '~/core/epg/epg.service';
import { programStopMs } from '~/core/epg/program-times';
import { PacedQueue } from '~/core/paced-queue';
import { hasSameContent } from '~/core/same-content';
import { SettingsStore } from '~/core/settings/settings.store';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import type { NowPlaying } from '../cards/dashboard-rail-card';
import { DashboardClock } from './dashboard-clock';
import { buildNowPlayingDetails } from './now-playing-details';

type Channels = readonly UnifiedCollectionItem[];
/** By uid; null where nothing is on. */
type Programs = ReadonlyMap<string, EpgProgram | null>;

/**
 * What is on now on the channels of the dashboard. Imported guides are asked about all of them at once; portals only
 * about those in sight that no guide knows.
 */
@Injectable()
export class DashboardLiveEpgService {
  private readonly injector = inject(Injector);
  private readonly clock = inject(DashboardClock);
  private readonly offset = inject(SettingsStore).resolvedEpgOffsetMinutes;
  private readonly hasGuide = inject(RuntimeService).supportsEpg;
  private readonly guideChanges = inject(EpgService).changes;

  private readonly requests = createLatestRequestTracker();
  private readonly queue = new PacedQueue<string>(
    (uid) => this.wanted().has(uid),
    (uid) => this.askPortal(uid),
  );
  private resolver?: Promise<StreamResolver>;

  private readonly shown = signal<Channels>([], { equal: hasSameChannels });
  private readonly inSight = signal<Readonly<Record<string, readonly string[]>>>({});
  private readonly imported = signal<Programs | null>(null, { equal: hasSameContent });
  private readonly guideLogos = signal<ReadonlyMap<string, string>>(new Map());
  private readonly fromPortals = signal<Programs>(new Map());
  /** The channels to ask portals about, in their order. */
  private readonly wanted = computed(() => {
    const imported = this.imported();
    const inSight = new Set(Object.values(this.inSight()).flat());
    const unknown = this.shown().filter(
      ({ uid, sourceType }) => inSight.has(uid) && sourceType !== 'm3u' && imported?.get(uid) === null,
    );
    return new Map(unknown.map((channel) => [channel.uid, channel]));
  });

  constructor() {
    if (!this.hasGuide) return;
    effect(() => {
      const channels = this.shown();
      this.clock.now();
      this.guideChanges();
      this.offset();
      untracked(() => void this.askGuides(channels));
    });
    effect(() => {
      const now = this.clock.now();
      const offset = this.offset();
      const known = untracked(this.fromPortals);
      const isOver = (program: EpgProgram | null | undefined): boolean =>
        !program || programStopMs(program, offset) <= now;
      this.queue.replace([...this.wanted().keys()].filter((uid) => isOver(known.get(uid))));
    });
  }

  /** All channels of the page, seen or not. */
  setShown(channels: Channels): void {
    this.shown.set(channels);
  }

  /** Those that the user sees in one place of the page, by their uids. */
  setInSight(place: string, uids: readonly string[]): void {
    this.inSight.update((inSight) => ({ ...inSight, [place]: uids }));
  }

  /** Reads signals, also the clock. */
  detailsOf({ uid }: UnifiedCollectionItem): NowPlaying | null {
    const program = this.imported()?.get(uid) ?? this.fromPortals().get(uid);
    return buildNowPlayingDetails(program, this.clock.now(), this.offset());
  }

  /** The one that the source names, else the guide's. */
  logoOf({ uid, logo }: UnifiedCollectionItem): string | undefined {
    return logo || this.guideLogos().get(uid);
  }

  /** Whether the first answer about a channel is still awaited. */
  isAwaited(channel: UnifiedCollectionItem): boolean {
    if (!this.hasGuide || isRadioItem(channel)) return false;
    const { uid } = channel;
    const isAsked = this.wanted().has(uid) && !this.fromPortals().has(uid);
    return !this.imported()?.has(uid) || isAsked;
  }

  private async askGuides(channels: Channels): Promise<void> {
    if (channels.length === 0) return;
    const request = this.requests.start();
    const resolver = await this.loadResolver();
    const [programs, logos] = await Promise.all([
      resolver.loadImportedPrograms(channels),
      resolver.loadGuideLogos(channels),
    ]);
    if (!this.requests.isLatest(request)) return;
    this.imported.set(programs);
    this.guideLogos.set(logos);
  }

  private async askPortal(uid: string): Promise<void> {
    const channel = this.wanted().get(uid);
    if (!channel) return;
    const resolver = await this.loadResolver();
    const program = await resolver.loadPortalProgram(channel);
    this.fromPortals.update((programs) => new Map(programs).set(uid, program));
  }

  /** It brings along all that belongs to playing channels of portals. */
  private loadResolver(): Promise<StreamResolver> {
    this.resolver ??= import('~/collections/resolver/stream-resolver.service').then((m) =>
      this.injector.get(m.StreamResolver),
    );
    return this.resolver;
  }
}

function hasSameChannels(a: Channels, b: Channels): boolean {
  return a.length === b.length && a.every(({ uid }, index) => uid === b[index].uid);
}
