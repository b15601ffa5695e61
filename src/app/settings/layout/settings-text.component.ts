/*
 * Shows a typed setting in a settings row, with one form field whose input depends on the kind.
 * The input writes into the given form control, which also holds the validators; the message for a
 * mistake comes from the parent as finished text. A button for choosing a folder can be added, but
 * the component only reports the click. Notes passed in are handed on to the row.
 */
import { Component, input, output } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { TranslatePipe } from '@ngx-translate/core';
import { FORM_FIELD_LOOK } from '~/core/form-field-look';
import { LabelDirective } from '~/widgets/label.directive';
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
        @if (folderButtonKey(); as key) {
          <button
            matSuffix
            matIconButton
            type="button"
            [appLabel]="key | translate"
            (click)="folderRequested.emit()"
          >
            <mat-icon>folder_open</mat-icon>
          </button>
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
  imports: [
    LabelDirective,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    ReactiveFormsModule,
    SettingsItemComponent,
    TranslatePipe,
  ],
})
export class SettingsTextComponent {
  readonly setting = input.required<string>();
  /**
   * Has to fit the kind, which the types do not check: the number input writes numbers, or null
   * when it is emptied, while the other two write strings.
   */
  readonly control = input.required<FormControl<string> | FormControl<number>>();
  readonly fieldLabelKey = input.required<string>();
  /**
   * One line unless told otherwise. Placeholder, limits and step each belong to one kind and have
   * no effect on the others.
   */
  readonly kind = input<'line' | 'lines' | 'number'>('line');
  /**
   * Used by the kind with several lines only, and shown as it is, without translation.
   */
  readonly placeholder = input('');
  /**
   * A translation key. The form field shows the error in place of the hint while there is a
   * mistake to show.
   */
  readonly hintKey = input('');
  /** Translated; shown once the field was left. */
  readonly error = input('');
  /**
   * With null there is no limit. Limits given here should agree with those that the control checks
   * itself, such as 1 and 65535 for the port.
   */
  readonly min = input<number | null>(null);
  readonly max = input<number | null>(null);
  /**
   * How far the arrows of the number input move the value.
   */
  readonly step = input(1);
  /** Of a folder: what the button says that chooses it. */
  readonly folderButtonKey = input('');
  /**
   * Carries no path. The parent has to open the dialog and set the control, or the click changes
   * nothing.
   */
  readonly folderRequested = output();
}
