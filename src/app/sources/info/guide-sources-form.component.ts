/*
 * Edits the guides of a list in a form that the parent builds and owns. The form is read from the
 * input at each click, so after the parent has swapped it, a guide is added to or removed from the
 * new one.
 */
import { Component, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { GuideRefreshButtonComponent } from '../forms/guide-refresh-button.component';
import { GuideSourceFieldComponent } from '../forms/guide-source-field.component';
import { createGuideControl } from '../forms/source-fields';
import type { GuideSourcesForm } from './guide-sources-form';

/** Which programme guides an M3U list uses. */
@Component({
  selector: 'app-guide-sources-form',
  templateUrl: './guide-sources-form.component.html',
  styleUrl: './guide-sources-form.component.scss',
  imports: [
    GuideRefreshButtonComponent,
    GuideSourceFieldComponent,
    MatButton,
    MatCheckbox,
    MatIcon,
    ReactiveFormsModule,
    TranslatePipe,
  ],
})
export class GuideSourcesFormComponent {
  readonly form = input.required<GuideSourcesForm>();

  protected add(): void {
    // Adding an empty field leaves the form pristine until something is typed.
    this.form().controls.manual.push(createGuideControl());
  }

  protected remove(index: number): void {
    this.form().controls.manual.removeAt(index);
    // removeAt() marks nothing as dirty, so without this the owner would see nothing to save after
    // a removal.
    this.form().markAsDirty();
  }
}
