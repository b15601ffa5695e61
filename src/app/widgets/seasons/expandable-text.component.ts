/*
 * Measures whether the clamped paragraph hides some of its text, and offers the button only then
 * or while the text is open. A render effect measures after the text has changed, a size observer
 * when the paragraph's size does; both end in the same method, whose result the template reads.
 */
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
import { TranslatePipe } from '@ngx-translate/core';
import { observeElementSize } from '~/core/dom/element-size';

/** A text cut after some lines, with a button that shows the rest of it. */
@Component({
  selector: 'app-expandable-text',
  template: `
    <p #paragraph dir="auto" [class.clamped]="!isExpanded()">{{ text() }}</p>
    @if (hasOverflow() || isExpanded()) {
      <button type="button" [attr.aria-expanded]="isExpanded()" (click)="isExpanded.set(!isExpanded())">
        {{ (isExpanded() ? 'SHOW_LESS' : 'SHOW_MORE') | translate }}
        <mat-icon>{{ isExpanded() ? 'expand_less' : 'expand_more' }}</mat-icon>
      </button>
    }
  `,
  styleUrl: './expandable-text.component.scss',
  host: { '[style.--clamp-lines]': 'clampLines()' },
  imports: [MatIcon, TranslatePipe],
})
export class ExpandableTextComponent {
  readonly text = input.required<string>();
  readonly clampLines = input(3);

  protected readonly isExpanded = signal(false);
  protected readonly hasOverflow = signal(false);
  private readonly paragraph = viewChild.required<ElementRef<HTMLElement>>('paragraph');

  constructor() {
    afterRenderEffect({
      read: () => {
        // Read only so that the effect depends on it; measuring itself never touches the text.
        this.text();
        this.measure();
      },
    });
    const destroyRef = inject(DestroyRef);
    afterNextRender(() =>
      destroyRef.onDestroy(observeElementSize(this.paragraph().nativeElement, () => this.measure())),
    );
  }

  /** The whole text overflows nothing, so the last measurement stays while it is shown. */
  private measure(): void {
    // This read is tracked by the effect too, so folding the text up measures it again.
    if (this.isExpanded()) return;
    const { scrollHeight, clientHeight } = this.paragraph().nativeElement;
    // One pixel of tolerance, as both heights are rounded: 61 against 60 is no overflow, 62 is.
    this.hasOverflow.set(scrollHeight > clientHeight + 1);
  }
}
