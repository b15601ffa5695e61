/*
 * Draws one button per option and holds the chosen value in a two-way model: a click writes the
 * option's value, and the button whose value equals it is marked as pressed.
 */
import { Component, input, model } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';

export interface ChoiceOption<Value> {
  /**
   * Compared with `===` and used as the tracking key, so each option needs its own value, and an
   * object must be the same instance as the chosen one.
   */
  value: Value;
  labelKey: string;
  icon?: string;
}

/** A few options side by side, one of which is chosen. */
@Component({
  selector: 'app-choice',
  template: `
    @for (option of options(); track option.value) {
      <button type="button" [attr.aria-pressed]="option.value === value()" (click)="value.set(option.value)">
        @if (option.icon) {
          <mat-icon>{{ option.icon }}</mat-icon>
        }
        <span>{{ option.labelKey | translate }}</span>
      </button>
    }
  `,
  styleUrl: './choice.component.scss',
  host: { role: 'group' },
  imports: [MatIcon, TranslatePipe],
})
export class ChoiceComponent<Value> {
  readonly options = input.required<readonly ChoiceOption<Value>[]>();
  readonly value = model.required<Value>();
}
