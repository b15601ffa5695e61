import {
  afterNextRender,
  afterRenderEffect,
  Component,
  DestroyRef,
  type ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { observeElementSize } from '~/core/dom/element-size';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { RailFocusDirective } from '~/tv/focus/rail-focus.directive';

/** So near to an end counts as being there. */
const EDGE_PX = 4;
const PAGE_SHARE = 0.85;

/** The frame of a horizontal rail. Its content are the cards, each marked with `role="listitem"`. */
@Component({
  selector: 'app-content-rail-shell',
  templateUrl: './content-rail-shell.component.html',
  styleUrl: './content-rail-shell.component.scss',
  imports: [AmountPipe, MatIcon, RailFocusDirective, RouterLink, TranslatePipe],
})
export class ContentRailShellComponent {
  /** Already translated, like `seeAllLabel`. */
  readonly label = input.required<string>();
  readonly totalCount = input<number>();
  readonly seeAllLink = input<string | readonly unknown[]>();
  readonly seeAllLabel = input<string>();
  /** History state. */
  readonly seeAllState = input<Record<string, unknown>>();
  /** Names the cards and their order: with another one the rail goes back to its start. */
  readonly cardsKey = input<string>();

  private readonly track = viewChild.required<ElementRef<HTMLElement>>('track');
  private readonly cards = viewChild.required<ElementRef<HTMLElement>>('cards');
  protected readonly canScrollLeft = signal(false);
  protected readonly canScrollRight = signal(false);

  constructor() {
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const track = this.track().nativeElement;
      const update = (): void => this.updateScrollState(track);
      // Not in the template, where each step would check the page.
      track.addEventListener('scroll', update, { passive: true });
      for (const element of [track, this.cards().nativeElement]) {
        destroyRef.onDestroy(observeElementSize(element, update));
      }
    });
    afterRenderEffect({
      write: () => {
        this.cardsKey();
        this.track().nativeElement.scrollLeft = 0;
      },
    });
  }

  protected scroll(direction: -1 | 1): void {
    const track = this.track().nativeElement;
    track.scrollBy({ left: direction * PAGE_SHARE * track.clientWidth, behavior: 'smooth' });
  }

  private updateScrollState(track: HTMLElement): void {
    const most = track.scrollWidth - track.clientWidth;
    // From right to left the offset counts down from 0.
    const isReversed = getComputedStyle(track).direction === 'rtl';
    const fromLeft = isReversed ? most + track.scrollLeft : track.scrollLeft;
    this.canScrollLeft.set(fromLeft > EDGE_PX);
    this.canScrollRight.set(fromLeft < most - EDGE_PX);
  }
}
