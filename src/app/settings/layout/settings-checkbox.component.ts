/*
 * Puts a checkbox into a settings row and binds it to the control it is given, so a click changes
 * the form at once. The row supplies the title and description ids that name the checkbox for
 * screen readers.
 */
import { Component, input } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { SettingsItemComponent } from './settings-item.component';

/** A setting that is on or off. */
@Component({
  selector: 'app-settings-checkbox',
  template: `
    <app-settings-item #item [setting]="setting()">
      <ng-content ngProjectAs="[settingsNote]" />
      <mat-checkbox
        [aria-labelledby]="item.titleId()"
        [aria-describedby]="item.descriptionId()"
        [formControl]="control()"
      />
    </app-settings-item>
  `,
  styles: `
    mat-checkbox {
      margin-inline: -11px;
    }
  `,
  imports: [MatCheckbox, ReactiveFormsModule, SettingsItemComponent],
})
export class SettingsCheckboxComponent {
  /**
   * Has to be the id of a search entry, as the row throws for an unknown one.
   */
  readonly setting = input.required<string>();
  readonly control = input.required<FormControl<boolean>>();
}
