import { Component, computed, input } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { LabelDirective } from '~/widgets/label.directive';
import { EpgDayStepperComponent } from './epg-day-stepper.component';
import { EpgPanelSummaryComponent } from './epg-panel-summary.component';
import type { EpgPanelView } from './epg-panel-view';
import { EpgTimelineEmptyStateComponent } from './epg-timeline-empty-state.component';

/**
 * Head and empty states of a channel's programme panel. The view that it frames gives the programmes as content, and
 * its own buttons with the attribute `epgViewControl`.
 */
@Component({
  selector: 'app-epg-panel-frame',
  templateUrl: './epg-panel-frame.component.html',
  styleUrl: './epg-panel-frame.component.scss',
  host: { '[class.collapsed]': 'view().collapsed()' },
  imports: [
    EpgDayStepperComponent,
    EpgPanelSummaryComponent,
    EpgTimelineEmptyStateComponent,
    LabelDirective,
    MatIcon,
    MatIconButton,
    TranslatePipe,
  ],
})
export class EpgPanelFrameComponent {
  readonly view = input.required<EpgPanelView>();
  /** Below the name of the channel. */
  readonly subtitle = input('');
  /** Whether the subtitle names a programme that plays from the archive. */
  readonly isArchiveSubtitle = input(false);

  protected readonly emptyReason = computed(() => {
    const state = this.view().state();
    return state === 'loading' || state === 'programs' ? 'none' : state;
  });
  protected readonly hasDays = computed(() => ['programs', 'empty-day'].includes(this.view().state()));
}
