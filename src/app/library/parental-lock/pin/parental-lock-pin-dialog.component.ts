/*
 * Checks one PIN through the caller's `verify` or, where none was given, takes a new PIN typed
 * twice. Submitting passes the form's values to findProblem(): without a problem the dialog closes
 * with the PIN, otherwise startOver() empties the form and hangs the message on the first field.
 * While a check runs, `isChecking` turns further submits away.
 */
import { Component, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { MatError, MatFormField, MatHint, MatLabel } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { TranslatePipe } from '@ngx-translate/core';
import type { ParentalLockPromptOptions } from '../parental-lock-pin-prompt.service';

type Problem = 'WRONG_PIN' | 'MISMATCH' | 'LENGTH';

const PIN_PATTERN = /^\d{4,8}$/;

/** Asks for the PIN, or for a new one typed twice. Closes with the PIN that was accepted. */
@Component({
  selector: 'app-parental-lock-pin-dialog',
  templateUrl: './parental-lock-pin-dialog.component.html',
  styleUrl: './parental-lock-pin-dialog.component.scss',
  imports: [
    MatButton,
    MatDialogModule,
    MatError,
    MatFormField,
    MatHint,
    MatInput,
    MatLabel,
    ReactiveFormsModule,
    TranslatePipe,
  ],
})
export class ParentalLockPinDialogComponent {
  protected readonly data = inject<ParentalLockPromptOptions>(MAT_DIALOG_DATA);
  private readonly dialog = inject<MatDialogRef<unknown, string>>(MatDialogRef);
  private readonly pinField = viewChild.required<ElementRef<HTMLInputElement>>('pinField');
  /**
   * Undefined where the template draws no second field; submit() takes its presence as the sign
   * that the PIN has to be repeated.
   */
  private readonly repeatedField = viewChild<ElementRef<HTMLInputElement>>('repeatedField');

  protected readonly form = new FormGroup({
    pin: new FormControl('', { nonNullable: true }),
    repeated: new FormControl('', { nonNullable: true }),
  });
  protected readonly isChecking = signal(false);
  protected readonly problem = signal<Problem | null>(null);

  constructor() {
    for (const control of Object.values(this.form.controls)) {
      control.valueChanges.pipe(takeUntilDestroyed()).subscribe((text) => {
        const digits = text.replace(/\D/g, '');
        // Setting the value emits once more, but that text holds digits only, so the second pass
        // ends here: '1 2x34' becomes '1234'.
        if (digits !== text) control.setValue(digits);
      });
    }
  }

  protected async submit(): Promise<void> {
    if (this.isChecking()) return;
    // Read before the wait, so the PIN handed back is the one that was checked, even if the field
    // changes meanwhile.
    const { pin, repeated } = this.form.getRawValue();
    // A good first PIN with an empty repeat is only half an entry, so the focus moves on instead
    // of reporting MISMATCH. A first PIN of the wrong length goes on to findProblem() and gets
    // LENGTH.
    if (PIN_PATTERN.test(pin) && repeated === '' && this.repeatedField()) {
      this.repeatedField()?.nativeElement.focus();
      return;
    }
    this.isChecking.set(true);
    const problem = await this.findProblem();
    this.isChecking.set(false);
    if (problem) this.startOver(problem);
    else this.dialog.close(pin);
  }

  private async findProblem(): Promise<Problem | null> {
    const { pin, repeated } = this.form.getRawValue();
    if (!PIN_PATTERN.test(pin)) return 'LENGTH';
    if (!this.data.verify) return pin === repeated ? null : 'MISMATCH';
    return (await this.data.verify(pin)) ? null : 'WRONG_PIN';
  }

  private startOver(problem: Problem): void {
    // Has to come before setErrors(): a reset runs the validators again, which would wipe an error
    // set by hand.
    this.form.reset();
    this.problem.set(problem);
    // Typing takes the message away again.
    this.form.controls.pin.setErrors({ [problem]: true });
    // The reset made the field untouched, and Material by default shows an error only on a touched
    // field or in a submitted form.
    this.form.controls.pin.markAsTouched();
    this.pinField().nativeElement.focus();
  }
}
