import { inject, Injectable, InjectionToken } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { firstValueFrom } from 'rxjs';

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
}

/** How the parental lock asks for a PIN. */
export const PARENTAL_LOCK_PROMPT = new InjectionToken<ParentalLockPrompt>('PARENTAL_LOCK_PROMPT');

@Injectable({ providedIn: 'root' })
export class ParentalLockPinPromptService implements ParentalLockPrompt {
  private readonly dialogs = inject(MatDialog);

  async open(options: ParentalLockPromptOptions): Promise<string | null> {
    const { ParentalLockPinDialogComponent } = await import('./pin/parental-lock-pin-dialog.component');
    const dialog = this.dialogs.open<unknown, ParentalLockPromptOptions, string | null>(
      ParentalLockPinDialogComponent,
      { data: options, width: '380px', maxWidth: 'calc(100vw - 32px)' },
    );
    // The cancel button closes with an empty text.
    return (await firstValueFrom(dialog.afterClosed())) || null;
  }
}
