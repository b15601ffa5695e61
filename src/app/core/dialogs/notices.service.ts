import { inject, Injectable } from '@angular/core';
import { MatSnackBar } from '@angular/material/snack-bar';
import { TranslateService } from '@ngx-translate/core';
import { redactForLog } from '~common/text/redaction';
import { translateHostText } from '~/core/locale/host-text';
import { textDirection } from '~/core/locale/locale-codes';
import { injectTranslator } from '~/core/locale/translator';

export interface NoticeOptions {
  /** Values for the placeholders of a translated text; errors of the host are translated too. */
  params?: Record<string, unknown>;
  /** Text or key of a button that closes the notice. */
  action?: string;
  /** Runs when that button is pressed. */
  onAction?: () => void;
  /** In milliseconds; 5 s for errors and with a button, else 2 s. */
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
  private readonly translate = injectTranslator();

  /** Shows a text, or the translation of a key or an error of the host, without the secrets that errors may hold. */
  show(text: string, options: NoticeOptions = {}): void {
    const { params, action, onAction, duration, error = false, atStart = false } = options;
    const notice = this.snackBar.open(
      redactForLog(this.textOf(text, params)),
      action && this.textOf(action),
      {
        duration: duration ?? (action || error ? 5000 : 2000),
        politeness: error ? 'assertive' : 'polite',
        panelClass: [...(error ? ['snackbar-error'] : []), ...(atStart ? ['snackbar-start'] : [])],
        // The page turns a moment later than its texts, and a notice stays as it was opened.
        direction: textDirection(this.translations.currentLang() ?? 'en'),
        horizontalPosition: atStart ? 'start' : 'center',
      },
    );
    if (onAction) notice.onAction().subscribe(onAction);
  }

  private textOf(text: string, params: Record<string, unknown> = {}): string {
    const values = Object.entries(params).map(([name, value]) => [name, this.inWords(value)]);
    const translation: unknown = this.translate(text, Object.fromEntries(values));
    // A word may be the name of a group of texts.
    return typeof translation === 'string' ? this.inWords(translation) : text;
  }

  private inWords<Value>(value: Value): Value | string {
    return typeof value === 'string' ? translateHostText(value, this.translate) : value;
  }
}
