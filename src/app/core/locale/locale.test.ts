/*
 * Follows a choice of language from its code to what depends on it: translated texts, number
 * formats, the attributes of the document and the preference kept for the next start. The later
 * tests run the real translation service with a small loader in place of the real tables.
 */
import { Directionality } from '@angular/cdk/bidi';
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import {
  provideTranslateService,
  TranslateLoader,
  TranslateService,
  type TranslationObject,
} from '@ngx-translate/core';
import { type Observable, of, throwError } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { DateLocalesService } from './date-locales.service';
import { formatNumber } from './formats';
import { toIntlLocale } from './locale-codes';
import { readPreferredLanguage, savePreferredLanguage } from './preferred-language';
import { injectTranslator } from './translator';

// Aliases are found in any case and with spaces around, but a code without an alias keeps its
// case: "De" stays "De".
it.each([
  [' ZHTW ', 'zh-Hant'],
  ['ary', 'ar-MA'],
  ['by', 'be'],
  ['De', 'De'],
  ['', 'en'],
  [null, 'en'],
])('gives the language %j the locale %s', (language, locale) => expect(toIntlLocale(language)).toBe(locale));

describe('the language of the next start', () => {
  afterEach(() => localStorage.clear());

  // A stored code must match exactly, so "EN" gives "en" as the fallback, just as "xx" does, and
  // not by a change of case.
  it.each([
    ['de', 'de'],
    ['zhtw', 'zhtw'],
    ['EN', 'en'],
    ['xx', 'en'],
  ])('is for %s %s', (stored, expected) => {
    savePreferredLanguage(stored);
    expect(readPreferredLanguage()).toBe(expected);
  });

  it('is English at first', () => expect(readPreferredLanguage()).toBe('en'));
});

describe('interface language', () => {
  // The document outlives the TestBed, so "rtl" would otherwise still stand there in the next
  // test.
  afterEach(() => document.documentElement.removeAttribute('dir'));
  beforeEach(() => {
    // German stands for a language whose texts can't be loaded; the others get an empty table.
    const getTranslation = (language: string): Observable<TranslationObject> =>
      language === 'de' ? throwError(() => new Error('404')) : of({});
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ fallbackLang: 'en' }),
        { provide: TranslateLoader, useValue: { getTranslation } },
      ],
    });
    const translations = TestBed.inject(TranslateService);
    translations.setTranslation('en', { HELLO: 'Hello {{name}}' });
    translations.setTranslation('by', { HELLO: 'Вітаем, {{name}}' });
  });

  it('is followed by texts and numbers in computed values; the latest choice wins', async () => {
    const view = TestBed.runInInjectionContext(() => {
      const translate = injectTranslator();
      return computed(() => `${translate('HELLO', { name: 'Ada' })} ${formatNumber(1.5)}`);
    });
    // Nothing has called followLanguage yet, so the number is in English by default, and the
    // computed value follows the language through its text alone.
    expect(view()).toBe('Hello Ada 1.5');
    const locales = TestBed.inject(DateLocalesService);
    // Both choices begin before either is awaited, and the second one has to be shown and saved.
    await Promise.all([locales.use('en'), locales.use('by')]);
    expect(view()).toBe('Вітаем, Ada 1,5');
    expect(readPreferredLanguage()).toBe('by');
  });

  it.each([
    ['by', 'be', 'ltr'],
    ['ary', 'ar-MA', 'rtl'],
  ])('%s makes the document %s, %s', async (language, locale, direction) => {
    TestBed.inject(TranslateService).setTranslation(language, {});
    await TestBed.inject(DateLocalesService).use(language);
    // The attributes are written by an effect, which has to be run before they can be read.
    TestBed.tick();
    expect(document.documentElement).toMatchObject({ lang: locale, dir: direction });
    expect(TestBed.inject(Directionality).value).toBe(direction);
  });

  it('stays when the texts of another one cannot be loaded', async () => {
    const translations = TestBed.inject(TranslateService);
    const locales = TestBed.inject(DateLocalesService);
    // Starting from a language other than English tells staying apart from falling back to "en".
    await locales.use('by');
    vi.spyOn(console, 'warn').mockReturnValue();
    expect(await locales.use('de')).toBe(false);
    expect([translations.currentLang(), readPreferredLanguage()]).toEqual(['by', 'by']);
  });
});
