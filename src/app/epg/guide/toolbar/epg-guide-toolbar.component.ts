/*
 * Gives the toolbar's template its state and actions. Nearly all of it lives in the injected
 * services: the view state holds day, zoom, density and filters, the viewport controller scrolls
 * and moves the focus, and the search keeps its own text and hits. The class itself adds a few
 * derived values and the change of scope, which touches source, viewport and search together.
 */
import { Component, computed, inject } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { MatTooltip } from '@angular/material/tooltip';
import { TranslatePipe } from '@ngx-translate/core';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { LabelDirective } from '~/widgets/label.directive';
import { EpgDayStepperComponent } from '../../panel/epg-day-stepper.component';
import { EPG_GUIDE_SOURCE } from '../epg-guide-source';
import { EpgGuideProgramsService } from '../grid/epg-guide-programs.service';
import { EpgGuideViewState } from '../grid/epg-guide-view-state';
import { EpgGuideViewportController } from '../grid/epg-guide-viewport-controller';
import {
  GUIDE_HOUR_WIDTH_STEP_PX,
  MAX_GUIDE_HOUR_WIDTH_PX,
  MIN_GUIDE_HOUR_WIDTH_PX,
} from '../grid/guide-day-axis';
import { EpgGuideFieldComponent } from './epg-guide-field.component';
import { EpgGuideSearch } from './epg-guide-search';

/** The guide's controls: day, channels, rows, zoom, filter and search. */
@Component({
  selector: 'app-epg-guide-toolbar',
  templateUrl: './epg-guide-toolbar.component.html',
  styleUrl: './epg-guide-toolbar.component.scss',
  imports: [
    AmountPipe,
    EpgDayStepperComponent,
    EpgGuideFieldComponent,
    LabelDirective,
    MatIcon,
    MatIconButton,
    MatMenu,
    MatMenuContent,
    MatMenuItem,
    MatMenuTrigger,
    MatSlideToggle,
    MatTooltip,
    TranslatePipe,
  ],
})
export class EpgGuideToolbarComponent {
  protected readonly source = inject(EPG_GUIDE_SOURCE);
  protected readonly view = inject(EpgGuideViewState);
  protected readonly viewport = inject(EpgGuideViewportController);
  protected readonly programs = inject(EpgGuideProgramsService);
  protected readonly search = inject(EpgGuideSearch);

  /**
   * The same bounds to which the stored zoom is clamped, so a width chosen within them reads back
   * unchanged. From 120 to 480 by 20 there are 18 steps.
   */
  protected readonly zoomRange = {
    min: MIN_GUIDE_HOUR_WIDTH_PX,
    max: MAX_GUIDE_HOUR_WIDTH_PX,
    step: GUIDE_HOUR_WIDTH_STEP_PX,
  };
  /**
   * The axis starts at the beginning of the shown day in local time, so this date changes with the
   * day and not with the clock.
   */
  protected readonly day = computed(() => new Date(this.view.axis().startMs));
  /**
   * Undefined when no scope has the current id.
   */
  protected readonly scopeLabel = computed(
    () => this.source.scopes().find(({ id }) => id === this.source.scopeId())?.label,
  );
  /**
   * Describes the density to switch to, not the present one: while the rows are compact it offers
   * the comfortable ones.
   */
  protected readonly otherDensity = computed(() =>
    this.view.density() === 'compact'
      ? ({ density: 'comfortable', label: 'EPG.GUIDE.DENSITY_COMFORTABLE', icon: 'density_small' } as const)
      : ({ density: 'compact', label: 'EPG.GUIDE.DENSITY_COMPACT', icon: 'density_medium' } as const),
  );

  protected chooseScope(id: string): void {
    this.source.setScope(id);
    // The focus stays with its channel when the rows change, so it would carry over to a channel
    // that is also in the new scope.
    this.viewport.focus.set(null);
    // An empty text also stops a waiting search and removes the hits. An answer still under way is
    // dropped, as its text is no longer the present one.
    this.search.setQuery('');
  }
}
