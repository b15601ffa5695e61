import { Component, input } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { TranslatePipe } from '@ngx-translate/core';
import { FORM_FIELD_LOOK } from '~/core/form-field-look';
import { SettingsItemComponent } from './settings-item.component';

/** A setting that is typed: one line, several, or a whole number. */
@Component({
  selector: 'app-settings-text',
  template: `
    <app-settings-item #item [setting]="setting()">
      <ng-content ngProjectAs="[settingsNote]" />
      <mat-form-field hideRequiredMarker floatLabel="always">
        <mat-label>{{ fieldLabelKey() | translate }}</mat-label>
        @switch (kind()) {
          @case ('number') {
            <input
              matInput
              type="number"
              [min]="min()"
              [max]="max()"
              [step]="step()"
              [attr.aria-describedby]="item.descriptionId()"
              [formControl]="control()"
            />
          }
          @case ('lines') {
            <textarea
              matInput
              rows="3"
              spellcheck="false"
              dir="ltr"
              [placeholder]="placeholder()"
              [formControl]="control()"
            ></textarea>
          }
          @default {
            <input matInput spellcheck="false" autocomplete="off" dir="ltr" [formControl]="control()" />
          }
        }
        @if (hintKey(); as key) {
          <mat-hint>{{ key | translate }}</mat-hint>
        }
        <mat-error>{{ error() }}</mat-error>
      </mat-form-field>
    </app-settings-item>
  `,
  styleUrl: './settings-field.scss',
  providers: [FORM_FIELD_LOOK],
  imports: [MatFormFieldModule, MatInput, ReactiveFormsModule, SettingsItemComponent, TranslatePipe],
})
export class SettingsTextComponent {
  readonly setting = input.required<string>();
  readonly control = input.required<FormControl<string> | FormControl<number>>();
  readonly fieldLabelKey = input.required<string>();
  readonly kind = input<'line' | 'lines' | 'number'>('line');
  readonly placeholder = input('');
  readonly hintKey = input('');
  /** Translated; shown once the field was left. */
  readonly error = input('');
  readonly min = input<number | null>(null);
  readonly max = input<number | null>(null);
  readonly step = input(1);
}
