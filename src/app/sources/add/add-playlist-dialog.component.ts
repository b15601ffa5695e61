import {
  afterNextRender,
  Component,
  ElementRef,
  inject,
  Injector,
  linkedSignal,
  signal,
} from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogTitle } from '@angular/material/dialog';
import { MatTabsModule } from '@angular/material/tabs';
import { TranslatePipe } from '@ngx-translate/core';
import { SourceSubmission } from '../forms/source-submission';
import { M3uFileFormComponent } from './m3u-file-form.component';
import { M3uTextFormComponent } from './m3u-text-form.component';
import { M3uUrlFormComponent } from './m3u-url-form.component';
import { StalkerSourceFormComponent } from './stalker-source-form.component';
import { XtreamSourceFormComponent } from './xtream-source-form.component';

const TABS = [
  { kind: 'url', label: 'HOME.SOURCE_FORM.TAB_URL' },
  { kind: 'file', label: 'HOME.SOURCE_FORM.TAB_FILE' },
  { kind: 'text', label: 'HOME.SOURCE_FORM.TAB_TEXT' },
  { kind: 'xtream', label: 'WORKSPACE.DASHBOARD.XTREAM' },
  { kind: 'stalker', label: 'WORKSPACE.DASHBOARD.STALKER' },
] as const;

/** The ways to add a source. */
export type NewSourceKind = (typeof TABS)[number]['kind'];

export interface AddPlaylistDialogData {
  kind?: NewSourceKind;
}

/** Adds a source. Each way has its own form, which keeps its text while another one is shown. */
@Component({
  selector: 'app-add-playlist-dialog',
  templateUrl: './add-playlist-dialog.component.html',
  styleUrl: './add-playlist-dialog.component.scss',
  // Anywhere: nobody has to hit the marked area.
  host: { '(document:drop)': 'takeFile($event.dataTransfer?.files[0])' },
  providers: [SourceSubmission],
  imports: [
    M3uFileFormComponent,
    M3uTextFormComponent,
    M3uUrlFormComponent,
    MatDialogTitle,
    MatTabsModule,
    StalkerSourceFormComponent,
    TranslatePipe,
    XtreamSourceFormComponent,
  ],
})
export class AddPlaylistDialogComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  protected readonly submission = inject(SourceSubmission);
  protected readonly tabs = TABS;
  protected readonly kind = signal<NewSourceKind>(
    inject<AddPlaylistDialogData | null>(MAT_DIALOG_DATA)?.kind ?? 'url',
  );
  /** The forms that were opened. */
  protected readonly kinds = linkedSignal<NewSourceKind, NewSourceKind[]>({
    source: this.kind,
    computation: (kind, previous) => [...new Set([...(previous?.value ?? []), kind])],
  });
  protected readonly file = signal<File | null>(null);

  protected open(kind: NewSourceKind): void {
    this.kind.set(kind);
    this.submission.clearMessage();
  }

  protected takeFile(file: File | undefined): void {
    if (!file || this.submission.isRunning()) return;
    this.open('file');
    this.file.set(file);
    // What had the focus may be hidden by now. From here Enter adds the list.
    const focusTitle = (): void =>
      this.host.querySelector<HTMLElement>('app-m3u-file-form input:not([hidden])')?.focus();
    afterNextRender(focusTitle, { injector: this.injector });
  }
}
