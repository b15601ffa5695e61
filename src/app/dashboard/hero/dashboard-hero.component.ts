/*
 * Decides which slide of the hero is active and when the slides may turn by themselves. The active
 * slide is remembered by its id and its index derived from that, so it stays when the list around
 * it changes. A preview card covers the active slide without touching the id; it belongs to the
 * parent, which is asked by an output to take it away. Dots, swipes and keys meet in one method,
 * while pointer and focus merely pause.
 */
import {
  Component,
  computed,
  DestroyRef,
  type ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChildren,
} from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { stepToRight } from '~/core/dom/keyboard';
import { ItemLinkDirective } from '~/library/links/item-link.directive';
import type { DashboardRailCard } from '../cards/dashboard-rail-card';
import { buildPreviewSlide, type DashboardHeroSlide } from './hero-slides';
import { HeroBackdropComponent } from './hero-backdrop.component';

/** From how many pixels on a movement of the finger turns the page. */
const SWIPE_PX = 40;

/** The titles at the top of the dashboard, one at a time. On a TV it also shows the card that has the focus. */
@Component({
  selector: 'app-dashboard-hero',
  templateUrl: './dashboard-hero.component.html',
  styleUrl: './dashboard-hero.component.scss',
  host: {
    class: 'dark-theme',
    role: 'region',
    'aria-roledescription': 'carousel',
    '(pointerenter)': "hovered.set($event.pointerType === 'mouse')",
    '(pointerleave)': 'hovered.set(false)',
    '(pointerdown)': 'pressedAt = $event.clientX',
    '(pointerup)': 'onRelease($event)',
    '(focusin)': 'onFocusIn()',
    '(focusout)': 'onFocusOut($event)',
  },
  imports: [HeroBackdropComponent, ItemLinkDirective, MatIcon, TranslatePipe],
})
export class DashboardHeroComponent {
  readonly slides = input.required<readonly DashboardHeroSlide[]>();
  /** The card to show instead for as long as it is given. */
  readonly previewCard = input<DashboardRailCard | null>(null);
  readonly previewDismissed = output();

  protected readonly hovered = signal(false);
  private readonly focusWithin = signal(false);
  protected readonly userPaused = signal(false);
  private readonly reducedMotion = signal(false);
  /**
   * Horizontal position where the pointer went down, kept for onRelease. Nothing is drawn from it,
   * so it needs no signal.
   */
  protected pressedAt = 0;

  /** A slide that goes leaves its place to the one behind it. */
  private readonly activeId = linkedSignal<readonly DashboardHeroSlide[], string | undefined>({
    source: this.slides,
    // If b is active in a, b, c and goes, its place 1 now holds c. If c goes instead, its place 2
    // is limited to 1, which gives b. At the first run there is no previous value and the first
    // slide is taken; an empty list gives undefined.
    computation: (slides, previous) => {
      if (slides.some(({ id }) => id === previous?.value)) return previous?.value;
      const place = previous?.source.findIndex(({ id }) => id === previous.value) ?? 0;
      return slides[Math.min(Math.max(place, 0), slides.length - 1)]?.id;
    },
  });
  /**
   * Without a match the index is 0 and not -1, also for an empty list, where the active slide is
   * then undefined.
   */
  protected readonly activeIndex = computed(() =>
    Math.max(
      0,
      this.slides().findIndex(({ id }) => id === this.activeId()),
    ),
  );
  private readonly preview = computed(() => {
    const card = this.previewCard();
    return card && buildPreviewSlide(card);
  });
  protected readonly active = computed(() => this.preview() ?? this.slides()[this.activeIndex()]);
  /**
   * The preview is added as one more layer behind the slides in the list, so these stay in place
   * while it is shown; null is filtered out.
   */
  protected readonly layers = computed(() =>
    [...this.slides(), this.preview()].filter((slide) => slide !== null),
  );
  /**
   * Tells whether turning is possible at all: it takes two slides or more, no wish for reduced
   * motion and no preview. A pause by the user, pointer or focus is kept apart from this in
   * paused.
   */
  protected readonly canRotate = computed(
    () => this.slides().length > 1 && !this.reducedMotion() && !this.preview(),
  );
  protected readonly paused = computed(() => this.userPaused() || this.hovered() || this.focusWithin());

  private readonly dots = viewChildren<ElementRef<HTMLElement>>('dot');

  constructor() {
    const query = matchMedia('(prefers-reduced-motion: reduce)');
    const follow = (): void => this.reducedMotion.set(query.matches);
    // The change event tells only of later changes, so the present value has to be read once by
    // hand.
    follow();
    query.addEventListener('change', follow);
    // Removing the listener needs the same function that was added, which is why it has a name.
    inject(DestroyRef).onDestroy(() => query.removeEventListener('change', follow));
  }

  /** Counts on over both ends. */
  protected show(index: number): void {
    this.previewDismissed.emit();
    const { length } = this.slides();
    // With four slides, -1 becomes 3 and 4 becomes 0. The length is added because % keeps the
    // minus sign in JavaScript. Without slides the index is NaN and the id undefined.
    this.activeId.set(this.slides()[(index + length) % length]?.id);
  }

  protected togglePaused(): void {
    this.previewDismissed.emit();
    this.userPaused.update((paused) => !paused);
    // It goes on at once, although pointer and focus are on the button.
    if (this.userPaused()) return;
    this.hovered.set(false);
    this.focusWithin.set(false);
  }

  protected onDotKey(event: KeyboardEvent): void {
    const right = stepToRight(event.currentTarget as Element);
    // The step for the left arrow is the opposite of that for the right one, whichever way the
    // page is laid out. Other keys find no entry and are left to the browser.
    const step = { ArrowRight: right, ArrowLeft: -right }[event.key];
    if (step === undefined || event.defaultPrevented) return;
    event.preventDefault();
    this.show(this.activeIndex() + step);
    // The index is already the new one here, as the computed is worked out anew when read after
    // show. Moving the focus along lets the next key press start from the active dot.
    this.dots()[this.activeIndex()]?.nativeElement.focus();
  }

  protected onRelease({ pointerType, clientX, currentTarget }: PointerEvent): void {
    const distance = clientX - this.pressedAt;
    // Only touch counts, and exactly 40 pixels is still too little. A finger that moves 60 pixels
    // to the left gives -60 and so the sign -1, which makes the index grow by the step to the
    // right: with a step of 1, slide 2 gives way to slide 3.
    if (pointerType === 'touch' && Math.abs(distance) > SWIPE_PX) {
      this.show(this.activeIndex() - Math.sign(distance) * stepToRight(currentTarget as Element));
    }
  }

  protected onFocusIn(): void {
    this.focusWithin.set(true);
    // Focus inside the hero ends the preview, so that the user acts on the slides. Without a
    // preview there is nothing to dismiss.
    if (this.previewCard()) this.previewDismissed.emit();
  }

  protected onFocusOut({ currentTarget, relatedTarget }: FocusEvent): void {
    // The event also bubbles up when the focus moves between two elements inside, which must not
    // end the pause. If the focus goes nowhere, the target is null, contains gives false and the
    // pause ends.
    const staysInside = (currentTarget as Element).contains(relatedTarget as Node | null);
    if (!staysInside) this.focusWithin.set(false);
  }
}
