import { Component, inject, Injector } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatDialogContent } from '@angular/material/dialog';
import { newPortalRecord, normalizeMacAddress } from '~/playlists/import/new-source-record';
import {
  buildSourceForm,
  HEADER_FIELDS,
  STALKER_DEVICE_FIELDS,
  STALKER_FIELDS,
  TITLE_FIELD,
} from '../forms/source-fields';
import { SourceFieldsComponent } from '../forms/source-fields.component';
import { SourceFormActionsComponent } from '../forms/source-form-actions.component';
import { SourceSubmission } from '../forms/source-submission';

/** Adds a Stalker portal that answers and takes the login. */
@Component({
  selector: 'app-stalker-source-form',
  template: `
    <form
      [formGroup]="form"
      (ngSubmit)="submit()"
      (keydown.enter)="form.markAllAsDirty(); form.markAllAsTouched()"
    >
      <mat-dialog-content>
        <app-source-fields [form]="form" [fields]="fields" [advancedFields]="advancedFields" />
      </mat-dialog-content>
      <app-source-form-actions [disabled]="form.invalid" />
    </form>
  `,
  styleUrl: './new-source-form.scss',
  imports: [MatDialogContent, ReactiveFormsModule, SourceFieldsComponent, SourceFormActionsComponent],
})
export class StalkerSourceFormComponent {
  private readonly submission = inject(SourceSubmission);
  private readonly injector = inject(Injector);
  protected readonly fields = [...STALKER_FIELDS, TITLE_FIELD];
  protected readonly advancedFields = [...STALKER_DEVICE_FIELDS, ...HEADER_FIELDS];
  protected readonly form = buildSourceForm([...this.fields, ...this.advancedFields]);

  protected submit(): void {
    if (this.form.invalid) return;
    const { macAddress, ...fields } = this.form.getRawValue();
    const record = newPortalRecord({ ...fields, macAddress: normalizeMacAddress(macAddress) ?? macAddress });
    void this.submission.add(async (isWanted) => {
      const { StalkerSourceConnector } = await import('~/stalker/connection/stalker-source-connector');
      return this.injector.get(StalkerSourceConnector).connect(record, isWanted);
    });
  }
}
