import { formatDate } from '@angular/common';
import german from '@angular/common/locales/de';
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { DateLocalesService, loadLocaleData } from './date-locales.service';
import { intlLocaleSignal } from './interface-locale';
import { DATE_LOCALE_LOADERS, type LocaleData, toIntlLocale } from './locale-codes';
import { injectTranslator } from './translator';

it.each([
  [' ZHTW ', 'zh-Hant'],
  ['ary', 'ar-MA'],
  ['by', 'be'],
  ['De', 'De'],
  ['', 'en'],
  [null, 'en'],
])('gives the language %j the locale %s', (language, locale) => expect(toIntlLocale(language)).toBe(locale));

describe('loadLocaleData', () => {
  const january = (locale: string): string => formatDate('2026-01-05', 'MMMM', locale);

  it('shares a load, falls back to English and tries again later', async () => {
    const load = vi.fn<() => Promise<LocaleData>>().mockRejectedValueOnce(new Error('offline'));
    await Promise.all([loadLocaleData('xx', { xx: load }), loadLocaleData('xx', { xx: load })]);
    expect(load).toHaveBeenCalledOnce();
    expect(january('xx')).toBe('January');

    load.mockResolvedValue(german as LocaleData);
    await loadLocaleData('xx', { xx: load });
    await loadLocaleData('xx', { xx: load });
    expect(load).toHaveBeenCalledTimes(2);
    expect(january('xx')).toBe('Januar');
  });

  it('has data for every language of the interface', async () => {
    const locales = Object.keys(DATE_LOCALE_LOADERS);
    await Promise.all(locales.map((locale) => loadLocaleData(locale)));
    expect(locales.map(january)).not.toContain('January');
  });
});

describe('interface language', () => {
  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideTranslateService({ fallbackLang: 'en' })] });
    const translations = TestBed.inject(TranslateService);
    translations.setTranslation('en', { HELLO: 'Hello {{name}}' });
    translations.setTranslation('by', { HELLO: 'Вітаем, {{name}}' });
  });

  it('is followed by texts and locale in computed values; the latest choice wins', async () => {
    const view = TestBed.runInInjectionContext(() => {
      const translate = injectTranslator();
      const locale = intlLocaleSignal();
      return computed(() => `${locale()}: ${translate('HELLO', { name: 'Ada' })}`);
    });
    expect(view()).toBe('en: Hello Ada');
    const locales = TestBed.inject(DateLocalesService);
    await Promise.all([locales.use('en'), locales.use('by')]);
    expect(view()).toBe('be: Вітаем, Ada');
  });
});
