import { Component, input, output } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatProgressBar } from '@angular/material/progress-bar';
import { TranslatePipe } from '@ngx-translate/core';
import type { IsoText } from '~common/iso-text';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { HostTextPipe } from '~/core/locale/host-text';
import { CoverComponent } from '~/widgets/cards/cover.component';
import { LabelDirective } from '~/widgets/label.directive';
import { ITEM_ACTIONS, type ItemAction } from './item-actions';
import { ItemMenuComponent } from './item-menu.component';
import type { ListedItem } from './listed-item';
import { RecordingClockComponent } from './recording-clock.component';

export interface QueueProgress {
  /** How much there is, and of how much. */
  size: string;
  /** Null where no bar belongs. */
  bar: { mode: 'determinate' | 'indeterminate'; value: number } | null;
}

/** A download or recording as a row. */
export interface QueueRow<Item, Type extends ItemAction> extends ListedItem<Item, Type> {
  /** Not the id: a recording may have that of a download. */
  key: string;
  canOpen: boolean;
  episodeLabel?: string;
  /** Of a running recording. */
  recordedSince?: IsoText;
  noteKey?: string;
  /** The look chooses the colours. */
  status?: { icon: string; key: string; look: string };
  channelName?: string;
  errorMessage?: string;
  /** Asked each time: it changes far more often than the row. */
  progress: () => QueueProgress;
  /** Stands in the row itself, with its text when nothing else can be done. */
  primary?: { type: Type; showsText?: boolean };
}

export interface QueueSection<Item, Type extends ItemAction> {
  id: string;
  /** Key of the heading. */
  title: string;
  rows: QueueRow<Item, Type>[];
}

/** What runs or needs attention. */
@Component({
  selector: 'app-item-queue',
  templateUrl: './item-queue.component.html',
  styleUrl: './item-queue.component.scss',
  imports: [
    AmountPipe,
    CoverComponent,
    HostTextPipe,
    ItemMenuComponent,
    LabelDirective,
    MatButton,
    MatIcon,
    MatIconButton,
    MatMenuModule,
    MatProgressBar,
    RecordingClockComponent,
    TranslatePipe,
  ],
})
export class ItemQueueComponent<Item, Type extends ItemAction> {
  /** Those without rows are left out. */
  readonly sections = input.required<readonly QueueSection<Item, Type>[]>();
  /** Keys of rows with an action under way. */
  readonly pending = input<ReadonlySet<string>>(new Set());
  readonly itemAction = output<{ type: Type; item: Item }>();
  readonly openRequested = output<Item>();

  protected readonly actions = ITEM_ACTIONS;
}
