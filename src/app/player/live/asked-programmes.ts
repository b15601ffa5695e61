/*
 * Keeps the programme list of the watched channel up to date for a live panel. A subclass says by
 * a key which list is meant and fetches it; an effect here starts a load whenever the key changes
 * or the guide service reports changes. Loads may overlap, and only the latest may write the
 * signals. From these follow the timeline segments and the reason given for an empty list.
 */
import { computed, effect, inject, signal, untracked } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { EpgService } from '~/core/epg/epg.service';
import { createLogger } from '~/core/logging/logger';
import { describeListGuide } from '~/epg/imports/list-guide-state';
import { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import type { LiveGuide } from '~/epg/live-panel/live-guide-panel.component';
import { readCatchupNowParam } from '~/playlists/channels/channel-catchup';
import { buildEpgTimelineSegments } from '../controls/timeline/epg-timeline-segments';
import { WatchedChannel } from './watched-channel';

/** All programmes of the channel that is watched, now and from its archive, asked for whenever they may be others. */
export abstract class AskedProgrammes<Watched extends WatchedChannel<unknown>> extends ChannelProgrammes {
  /**
   * Injection only knows the base class. The cast trusts the subclass to name the type that is
   * really provided.
   */
  protected readonly live = inject<WatchedChannel<unknown>>(WatchedChannel) as Watched;
  private readonly logger = createLogger('AskedProgrammes');
  private readonly loads = createLatestRequestTracker();
  private readonly isLoading = signal(false);
  private readonly hasFailed = signal(false);
  readonly programs = signal<readonly EpgProgram[]>([]);
  protected readonly archived = this.live.program;

  /** What a stretch of the archive holds. */
  readonly timelineSegments = computed(() => {
    const offset = this.settings.resolvedEpgOffsetMinutes();
    const end = readCatchupNowParam(this.live.playback()?.streamUrl, offset);
    return buildEpgTimelineSegments(this.programs(), this.live.program(), end);
  });

  /** What to say while there are no programmes. */
  protected readonly lack = computed((): Pick<LiveGuide, 'emptyReason' | 'loading'> => {
    // The order counts. Programmes at hand hide any failure, and loading comes before failure
    // because `hasFailed` keeps its old value until the next load ends.
    if (!this.live.channel() || this.programs().length > 0) return { emptyReason: 'none' };
    if (this.isLoading()) return { emptyReason: 'none', loading: true };
    if (this.hasFailed()) return { emptyReason: 'error' };
    const guides = this.guidesOfList();
    return guides ? describeListGuide(guides, this.imports) : { emptyReason: 'none' };
  });

  constructor() {
    super();
    const { changes } = inject(EpgService);
    // Without guide support the effect is not created, so nothing is loaded unless somebody calls
    // `load`.
    if (!inject(RuntimeService).supportsEpg) return;
    let shown: string | undefined;
    effect(() => {
      const key = this.keyOfChannel();
      // Read only to make the effect depend on it.
      changes();
      // `load` reads `programs` and the channel before its first await. Tracked, those reads would
      // make the effect run again on the lists it has set itself.
      untracked(() => {
        // Emptied only under another key. After a mere guide change the old list stays visible
        // until the new one arrives.
        if (key !== shown) this.programs.set([]);
        shown = key;
        void this.load();
      });
    });
  }

  /** Reads signals. Under another key there are other programmes. */
  protected abstract keyOfChannel(): string | undefined;
  /** Rejects when nobody answers. */
  protected abstract find(): Promise<EpgProgram[]>;

  /** Those that are known already stay until there are others. */
  async load(): Promise<void> {
    const load = this.loads.start();
    this.isLoading.set(this.live.channel() !== null && this.programs().length === 0);
    const programs = await this.find().catch((error: unknown) => {
      this.logger.warn('The programmes of a channel could not be loaded:', error);
      return null;
    });
    // A slower answer for an earlier channel ends here and leaves `isLoading` to the latest load.
    if (!this.loads.isLatest(load)) return;
    // Null stands for a failure and keeps the old list; an empty array is a valid answer and
    // replaces it.
    if (programs) this.programs.set(programs);
    this.hasFailed.set(programs === null);
    this.isLoading.set(false);
  }

  returnToLive(): void {
    void this.live.returnToLive();
  }
}
