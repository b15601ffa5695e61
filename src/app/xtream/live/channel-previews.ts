/*
 * Keeps a map from channel id to guide programmes and picks from it the one to show at the guide
 * clock's time. Listings come in two ways, from the queue's cache while loading and from the
 * queue's stream of results, and both are merged into the map by the same method. Following a list
 * loads its channels once changes have paused for 300 ms, and registers a callback that tells the
 * refresh coordinator which of them have run out of programmes. A change of playlist empties queue
 * and map together, since neither the map nor its lookups carry a playlist id.
 */
import {
  computed,
  DestroyRef,
  effect,
  inject,
  Injectable,
  type Signal,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { debounceTime, merge } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import type { XtreamEpgListing } from '~common/portals/xtream-answers';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { guideClockSignal } from '~/core/epg/epg-clock';
import { programStopMs, resolveProgramProgress } from '~/core/epg/program-times';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { pickPreviewProgram, toEpgProgram } from '~/epg/previews/epg-listing-programs';
import { EpgQueueService, type EpgRefreshEntry } from '~/epg/previews/epg-queue.service';
import { EpgRefillService } from '~/epg/previews/epg-refill.service';
import { EpgRefreshCoordinator } from '~/epg/previews/epg-refresh-coordinator';
import { XtreamStore } from '../store/xtream.store';

/** Scrolling through a long list asks for nothing until it rests. */
const SCROLL_REST_MS = 300;

/** What is on now on the channels in sight. */
@Injectable()
export class XtreamChannelPreviews {
  private readonly store = inject(XtreamStore);
  private readonly queue = inject(EpgQueueService);
  private readonly refills = inject(EpgRefillService);
  private readonly coordinator = inject(EpgRefreshCoordinator);
  private readonly settings = inject(SettingsStore);
  private readonly sources = inject(EpgSourcesService);
  private readonly logger = createLogger('XtreamChannelPreviews');
  readonly areSupported = inject(RuntimeService).supportsEpg;

  /**
   * A missing key means that nothing is known yet, while an empty array stands for a channel
   * without programmes. The map is replaced, never changed in place, so that the signal notifies
   * its readers.
   */
  private readonly programs = signal<ReadonlyMap<number, readonly EpgProgram[]>>(new Map());
  private readonly nowMs = guideClockSignal();
  /** The whole guide of the channel that is watched tells more than its preview. */
  private readonly selected = computed(() => ({
    id: this.store.selectedItem()?.xtream_id,
    programs: this.store.epgItems().map(toEpgProgram),
  }));

  constructor() {
    if (!this.areSupported) return;
    effect(() => {
      this.store.playlistId();
      // Only the playlist id may rerun this effect. Signals read while clearing would otherwise
      // become dependencies too.
      untracked(() => {
        // Kept by the ids of one source.
        this.queue.clear();
        this.programs.set(new Map());
      });
    });
    this.queue.epgResult$
      .pipe(takeUntilDestroyed())
      .subscribe(({ streamId, items }) => this.show([[streamId, items]]));
  }

  /** Loads what the channels lack from now on, as long as the caller lives. */
  follow(channels: Signal<readonly XtreamContentRow[]>): void {
    if (!this.areSupported) return;
    // The values emitted here are dropped, as the list is read afresh after the pause. The signals
    // turned into observables also emit their current value, so a first load comes without any
    // change. Needs an injection context, which ties everything to the caller's lifetime.
    merge(
      toObservable(channels),
      toObservable(this.settings.resolvedEpgOffsetMinutes),
      toObservable(this.store.credentials),
      this.sources.changed$,
    )
      .pipe(debounceTime(SCROLL_REST_MS), takeUntilDestroyed())
      .subscribe(() => void this.load(channels()));
    // The list is read anew at each call of the callback, and what registering returns is run when
    // the caller is destroyed.
    inject(DestroyRef).onDestroy(this.coordinator.register(() => this.stale(channels())));
  }

  /** After the user has chosen another guide channel for it. */
  reload(channel: XtreamContentRow): void {
    // Has to come before the load, which would otherwise find the old listing in the cache and
    // show it again. The empty list takes the old programme away in the meantime.
    this.queue.invalidate(channel.xtream_id);
    this.show([[channel.xtream_id, []]]);
    void this.load([channel]);
    if (channel.xtream_id === this.store.selectedItem()?.xtream_id) void this.store.loadEpg();
  }

  programOf({ xtream_id }: XtreamContentRow): EpgProgram | null {
    const { id, programs } = this.selected();
    // The full guide wins only when it belongs to this channel and has arrived; while it is empty,
    // the preview is used.
    const known = id === xtream_id && programs.length > 0 ? programs : this.programs().get(xtream_id);
    return known ? pickPreviewProgram(known, this.nowMs()) : null;
  }

  /** In whole percent. */
  progressOf(program: EpgProgram | null): number {
    return Math.round(resolveProgramProgress(program, this.nowMs()) ?? 0);
  }

  private async load(channels: readonly XtreamContentRow[]): Promise<void> {
    if (channels.length === 0) return;
    const playlistId = this.store.playlistId();
    // With the server's time zone, or its guide may be hours off.
    const credentials = await this.store.getStreamCredentials();
    // The playlist may have changed during the wait. Going on would put listings of the former
    // source into a map that has just been emptied for the new one.
    if (!credentials || playlistId !== this.store.playlistId()) return;
    // Null means not cached, whereas an empty array is an answer. If channels 1, 2 and 3 give a
    // listing, an empty array and null, the first two are shown as they are and only 3 is queued,
    // though all three count as visible.
    const cached = channels.map(({ xtream_id }) => [xtream_id, this.queue.getCached(xtream_id)] as const);
    this.show(cached.filter((entry): entry is [number, XtreamEpgListing[]] => entry[1] !== null));
    const missing = channels.filter((_channel, index) => cached[index][1] === null);
    const visible = new Set(channels.map(({ xtream_id }) => xtream_id));
    const entries = missing.map((channel) => this.entryOf(channel));
    // The listings themselves arrive through the subscription in the constructor. Callers don't
    // wait for this method, so a failed enqueue is logged here.
    await this.queue
      .enqueue(entries, visible, credentials)
      .catch((error: unknown) => this.logger.warn('EPG enqueue failed', error));
  }

  /** What the minute's refresh is to ask for. */
  private stale(
    channels: readonly XtreamContentRow[],
  ): ReturnType<Parameters<EpgRefreshCoordinator['register']>[0]> {
    const [playlistId, credentials] = [this.store.playlistId(), this.store.credentials()];
    if (!playlistId || !credentials) return null;
    const claimedAt = Date.now();
    // This filter has side effects: it may claim a refill and drop a cached listing, so it should
    // run once per pass.
    const staleEntries = channels.filter((channel) => this.isStale(playlistId, channel, claimedAt));
    this.refills.forgetExpired(claimedAt);
    if (staleEntries.length === 0) return null;
    return {
      playlistId,
      credentials,
      visibleStreamIds: channels.map(({ xtream_id }) => xtream_id),
      staleEntries: staleEntries.map((channel) => this.entryOf(channel)),
    };
  }

  /**
   * One programme that ends later than now is enough to keep a channel, even if it hasn't begun.
   * With a last stop at 20:00, the channel is kept at 19:59 and looked at further from 20:00 on.
   */
  private isStale(playlistId: string, { xtream_id }: XtreamContentRow, claimedAt: number): boolean {
    const programs = this.programs().get(xtream_id) ?? [];
    if (programs.some((program) => programStopMs(program) > this.nowMs())) return false;
    const cached = this.queue.getCached(xtream_id);
    if (!cached) return true;
    // All of it is over. A channel without programmes is asked again when its answer has become old.
    if (cached.length === 0 || !this.refills.claim(playlistId, xtream_id, claimedAt)) return false;
    // Without this the finished listing would still be served from the cache.
    this.queue.invalidate(xtream_id);
    return true;
  }

  private entryOf({ xtream_id, epg_channel_id }: XtreamContentRow): EpgRefreshEntry {
    return { streamId: xtream_id, epgChannelId: epg_channel_id ?? null, playlistId: this.store.playlistId() };
  }

  private show(previews: readonly (readonly [number, XtreamEpgListing[]])[]): void {
    if (previews.length === 0) return;
    const entries = previews.map(([id, items]) => [id, items.map(toEpgProgram)] as const);
    // Later entries win: with 1 → A and 2 → B, showing C for 2 gives 1 → A and 2 → C. Other
    // channels keep what they had.
    this.programs.update((programs) => new Map([...programs, ...entries]));
  }
}
