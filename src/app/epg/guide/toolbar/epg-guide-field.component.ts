/*
 * Shows a labelled text input whose content is a two-way model. Each input event writes the text
 * to the model, and the projected content and the clear button appear only while there is text.
 * Clearing by button puts the focus back into the input.
 */
import { Component, input, model } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

/** A small text field of the guide's toolbar. Escape empties it, and leaves it when it is empty. */
@Component({
  selector: 'app-epg-guide-field',
  template: `
    <mat-icon>{{ icon() }}</mat-icon>
    <input
      #field
      type="text"
      autocomplete="off"
      spellcheck="false"
      [attr.dir]="text() ? 'auto' : null"
      [attr.aria-label]="placeholder()"
      [placeholder]="placeholder()"
      [value]="text()"
      (input)="text.set(field.value)"
      (keydown.escape)="onEscape($event, field)"
    />
    @if (text()) {
      <ng-content />
      <button type="button" [attr.aria-label]="clearLabel()" (click)="text.set(''); field.focus()">
        <mat-icon>close</mat-icon>
      </button>
    }
  `,
  styleUrl: './epg-guide-field.component.scss',
  imports: [MatIcon],
})
export class EpgGuideFieldComponent {
  readonly text = model.required<string>();
  readonly icon = input.required<string>();
  readonly placeholder = input.required<string>();
  readonly clearLabel = input.required<string>();

  protected onEscape(event: Event, field: HTMLInputElement): void {
    if (this.text() === '') {
      field.blur();
      return;
    }
    // The key has done its work by emptying the field, so it must not also reach an ancestor that
    // listens for Escape. In an empty field the event travels on.
    event.stopPropagation();
    this.text.set('');
  }
}
