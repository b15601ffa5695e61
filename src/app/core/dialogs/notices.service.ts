import { inject, Injectable } from '@angular/core';
import { MatSnackBar } from '@angular/material/snack-bar';
import { TranslateService } from '@ngx-translate/core';
import { redactForLog } from '~common/text/redaction';

export interface NoticeOptions {
  /** Values for the placeholders of a translated text. */
  params?: Record<string, unknown>;
  /** Text or key of a button that closes the notice. */
  action?: string;
  /** Runs when that button is pressed. */
  onAction?: () => void;
  /** In milliseconds; 5 s with a button, else 2 s. */
  duration?: number;
  error?: boolean;
  /** Where the lines of text begin, in place of the middle. */
  atStart?: boolean;
}

/** Short notices at the edge of the window. A new one takes the place of the one before. */
@Injectable({ providedIn: 'root' })
export class NoticesService {
  private readonly snackBar = inject(MatSnackBar);
  private readonly translations = inject(TranslateService);

  /** Shows a text, or the translation when it is a key, without the secrets that error messages may hold. */
  show(text: string, options: NoticeOptions = {}): void {
    const { params, action, onAction, duration, error = false, atStart = false } = options;
    const notice = this.snackBar.open(
      redactForLog(this.translate(text, params)),
      action && this.translate(action),
      {
        duration: duration ?? (action ? 5000 : 2000),
        politeness: error ? 'assertive' : 'polite',
        panelClass: [...(error ? ['snackbar-error'] : []), ...(atStart ? ['snackbar-start'] : [])],
        horizontalPosition: atStart ? 'start' : 'center',
      },
    );
    if (onAction) notice.onAction().subscribe(onAction);
  }

  private translate(textOrKey: string, params?: Record<string, unknown>): string {
    const translation: unknown = this.translations.instant(textOrKey, params);
    return typeof translation === 'string' ? translation : textOrKey;
  }
}
