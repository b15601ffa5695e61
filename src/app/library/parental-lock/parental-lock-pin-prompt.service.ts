import { inject, Injectable, InjectionToken } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { NoticesService } from '~/core/dialogs/notices.service';

export interface ParentalLockPromptOptions {
  titleKey: string;
  descriptionKey?: string;
  actionKey: string;
  /** Accepts a PIN or not. Without this a new PIN is chosen. */
  verify?: (pin: string) => Promise<boolean>;
}

export interface ParentalLockPrompt {
  /** Answers the PIN that was accepted or chosen, and null when the user went back. */
  open(options: ParentalLockPromptOptions): Promise<string | null>;
  /** Says that there is no PIN to ask for, and where a new one is chosen. */
  reportLostPin(): void;
}

/** How the parental lock asks for a PIN. */
export const PARENTAL_LOCK_PROMPT = new InjectionToken<ParentalLockPrompt>('PARENTAL_LOCK_PROMPT');

@Injectable({ providedIn: 'root' })
export class ParentalLockPinPromptService implements ParentalLockPrompt {
  private readonly dialogs = inject(MatDialog);
  private readonly notices = inject(NoticesService);
  private readonly router = inject(Router);

  async open(options: ParentalLockPromptOptions): Promise<string | null> {
    const { ParentalLockPinDialogComponent } = await import('./pin/parental-lock-pin-dialog.component');
    const dialog = this.dialogs.open<unknown, ParentalLockPromptOptions, string | null>(
      ParentalLockPinDialogComponent,
      { data: options, width: '380px', maxWidth: 'calc(100vw - 32px)' },
    );
    // The cancel button closes with an empty text.
    return (await firstValueFrom(dialog.afterClosed())) || null;
  }

  reportLostPin(): void {
    this.notices.show('PARENTAL_LOCK.PIN_LOST', {
      action: 'WORKSPACE.SHELL.OPEN_SETTINGS',
      onAction: () => void this.router.navigate(['/workspace/settings/parental']),
      duration: 8000,
      error: true,
    });
  }
}
