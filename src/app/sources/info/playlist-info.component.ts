/*
 * Shows a source in a dialog and saves what was edited. The forms start from the record that the
 * opener passed in; then followStoredRecord() reads the stored one and brings the untouched
 * controls up to date. save() gathers the changes from three parts, namely the fields, the refresh
 * switch and the guides, and hands them to the saver by way of the submission, which closes the
 * dialog when the saver reports success. Which parts a source gets is settled once, from the
 * opener's record.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { createLogger } from '~/core/logging/logger';
import { PlaylistExportService } from '../playlist-export.service';
import { buildSourceForm, type SourceFieldName } from '../forms/source-fields';
import { SourceFieldsComponent } from '../forms/source-fields.component';
import { SourceFormActionsComponent } from '../forms/source-form-actions.component';
import { SourceIconComponent } from '../source-icon.component';
import { SourceSubmission } from '../forms/source-submission';
import { SourceSummaries } from '../source-summaries.service';
import { createXtreamConnectionTest } from '../forms/xtream-connection-test';
import { XtreamTestRowComponent } from '../forms/xtream-test-row.component';
import { buildGuideSourcesForm, readGuideSources } from './guide-sources-form';
import { GuideSourcesFormComponent } from './guide-sources-form.component';
import { changedFields, editableFields, type SourceChanges } from './source-edit';
import { SourceEditSaver } from './source-edit-saver';
import { SourceFactsComponent } from './source-facts.component';

/** The details of a source, to read and to edit. */
@Component({
  selector: 'app-playlist-info',
  templateUrl: './playlist-info.component.html',
  styleUrl: './playlist-info.component.scss',
  providers: [SourceSubmission],
  imports: [
    GuideSourcesFormComponent,
    MatButton,
    MatDialogModule,
    MatIcon,
    MatSlideToggle,
    ReactiveFormsModule,
    SourceFactsComponent,
    SourceFieldsComponent,
    SourceFormActionsComponent,
    SourceIconComponent,
    TranslatePipe,
    XtreamTestRowComponent,
  ],
})
export class PlaylistInfoComponent {
  private readonly logger = createLogger('PlaylistInfoComponent');
  private readonly submission = inject(SourceSubmission);
  private readonly saver = inject(SourceEditSaver);
  private readonly exports = inject(PlaylistExportService);
  private readonly summaries = inject(SourceSummaries);

  /** As it is stored; until that is read, as the opener knows it. */
  protected readonly source = signal(inject<PlaylistMeta>(MAT_DIALOG_DATA));
  protected readonly summary = computed(() => this.summaries.of(this.source()));

  /**
   * Initialisers run from top to bottom, so source has to stand above and form below. The choice
   * of fields is made once and does not follow a later change of source.
   */
  protected readonly fields = editableFields(this.source());
  protected readonly form = buildSourceForm([...this.fields.main, ...this.fields.advanced], this.source());
  protected readonly autoRefresh = new FormControl(this.source().autoRefresh === true, { nonNullable: true });
  /**
   * A signal, because the whole form is exchanged when the stored record arrives: its rows depend
   * on how many guides the record has.
   */
  protected readonly guides = signal(buildGuideSourcesForm(this.source()));
  /**
   * Has to be made during construction, since it injects services, and after the form that it
   * listens to. Sources without a server address have no test.
   */
  protected readonly test = this.source().serverUrl ? createXtreamConnectionTest(this.form) : null;

  protected readonly isList = sourceTypeOf(this.source()) === 'm3u';
  /**
   * Reading a list again at the start takes something to read it from, an address or a file path,
   * and the desktop shell.
   */
  protected readonly canRefreshAtStart =
    this.isList &&
    Boolean(this.source().url || this.source().filePath) &&
    inject(RuntimeService).isDesktopShell;
  protected readonly hasGuides = this.isList && inject(RuntimeService).isDesktopShell;

  constructor() {
    inject(MatDialogRef).updateSize('min(640px, calc(100vw - 32px))');
    // Not awaited, so the dialog shows the opener's record at once. A failed read is caught
    // inside.
    void this.followStoredRecord();
  }

  /**
   * One changed part is enough, but all three have to be valid: a new title can't be saved while a
   * guide field holds an error.
   */
  protected canSave(): boolean {
    const parts = [this.form, this.autoRefresh, this.guides()];
    return parts.some(({ dirty }) => dirty) && parts.every(({ valid }) => valid);
  }

  protected save(): void {
    if (!this.canSave()) return;
    // Taken once, so that the changes are compared with and saved against the same record, even if
    // source is set anew meanwhile.
    const source = this.source();
    // Spreading false adds nothing, so an untouched switch or guide form leaves its keys out and
    // the saver does not see them as changes.
    const changes: SourceChanges = {
      ...changedFields(source, this.form.getRawValue()),
      ...(this.autoRefresh.dirty && { autoRefresh: this.autoRefresh.value }),
      ...(this.guides().dirty && readGuideSources(this.guides())),
    };
    void this.submission.run(
      (isDialogOpen) => this.saver.save(source, changes, isDialogOpen),
      'HOME.PLAYLISTS.UPDATE_FAILED',
    );
  }

  protected export(): void {
    // Passes the record and not the form, so unsaved edits are not part of it.
    void this.exports.exportPlaylist(this.source());
  }

  /** What the user has not touched shows the stored record. */
  private async followStoredRecord(): Promise<void> {
    // A failed read is only logged, and the dialog goes on with what the opener knew.
    const stored = await this.saver.readStored(this.source()).catch((error: unknown) => {
      this.logger.warn('Could not read the source:', error);
      return undefined;
    });
    if (!stored) return;
    this.source.set(stored);
    for (const [field, control] of Object.entries(this.form.controls)) {
      const text = stored[field as SourceFieldName] ?? '';
      // A field that the user has edited keeps its text. Equal texts are skipped because
      // setValue() would still emit valueChanges, and that resets a connection test that is
      // running or has just ended.
      if (control.pristine && control.value !== text) control.setValue(text);
    }
    if (this.autoRefresh.pristine) this.autoRefresh.setValue(stored.autoRefresh === true);
    // The guides are taken as a whole: a single edit among them keeps the entire form as it is.
    if (this.guides().pristine) this.guides.set(buildGuideSourcesForm(stored));
  }
}
