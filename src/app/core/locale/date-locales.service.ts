import { Directionality } from '@angular/cdk/bidi';
import { registerLocaleData } from '@angular/common';
import { DOCUMENT, effect, inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createDebugLogger } from '~/core/logging/logger';
import {
  DATE_LOCALE_LOADERS,
  ENGLISH_LOCALE_DATA,
  type LocaleLoaders,
  pendingDateLocaleLoads,
  REGISTERED_DATE_LOCALES,
  textDirection,
  toIntlLocale,
} from './locale-codes';
import { savePreferredLanguage } from './preferred-language';

const debug = createDebugLogger('AppDateLocales');

/** Makes dates and numbers of a language available. Never rejects: English formats take the place of missing ones. */
export async function loadLocaleData(
  language: string,
  loaders: LocaleLoaders = DATE_LOCALE_LOADERS,
): Promise<void> {
  const locale = toIntlLocale(language);
  if (REGISTERED_DATE_LOCALES.has(locale)) return;

  let load = pendingDateLocaleLoads.get(locale);
  if (!load) {
    load = register(locale, loaders[locale]).finally(() => pendingDateLocaleLoads.delete(locale));
    pendingDateLocaleLoads.set(locale, load);
  }
  await load;
}

async function register(locale: string, load: LocaleLoaders[string]): Promise<void> {
  if (!load) {
    debug(`No date formats for "${locale}", English ones stay.`);
    return;
  }
  try {
    registerLocaleData(await load(), locale);
    REGISTERED_DATE_LOCALES.add(locale);
  } catch (error) {
    // Not marked as registered, so that the next choice of this language tries again.
    registerLocaleData(ENGLISH_LOCALE_DATA, locale);
    debug(`Could not load the date formats for "${locale}".`, error);
  }
}

/** Switches the interface to a language. The document says which one it is, and in which direction it is written. */
@Injectable({ providedIn: 'root' })
export class DateLocalesService {
  private readonly translations = inject(TranslateService);
  private readonly choices = createLatestRequestTracker();

  constructor() {
    const { documentElement } = inject(DOCUMENT);
    const directionality = inject(Directionality);
    effect(() => {
      const language = this.translations.currentLang() ?? 'en';
      const direction = textDirection(language);
      documentElement.lang = toIntlLocale(language);
      documentElement.dir = direction;
      // The component kit reads the document only once.
      directionality.valueSignal.set(direction);
      directionality.change.emit(direction);
    });
  }

  /**
   * Shows a language when its texts and date formats are there, and begins with it at the next start. The latest
   * choice wins. Answers false when the texts can't be had; the language then stays as it was.
   */
  async use(language: string): Promise<boolean> {
    const choice = this.choices.start();
    await loadLocaleData(language);
    if (!this.choices.isLatest(choice)) return true;
    try {
      await firstValueFrom(this.translations.use(language));
    } catch {
      return false;
    }
    if (this.choices.isLatest(choice)) savePreferredLanguage(language);
    return true;
  }
}
