import { Component, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialogModule } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { isConnectivityGuardSkip } from '~common/portals/portal-requests';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';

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

/** The texts for a provider that doesn't tell about the account. */
export function accountFailureKey(error: unknown): string {
  return isConnectivityGuardSkip(error instanceof Error ? error.message : error)
    ? 'PORTALS.REQUESTS_PAUSED'
    : 'PORTALS.ERROR_VIEW.PORTAL_UNAVAILABLE';
}

/** What is in a dialog about the account of a source. Without panels it is still loading. */
@Component({
  selector: 'app-account-dialog',
  templateUrl: './account-dialog.component.html',
  styleUrl: './account-dialog.component.scss',
  imports: [
    FocusableGroupDirective,
    IllustratedMessageComponent,
    MatButton,
    MatDialogModule,
    MatIcon,
    TranslatePipe,
  ],
})
export class AccountDialogComponent {
  readonly titleKey = input.required<string>();
  readonly sourceName = input.required<string>();
  readonly protocol = input('');
  readonly marks = input<readonly AccountMark[]>([]);
  readonly message = input('');
  readonly offersRetry = input(false);
  readonly figures = input<readonly AccountFigure[]>([]);
  readonly panels = input<readonly AccountPanel[]>([]);
  readonly isLoading = input(false);
  /** Why there is nothing to show; see `accountFailureKey`. */
  readonly failureKey = input<string | null>(null);
  readonly retried = output();
}
