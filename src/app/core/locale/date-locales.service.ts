import { registerLocaleData } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createDebugLogger } from '~/core/logging/logger';
import {
  DATE_LOCALE_LOADERS,
  ENGLISH_LOCALE_DATA,
  type LocaleLoaders,
  pendingDateLocaleLoads,
  REGISTERED_DATE_LOCALES,
  toIntlLocale,
} from './locale-codes';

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

@Injectable({ providedIn: 'root' })
export class DateLocalesService {
  private readonly translations = inject(TranslateService);
  private readonly choices = createLatestRequestTracker();

  /** Switches the interface to a language when its date formats are there. The latest choice wins. */
  async use(language: string): Promise<void> {
    const choice = this.choices.start();
    await loadLocaleData(language);
    if (this.choices.isLatest(choice)) this.translations.use(language);
  }
}
