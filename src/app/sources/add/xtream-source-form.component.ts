import { Component, computed, inject } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { MatDialogContent } from '@angular/material/dialog';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';
import { newPortalRecord, readXtreamLink } from '~/playlists/import/new-source-record';
import { PlaylistImportService } from '~/playlists/import/playlist-import.service';
import { buildSourceForm, HEADER_FIELDS, TITLE_FIELD, XTREAM_FIELDS } from '../forms/source-fields';
import { SourceFieldsComponent } from '../forms/source-fields.component';
import { SourceFormActionsComponent } from '../forms/source-form-actions.component';
import { SourceSubmission } from '../forms/source-submission';
import { createXtreamConnectionTest } from '../forms/xtream-connection-test';
import { XtreamTestRowComponent } from '../forms/xtream-test-row.component';

/** Adds an Xtream account that works; after a failed test also one that doesn't, for a server that is down today. */
@Component({
  selector: 'app-xtream-source-form',
  template: `
    <form
      [formGroup]="form"
      (ngSubmit)="submit()"
      (keydown.enter)="form.markAllAsDirty(); form.markAllAsTouched()"
    >
      <mat-dialog-content>
        <app-source-fields
          [form]="form"
          [fields]="fields"
          [advancedFields]="advancedFields"
          (paste)="readLink($event)"
        />
        <app-xtream-test-row [test]="test" />
      </mat-dialog-content>
      <app-source-form-actions [disabled]="form.invalid || test.testing()" [submitLabel]="submitLabel()" />
    </form>
  `,
  styleUrl: './new-source-form.scss',
  imports: [
    MatDialogContent,
    ReactiveFormsModule,
    SourceFieldsComponent,
    SourceFormActionsComponent,
    XtreamTestRowComponent,
  ],
})
export class XtreamSourceFormComponent {
  private readonly submission = inject(SourceSubmission);
  private readonly imports = inject(PlaylistImportService);
  protected readonly fields = [...XTREAM_FIELDS, TITLE_FIELD];
  protected readonly advancedFields = HEADER_FIELDS;
  protected readonly form = buildSourceForm([...this.fields, ...this.advancedFields]);
  protected readonly test = createXtreamConnectionTest(this.form);
  protected readonly submitLabel = computed(() => {
    const result = this.test.result();
    return result && result.status !== 'active' ? 'HOME.SOURCE_FORM.ADD_ANYWAY' : 'HOME.SOURCE_FORM.ADD';
  });

  /** Providers send the address of a list, with the account in it. */
  protected readLink(event: ClipboardEvent): void {
    const account = readXtreamLink(event.clipboardData?.getData('text') ?? '');
    if (!account || this.submission.isRunning()) return;
    event.preventDefault();
    this.form.patchValue(account);
  }

  protected async submit(): Promise<void> {
    if (this.form.invalid) return;
    if (!this.test.result()) {
      await this.test.test();
      if (this.test.result()?.status !== 'active') return;
    }
    const { serverUrl, ...account } = this.form.getRawValue();
    const record = newPortalRecord({ ...account, serverUrl: normalizeXtreamServerUrl(serverUrl) });
    await this.submission.add(async () => ({ isAdded: await this.imports.add(record) }));
  }
}
