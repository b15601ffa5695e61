import { inject, Injectable } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import type { Observable } from 'rxjs';
import type { EpgProgram } from '~common/guide-records';
import { EpgItemDescriptionComponent } from './epg-item-description.component';

/** A programme, and what its card offers to do with it. A bare programme gives a card to read. */
export interface ProgrammeDialogData extends Partial<EpgProgram> {
  channelName?: string | null;
  channelLogo?: string | null;
  archiveUrlAvailable?: boolean;
  archiveDownloadAvailable?: boolean;
  primaryAction?: 'live' | 'timeshift' | null;
  /** Says that the provider has no archive. */
  archiveUnavailableNote?: boolean;
}

/** What the user chose; empty for "Close". */
export type ProgrammeDialogResult = 'live' | 'timeshift' | 'copy-catchup-url' | 'download-catchup' | '';

@Injectable({ providedIn: 'root' })
export class ProgrammeDialogService {
  private readonly dialog = inject(MatDialog);

  /** Shows the card of a programme and answers once it has closed; with nothing after Escape. */
  open(data: ProgrammeDialogData): Observable<ProgrammeDialogResult | undefined> {
    return this.dialog
      .open<EpgItemDescriptionComponent, ProgrammeDialogData, ProgrammeDialogResult>(
        EpgItemDescriptionComponent,
        { width: '540px', maxWidth: 'calc(100vw - 32px)', data },
      )
      .afterClosed();
  }
}
