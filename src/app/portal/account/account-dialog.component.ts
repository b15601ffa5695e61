import { Component, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialogModule } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import type { MessageTexts } from '~/widgets/states/message-texts';

type Tone = 'good' | 'warning' | 'bad';

export interface AccountMark {
  text: string;
  tone?: Tone;
}

export interface AccountFigure {
  icon: string;
  labelKey: string;
  value: string;
  tone?: Tone;
  /** In percent, for a bar below. */
  usage?: number;
}

export interface AccountFact {
  labelKey: string;
  value: string;
  /** For what is typed elsewhere. */
  isCode?: boolean;
  tone?: Tone;
}

export interface AccountPanel {
  headingKey: string;
  title: string;
  facts: readonly AccountFact[];
  list?: { labelKey: string; values: readonly string[] };
  /** In place of facts. */
  emptyKey?: string;
}

/** What is in a dialog about the account of a source. Without panels it is still loading. */
@Component({
  selector: 'app-account-dialog',
  templateUrl: './account-dialog.component.html',
  styleUrl: './account-dialog.component.scss',
  imports: [IllustratedMessageComponent, MatButton, MatDialogModule, MatIcon, TranslatePipe],
})
export class AccountDialogComponent {
  readonly titleKey = input.required<string>();
  readonly sourceName = input.required<string>();
  readonly protocol = input('');
  readonly marks = input<readonly AccountMark[]>([]);
  readonly message = input('');
  /** Nobody asks the provider until the user wants it. */
  readonly isPaused = input(false);
  readonly figures = input<readonly AccountFigure[]>([]);
  readonly panels = input<readonly AccountPanel[]>([]);
  readonly isLoading = input(false);
  /** Why there is nothing to show. */
  readonly failure = input<MessageTexts | null>(null);
  readonly retried = output();
}
