/*
 * Holds the state of an overlay with the copies of one film: what to list, whether it is open, and
 * where it may stand. It starts closed.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import { CdkConnectedOverlay, CdkOverlayOrigin, type ConnectedPosition } from '@angular/cdk/overlay';
import { Component, input, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { FilmCopies } from '../film-copies';
import { VodSourcesMenuComponent } from './vod-sources-menu.component';

const DISTANCE_PX = 12;
/**
 * The overlay takes the first place that fits, so the order counts: aligned at the end edges above
 * the button, then below it, then the same two at the start edges. The offset is negative above
 * because y grows downwards, which leaves the same 12 pixels on both sides.
 */
const POSITIONS = (['end', 'start'] as const).flatMap((side): ConnectedPosition[] => [
  { originX: side, originY: 'top', overlayX: side, overlayY: 'bottom', offsetY: -DISTANCE_PX },
  { originX: side, originY: 'bottom', overlayX: side, overlayY: 'top', offsetY: DISTANCE_PX },
]);

/** Opens the list of a film's copies. */
@Component({
  selector: 'app-vod-sources-chip',
  templateUrl: './vod-sources-chip.component.html',
  styleUrl: './vod-sources-chip.component.scss',
  imports: [
    CdkConnectedOverlay,
    CdkOverlayOrigin,
    CdkTrapFocus,
    MatIcon,
    TranslatePipe,
    VodSourcesMenuComponent,
  ],
})
export class VodSourcesChipComponent {
  readonly copies = input.required<FilmCopies>();
  /** Of the film. */
  readonly title = input('');
  /** Shown in place of the number of copies. */
  readonly count = input<number | null>(null);

  protected readonly positions = POSITIONS;
  protected readonly isOpen = signal(false);
}
