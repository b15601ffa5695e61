/*
 * Lays out the options of one panel in a scrolling row and reports the choice or the way back to
 * its parent, changing no selection itself. After the first render it focuses the tab stop and
 * centres it. From then on keys move the focus among the buttons, and scrolling updates the fades.
 * `stepToRight` gives the direction for both wheel and keys.
 */
import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { stepToRight } from '~/core/dom/keyboard';
import { PlayerButtonDirective } from '../../controls/player-button.directive';
import type { EmbeddedMpvDockPanel } from './embedded-mpv-dock-panels';

/** A ribbon of options to choose from, with a way back. */
@Component({
  selector: 'app-embedded-mpv-dock-panel',
  template: `
    <button playerButton="BACK" (click)="closed.emit()"><mat-icon>arrow_back</mat-icon></button>
    <b>{{ panel().title }}</b>
    <div
      #ribbon
      role="menu"
      aria-orientation="horizontal"
      [attr.aria-label]="panel().title"
      [class.more-before]="hasMore().before"
      [class.more-after]="hasMore().after"
      (scroll)="look()"
      (wheel)="roll($event)"
    >
      @for (chip of panel().chips; track chip.id) {
        <button
          type="button"
          role="menuitemradio"
          [attr.aria-checked]="chip.selected"
          [attr.tabindex]="chip.id === tabStop() ? 0 : -1"
          [title]="chip.label"
          (click)="chipSelected.emit(chip.id)"
        >
          @if (chip.selected) {
            <mat-icon>check</mat-icon>
          }
          <span>{{ chip.label }}</span>
        </button>
      }
    </div>
  `,
  styleUrls: ['../../controls/player-button.scss', './embedded-mpv-dock-panel.component.scss'],
  host: { '(keydown)': 'onKey($event)' },
  imports: [MatIcon, PlayerButtonDirective],
})
export class EmbeddedMpvDockPanelComponent {
  readonly panel = input.required<EmbeddedMpvDockPanel>();
  /** With the id of the option. */
  readonly chipSelected = output<string>();
  readonly closed = output();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly ribbon = viewChild.required<ElementRef<HTMLElement>>('ribbon');
  protected readonly hasMore = signal({ before: false, after: false });
  /**
   * Only one option can be reached with Tab, the others with the arrow keys. It is the selected
   * one, else the first, as when the current speed isn't among the presets; undefined for an empty
   * panel.
   */
  protected readonly tabStop = computed(() => {
    const { chips } = this.panel();
    return (chips.find(({ selected }) => selected) ?? chips.at(0))?.id;
  });

  constructor() {
    // The buttons exist only after rendering. This runs once, so another panel put into the same
    // component doesn't take the focus.
    afterNextRender(() => {
      const chip = this.chips().find((one) => one.tabIndex === 0);
      chip?.focus({ preventScroll: true });
      // With the option's centre at 500 and the ribbon's at 300, it scrolls by 200. The browser's
      // own scrolling on focus is held back above.
      if (chip)
        this.ribbon().nativeElement.scrollLeft += centreOf(chip) - centreOf(this.ribbon().nativeElement);
      // If nothing had to scroll, no scroll event would set the fades.
      this.look();
    });
  }

  private chips(): HTMLElement[] {
    return [...this.ribbon().nativeElement.querySelectorAll('button')];
  }

  /** Fades show where the ribbon goes on. */
  protected look(): void {
    const { scrollWidth, clientWidth, scrollLeft } = this.ribbon().nativeElement;
    const range = scrollWidth - clientWidth;
    // Scrolling from right to left counts below zero, so the distance from the start is taken.
    // With a range of 300, 299.5 already counts as the end, because places can be fractions.
    const place = Math.abs(scrollLeft);
    this.hasMore.set({ before: range > 1 && place > 1, after: range > 1 && place < range - 1 });
  }

  protected roll(event: WheelEvent): void {
    const { deltaX, deltaY } = event;
    // Sideways rolling is left to the browser.
    if (Math.abs(deltaY) <= Math.abs(deltaX)) return;
    event.preventDefault();
    this.ribbon().nativeElement.scrollLeft += deltaY * stepToRight(this.host);
  }

  /** They are not for the player. */
  protected onKey(event: KeyboardEvent): void {
    const { key } = event;
    // Not prevented, so the focused button is still pressed.
    if (key === ' ' || key === 'Enter') event.stopPropagation();
    if (!/^(?:Arrow.+|Home|End)$/.test(key)) return;
    event.preventDefault();
    event.stopPropagation();
    const chips = this.chips();
    const last = chips.length - 1;
    const at = chips.indexOf(document.activeElement as HTMLElement);
    const forward = stepToRight(this.host) > 0 ? 'ArrowRight' : 'ArrowLeft';
    // The computed key comes last and replaces the entry of the same name. From the second of
    // three options, forward goes to the third and the other arrow to the first. With none
    // focused, forward takes the first and backward the last.
    const targets: Record<string, number> = {
      Home: 0,
      End: last,
      ArrowLeft: at < 0 ? last : Math.max(0, at - 1),
      ArrowRight: at < 0 ? last : Math.max(0, at - 1),
      [forward]: Math.min(last, at + 1),
    };
    // Up and down have no target: they are kept from the player but move nothing.
    if (Object.hasOwn(targets, key)) chips.at(targets[key])?.focus();
  }
}

function centreOf(element: Element): number {
  const { left, width } = element.getBoundingClientRect();
  return left + width / 2;
}
