/*
 * Shows a search field whose text is bound both ways to `term`, and asks to be closed by its
 * button or the Escape key. It doesn't hide itself: the parent has to react to `closed`. Escape
 * goes no further than the field, so handlers above it don't act on the same press.
 */
import { afterNextRender, Component, type ElementRef, input, model, output, viewChild } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';

/** Searches a list of categories as the user types. It takes the focus when it appears, and can be closed. */
@Component({
  selector: 'app-category-filter-box',
  template: `
    <label>
      <mat-icon>search</mat-icon>
      <input
        #field
        type="search"
        autocomplete="off"
        spellcheck="false"
        [value]="term()"
        [placeholder]="label()"
        [attr.aria-label]="label()"
        (input)="term.set(field.value)"
        (keydown.escape)="closed.emit(); $event.stopPropagation()"
      />
    </label>
    <button matIconButton type="button" [attr.aria-label]="'CLOSE' | translate" (click)="closed.emit()">
      <mat-icon>close</mat-icon>
    </button>
  `,
  styleUrl: './category-filter-box.component.scss',
  imports: [MatIcon, MatIconButton, TranslatePipe],
})
export class CategoryFilterBoxComponent {
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  /** Already translated. */
  readonly label = input.required<string>();
  readonly term = model.required<string>();
  readonly closed = output();

  constructor() {
    // The required query throws when read before the view exists, so the focus has to wait for the
    // first rendering.
    afterNextRender({ write: () => this.field().nativeElement.focus() });
  }
}
