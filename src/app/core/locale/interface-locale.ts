import { computed, inject, InjectionToken, type Signal } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { toIntlLocale } from './locale-codes';

// One signal for all: cards and rows are drawn by the thousand.
const INTERFACE_LOCALE = new InjectionToken('INTERFACE_LOCALE', {
  providedIn: 'root',
  factory: () => {
    const translations = inject(TranslateService);
    return computed(() => toIntlLocale(translations.currentLang() ?? translations.fallbackLang()));
  },
});

/** The locale of the interface language, for dates and numbers. */
export function intlLocaleSignal(): Signal<string> {
  return inject(INTERFACE_LOCALE);
}
