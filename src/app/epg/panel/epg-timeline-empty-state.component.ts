/*
 * Turns the reason for an empty guide into an icon, a tone and two translation keys, and offers
 * the parent four events to react to. The reason comes in as an input, a computed value looks up
 * its preset, and nothing is loaded or changed here.
 */
import { Component, computed, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { EpgEmptyReason } from './epg-panel';

interface EpgEmptyStatePreset {
  icon: string;
  tone: 'neutral' | 'action' | 'warn';
  titleKey: string;
  descriptionKey: string;
}

/**
 * Keyed by each reason except 'none', so a reason added to the union does not compile until it has
 * a preset here.
 */
const EPG_EMPTY_STATE_PRESETS: Record<Exclude<EpgEmptyReason, 'none'>, EpgEmptyStatePreset> = {
  'empty-day': {
    icon: 'event_busy',
    tone: 'neutral',
    titleKey: 'EPG.TIMELINE.EMPTY_DAY_TITLE',
    descriptionKey: 'EPG.TIMELINE.EMPTY_DAY_DESCRIPTION',
  },
  'channel-unmapped': {
    icon: 'tv_off',
    tone: 'neutral',
    titleKey: 'EPG.TIMELINE.CHANNEL_UNMAPPED_TITLE',
    descriptionKey: 'EPG.TIMELINE.CHANNEL_UNMAPPED_DESCRIPTION',
  },
  'm3u-needs-setup': {
    icon: 'cable',
    tone: 'action',
    titleKey: 'EPG.TIMELINE.M3U_SETUP_TITLE',
    descriptionKey: 'EPG.TIMELINE.M3U_SETUP_DESCRIPTION',
  },
  'source-not-allowed': {
    icon: 'lock',
    tone: 'warn',
    titleKey: 'EPG.TIMELINE.SOURCE_NOT_ALLOWED_TITLE',
    descriptionKey: 'EPG.TIMELINE.SOURCE_NOT_ALLOWED_DESCRIPTION',
  },
  error: {
    icon: 'error_outline',
    tone: 'warn',
    titleKey: 'EPG.TIMELINE.ERROR_TITLE',
    descriptionKey: 'EPG.TIMELINE.ERROR_DESCRIPTION',
  },
};

/** Says why there are no programmes, and offers what helps. */
@Component({
  selector: 'app-epg-timeline-empty-state',
  templateUrl: './epg-timeline-empty-state.component.html',
  styleUrl: './epg-timeline-empty-state.component.scss',
  imports: [MatButton, MatIcon, TranslatePipe],
})
export class EpgTimelineEmptyStateComponent {
  readonly reason = input.required<EpgEmptyReason>();
  /** Whether today is shown. */
  readonly isToday = input(false);
  /** Whether there are programmes on other days. */
  readonly hasOtherDays = input(false);

  /**
   * None of these events carries a value, so the parent has to know itself which day or channel is
   * meant.
   */
  readonly jumpToday = output();
  readonly jumpNearest = output();
  readonly openSettings = output();
  readonly retry = output();

  /**
   * Null for 'none', the one reason without a preset; the check also narrows the type so that the
   * lookup cannot miss.
   */
  protected readonly preset = computed(() => {
    const reason = this.reason();
    return reason === 'none' ? null : EPG_EMPTY_STATE_PRESETS[reason];
  });
}
