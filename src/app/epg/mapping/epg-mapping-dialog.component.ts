import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { MatButton } from '@angular/material/button';
import {
  MAT_DIALOG_DATA,
  type MatDialog,
  MatDialogActions,
  MatDialogClose,
  MatDialogContent,
  MatDialogRef,
  MatDialogTitle,
} from '@angular/material/dialog';
import { MatFormField, MatHint, MatLabel, MatPrefix, MatSuffix } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { map, switchMap, timer } from 'rxjs';
import type { EpgChannelSearchResult, EpgOperationResult } from '~common/guide-records';
import { NoticesService } from '~/core/dialogs/notices.service';
import { EpgBridgeService } from '~/core/epg/epg-bridge.service';
import { EpgService } from '~/core/epg/epg.service';
import { FORM_FIELD_LOOK } from '~/core/form-field-look';

const SEARCH_MIN_CHARS = 2;
const TYPING_DELAY_MS = 300;

export interface EpgMappingDialogData {
  /** See `EpgBridgeService.getEpgMapping`. */
  channelKey: string;
  channelName: string;
  playlistId?: string;
}

export interface EpgMappingDialogResult {
  channelKey: string;
  epgChannelId: string;
}

/** Links a channel to a channel of the guide, or removes the link. Closes with the new link only. */
@Component({
  selector: 'app-epg-mapping-dialog',
  templateUrl: './epg-mapping-dialog.component.html',
  styleUrl: './epg-mapping-dialog.component.scss',
  providers: [FORM_FIELD_LOOK],
  imports: [
    MatButton,
    MatDialogActions,
    MatDialogClose,
    MatDialogContent,
    MatDialogTitle,
    MatFormField,
    MatHint,
    MatIcon,
    MatInput,
    MatLabel,
    MatPrefix,
    MatProgressSpinner,
    MatSuffix,
    TranslatePipe,
  ],
})
export class EpgMappingDialogComponent {
  protected readonly data = inject<EpgMappingDialogData>(MAT_DIALOG_DATA);
  private readonly dialog =
    inject<MatDialogRef<EpgMappingDialogComponent, EpgMappingDialogResult>>(MatDialogRef);
  private readonly bridge = inject(EpgBridgeService);
  private readonly epg = inject(EpgService);
  private readonly notices = inject(NoticesService);

  protected readonly minChars = SEARCH_MIN_CHARS;
  protected readonly term = signal('');
  protected readonly canSearch = computed(() => isLongEnough(this.term()));
  /** Those of an earlier text stay until there are new ones. */
  private readonly answer = signal<{ term: string; results: readonly EpgChannelSearchResult[] }>({
    term: '',
    results: [],
  });
  protected readonly results = computed(() => this.answer().results);
  protected readonly isLoading = computed(() => this.canSearch() && this.answer().term !== this.term());
  protected readonly selectedId = signal<string | null>(null);
  /** As text to show. */
  protected readonly currentMapping = signal<string | null>(null);

  constructor() {
    toObservable(this.term)
      .pipe(
        switchMap((term) => timer(TYPING_DELAY_MS).pipe(map(() => term))),
        switchMap(async (term) => ({ term, results: isLongEnough(term) ? await this.search(term) : [] })),
        takeUntilDestroyed(),
      )
      .subscribe((answer) => this.answer.set(answer));
    // Without an answer the channel counts as not linked.
    this.loadCurrentMapping().catch(() => undefined);
  }

  static open(
    dialog: MatDialog,
    data: EpgMappingDialogData,
  ): MatDialogRef<EpgMappingDialogComponent, EpgMappingDialogResult> {
    return dialog.open(EpgMappingDialogComponent, {
      data,
      width: '500px',
      maxWidth: 'calc(100vw - 32px)',
      maxHeight: '90vh',
    });
  }

  protected async save(epgChannelId: string): Promise<void> {
    const { channelKey, playlistId } = this.data;
    const result = await this.bridge.setEpgMapping(channelKey, epgChannelId, playlistId);
    if (this.report(result, 'SAVED')) this.dialog.close({ channelKey, epgChannelId });
  }

  protected async remove(): Promise<void> {
    const result = await this.bridge.deleteEpgMapping(this.data.channelKey);
    if (this.report(result, 'REMOVED')) this.dialog.close();
  }

  private report(result: EpgOperationResult | null, success: 'SAVED' | 'REMOVED'): boolean {
    const isDone = result?.success === true;
    if (isDone) this.epg.clearCache();
    this.notices.show(`EPG_MAPPING_DIALOG.${isDone ? success : 'SAVE_FAILED'}`);
    return isDone;
  }

  private async search(term: string): Promise<readonly EpgChannelSearchResult[]> {
    return (await this.bridge.searchEpgChannels(term).catch(() => null)) ?? [];
  }

  private async loadCurrentMapping(): Promise<void> {
    const id = (await this.bridge.getEpgMapping(this.data.channelKey))?.epgChannelId;
    if (!id) return;
    this.currentMapping.set(id);
    const channels = (await this.bridge.searchEpgChannels(id, 10)) ?? [];
    const name = channels.find((channel) => channel.id === id)?.displayName;
    if (name && name !== id) this.currentMapping.set(`${name} (${id})`);
  }
}

function isLongEnough(term: string): boolean {
  return term.trim().length >= SEARCH_MIN_CHARS;
}
