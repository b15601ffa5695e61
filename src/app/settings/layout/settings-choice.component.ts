/*
 * Shows the options of a setting as radio buttons in a wide settings row. All buttons share one
 * form control, so choosing one writes its value there, and a value set from elsewhere moves the
 * selection. The row's title names the group for screen readers.
 */
import { Component, input } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { SettingsChoiceOption } from './settings-choice-option';
import { SettingsItemComponent } from './settings-item.component';

/** A setting with a few values, which stand side by side. */
@Component({
  selector: 'app-settings-choice',
  template: `
    <app-settings-item #item [isWide]="true" [setting]="setting()">
      <div class="options" role="radiogroup" [attr.aria-labelledby]="item.titleId()">
        @for (option of options(); track option.value) {
          <label>
            <!-- Forms tell groups apart by the input, the browser by the attribute. -->
            <input
              type="radio"
              [name]="setting()"
              [attr.name]="setting()"
              [value]="option.value"
              [formControl]="control()"
            />
            @if (option.icon) {
              <mat-icon aria-hidden="true">{{ option.icon }}</mat-icon>
            }
            {{ option.labelKey | translate }}
          </label>
        }
      </div>
    </app-settings-item>
  `,
  styleUrl: './settings-choice.component.scss',
  imports: [MatIcon, ReactiveFormsModule, SettingsItemComponent, TranslatePipe],
})
export class SettingsChoiceComponent<T> {
  /**
   * Also the name of the radio group, so it may stand only once on a page; two groups of the same
   * name would switch each other off.
   */
  readonly setting = input.required<string>();
  readonly control = input.required<FormControl<T>>();
  /**
   * Values must differ, since they tell the rows apart. A control value that is not among them
   * leaves all buttons unselected.
   */
  readonly options = input.required<readonly SettingsChoiceOption<T>[]>();
}
