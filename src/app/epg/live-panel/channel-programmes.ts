import { computed, inject, type Signal } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import { guideClockSignal } from '~/core/epg/epg-clock';
import { programOnAir } from '~/core/epg/program-times';
import { SettingsStore } from '~/core/settings/settings.store';
import { channelDisplayName } from '~/core/text/channel-name';
import type { PlayerMediaTitle, TimelineSegment } from '~/player/controller/hosted-player';
import { EpgProgressService } from '../imports/epg-progress.service';
import type { EpgProgramActivation } from '../panel/epg-panel';
import type { LiveGuide } from './live-guide-panel.component';

/** What is on the channel that a live page watches. Each kind of source says where that comes from. */
export abstract class ChannelProgrammes {
  protected readonly settings = inject(SettingsStore);
  protected readonly imports = inject(EpgProgressService);
  protected readonly now = guideClockSignal();

  /** Of the channel that is watched. */
  abstract readonly programs: Signal<readonly EpgProgram[]>;
  /** The one that plays from the archive. */
  protected abstract readonly archived: Signal<EpgProgram | null>;
  /** As its source has it. */
  protected abstract nameOfChannel(): string | undefined;
  /** What the timeline of the player is divided into; null for nothing. */
  abstract readonly timelineSegments: Signal<readonly TimelineSegment[] | null>;
  abstract readonly guide: Signal<LiveGuide>;
  /** The user has chosen a programme in the guide. */
  abstract activate(activation: EpgProgramActivation): void;
  abstract returnToLive(): void;
  /** Asks for them anew. */
  abstract load(): Promise<void>;
  /** The guides of the channel's list; null for a portal. */
  protected guidesOfList(): readonly string[] | null {
    return null;
  }

  readonly playing = computed(() => this.archived() ?? programOnAir(this.programs(), this.now()));
  readonly channelName = computed(() =>
    channelDisplayName(this.nameOfChannel(), this.settings.stripCountryPrefix()),
  );
  /** Over the picture. */
  readonly mediaTitle = computed<PlayerMediaTitle>(() => {
    const [title, channelName] = [this.playing()?.title.trim(), this.channelName()];
    return title ? { primary: title, secondary: channelName } : { primary: channelName };
  });
  /** What the guide below the picture says of any channel. */
  protected readonly shownBelow = computed(() => ({
    channelName: this.channelName(),
    programs: this.programs(),
    activeProgram: this.archived(),
    summary: this.playing(),
  }));

  /** The user tries again: guides that failed are read again too. */
  retry(): void {
    for (const url of this.guidesOfList() ?? []) void this.imports.retry(url);
    void this.load();
  }
}
