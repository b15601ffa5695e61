import { Component, computed, inject, input, signal } from '@angular/core';
import { type FormControl, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { TranslatePipe } from '@ngx-translate/core';
import { FORM_FIELD_LOOK } from '~/core/form-field-look';
import { completeAddress, FAULTS_ONCE_TYPED, FIELD_ERROR_KEYS, type SourceField } from './source-fields';
import { SourceSubmission } from './source-submission';

/** A line of text in a form about a source. */
@Component({
  selector: 'app-source-field',
  templateUrl: './source-field.component.html',
  styleUrl: './source-field.component.scss',
  providers: [FORM_FIELD_LOOK, FAULTS_ONCE_TYPED],
  imports: [MatFormFieldModule, MatIcon, MatIconButton, MatInput, ReactiveFormsModule, TranslatePipe],
})
export class SourceFieldComponent {
  readonly field = input.required<Pick<SourceField, 'label' | 'kind' | 'placeholder'>>();
  readonly control = input.required<FormControl<string>>();
  /** Whether the label tells that the field may stay empty. */
  readonly marksOptional = input(true);

  /** Of the form around it; a field that is stored with others has none. */
  protected readonly submission = inject(SourceSubmission, { optional: true });
  protected readonly isPasswordShown = signal(false);
  protected readonly isOptional = computed(
    () => this.marksOptional() && !this.control().hasValidator(Validators.required),
  );
  protected readonly type = computed(() => {
    const { kind } = this.field();
    return kind === 'password' && !this.isPasswordShown() ? 'password' : 'text';
  });

  /** Comes when the field is left, and before Enter sends the form. */
  protected onChange(): void {
    const { value } = this.control();
    const address = this.field().kind === 'address' ? completeAddress(value) : value;
    if (address !== value) this.control().setValue(address);
  }

  protected errorKey(): string {
    const [error = ''] = Object.keys(this.control().errors ?? {});
    return FIELD_ERROR_KEYS[error] ?? '';
  }
}
