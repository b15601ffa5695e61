import { computed, inject, Injectable, type Signal, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { defer, repeat, switchMap, throttleTime, timer } from 'rxjs';
import type { EpgChannelMetadata, EpgProgram } from '~common/guide-records';
import type { M3uChannel } from '~common/playlists/playlist';
import { guideSourcesOf } from '~/core/epg-sources/epg-source-urls';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { guideClockSignal, subtractEpgOffset } from '~/core/epg/epg-clock';
import { EpgService } from '~/core/epg/epg.service';
import { resolveProgramProgress } from '~/core/epg/program-times';
import { SettingsStore } from '~/core/settings/settings.store';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { guideKeyOf } from '~/playlists/guides/guide-keys';

/** Scrolling through a long list asks for one part of it after the other. */
const SCROLL_PAUSE_MS = 200;
const REFETCH_PERIOD_MS = 60_000;

/** What the guide says about the channels of a list: what is on now, and their logos. By guide channel. */
@Injectable()
export class ChannelListPreviews {
  private readonly epg = inject(EpgService);
  private readonly settings = inject(SettingsStore);
  private readonly playlist = inject(PlaylistContextService).activePlaylist;
  private readonly supportsEpg = inject(RuntimeService).supportsEpg;
  private readonly nowMs = guideClockSignal();

  private readonly programs = signal<ReadonlyMap<string, EpgProgram | null>>(new Map());
  private readonly channels = signal<ReadonlyMap<string, EpgChannelMetadata | null>>(new Map());
  private readonly chosen = computed(() => this.playlist()?.guideChannels);
  private readonly sourceUrls = computed(() => guideSourcesOf(this.playlist(), this.settings.epgUrl()), {
    equal: (a, b) => a.join('\n') === b.join('\n'),
  });

  /** Whether there is a guide whose programmes rows may show. */
  readonly shouldShowEpg = computed(() => this.supportsEpg && this.sourceUrls().length > 0);

  /**
   * Asks about these channels from now on, and again whenever the answer may be another one, as long as the caller
   * lives. Not for whole lists: they may have 100,000 channels.
   */
  follow(channels: Signal<readonly M3uChannel[]>): void {
    if (!this.supportsEpg) return;
    const wanted = computed(() => {
      // They change the answers.
      this.epg.changes();
      this.settings.resolvedEpgOffsetMinutes();
      return { ids: channels().map((channel) => this.keyOf(channel)), sourceUrls: this.sourceUrls() };
    });
    toObservable(wanted)
      .pipe(
        throttleTime(SCROLL_PAUSE_MS, undefined, { leading: true, trailing: true }),
        switchMap(({ ids, sourceUrls }) =>
          defer(() =>
            Promise.all([
              this.epg.getCurrentProgramsForChannels(ids, sourceUrls),
              this.epg.getChannelMetadataForChannels(ids, sourceUrls),
            ]),
          ).pipe(repeat({ delay: () => timer(this.msUntilNextProgram()) })),
        ),
        takeUntilDestroyed(),
      )
      .subscribe(([programs, metadata]) => {
        this.programs.set(programs);
        this.channels.set(metadata);
      });
  }

  private keyOf(channel: M3uChannel): string {
    return guideKeyOf(channel, this.chosen());
  }

  /** At least a second and at most a minute. */
  private msUntilNextProgram(): number {
    const nowMs = subtractEpgOffset(Date.now(), this.settings.resolvedEpgOffsetMinutes());
    const ends = [...this.programs().values()].flatMap((program) => program?.stop ?? []);
    const untilEnds = ends.map((stop) => Date.parse(stop) - nowMs).filter((ms) => ms > 0);
    return Math.max(1000, Math.min(REFETCH_PERIOD_MS, ...untilEnds));
  }

  /** Whether the guide has answered. */
  isKnown(channel: M3uChannel): boolean {
    return this.programs().has(this.keyOf(channel));
  }

  programOf(channel: M3uChannel): EpgProgram | null {
    return this.programs().get(this.keyOf(channel)) ?? null;
  }

  /** In whole percent. */
  progressOf(program: EpgProgram | null): number {
    return Math.round(resolveProgramProgress(program, this.nowMs()) ?? 0);
  }

  /** The one that the list names, else the guide's; empty without either. */
  logoOf(channel: M3uChannel): string {
    return channel.tvg.logo.trim() || this.channels().get(this.keyOf(channel))?.iconUrl?.trim() || '';
  }
}
