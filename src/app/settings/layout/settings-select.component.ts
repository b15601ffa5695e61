/*
 * Shows a setting as a drop-down list in a settings row. The chosen option's value goes straight
 * into the form control, and the list shows whatever value the control holds. The row's title
 * names the list for screen readers, while the form field has a small label of its own. Notes
 * passed in are handed on to the row, which puts them under its description.
 */
import { Component, input } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatSelectModule } from '@angular/material/select';
import { TranslatePipe } from '@ngx-translate/core';
import { FORM_FIELD_LOOK } from '~/core/form-field-look';
import type { SettingsChoiceOption } from './settings-choice-option';
import { SettingsItemComponent } from './settings-item.component';

/** A setting with one of several values, chosen from a list. */
@Component({
  selector: 'app-settings-select',
  template: `
    <app-settings-item #item [setting]="setting()">
      <ng-content ngProjectAs="[settingsNote]" />
      <mat-form-field floatLabel="always">
        <mat-label>{{ fieldLabelKey() | translate }}</mat-label>
        <mat-select [aria-labelledby]="item.titleId()" [formControl]="control()">
          @for (option of options(); track option.value) {
            <mat-option [value]="option.value">{{ option.labelKey | translate }}</mat-option>
          }
        </mat-select>
      </mat-form-field>
    </app-settings-item>
  `,
  styleUrl: './settings-field.scss',
  providers: [FORM_FIELD_LOOK],
  imports: [MatFormFieldModule, MatSelectModule, ReactiveFormsModule, SettingsItemComponent, TranslatePipe],
})
export class SettingsSelectComponent<T> {
  readonly setting = input.required<string>();
  readonly control = input.required<FormControl<T>>();
  /**
   * Values must differ, and they are compared by identity, so objects would have to be the same
   * instances as in the control.
   */
  readonly options = input.required<readonly SettingsChoiceOption<T>[]>();
  /**
   * A translation key. The default speaks of the video player, so a list for anything else should
   * pass its own.
   */
  readonly fieldLabelKey = input('SETTINGS.VIDEO_PLAYER_PLACEHOLDER');
}
