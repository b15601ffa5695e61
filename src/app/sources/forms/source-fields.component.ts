import { Component, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { SourceFieldComponent } from './source-field.component';
import type { SourceField, SourceForm } from './source-fields';

/** The fields of a form below each other, and folded up those that few people need. */
@Component({
  selector: 'app-source-fields',
  template: `
    @for (field of fields(); track field.name) {
      @if (form().controls[field.name]; as control) {
        <app-source-field [field]="field" [control]="control" />
      }
    }
    @if (advancedFields().length > 0) {
      <details #details (toggle)="isUnfolded.set(details.open)">
        <summary>{{ 'HOME.SOURCE_FORM.ADVANCED' | translate }}</summary>
        @if (isUnfolded()) {
          <div>
            @for (field of advancedFields(); track field.name) {
              @if (form().controls[field.name]; as control) {
                <app-source-field [field]="field" [control]="control" />
              }
            }
          </div>
        }
      </details>
    }
  `,
  styleUrl: './source-fields.component.scss',
  imports: [SourceFieldComponent, TranslatePipe],
})
export class SourceFieldsComponent {
  readonly form = input.required<{ controls: Partial<SourceForm['controls']> }>();
  readonly fields = input.required<SourceField[]>();
  readonly advancedFields = input<SourceField[]>([]);
  /** Fields that are drawn out of sight get their outline wrong. */
  protected readonly isUnfolded = signal(false);
}
