import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

export type Translator = (key: string, params?: Record<string, unknown>) => string;

/** Translates at once. A computed value that uses it follows the interface language. */
export function injectTranslator(): Translator {
  const translations = inject(TranslateService);
  return (key, params) => translations.instant(key, params) as string;
}
