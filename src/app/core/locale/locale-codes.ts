import englishLocaleData from '@angular/common/locales/en';

/** Formats and names of a locale, as the framework publishes them. */
export type LocaleData = unknown[];
export type LocaleLoaders = Partial<Record<string, () => Promise<LocaleData>>>;

/** Languages of the interface whose code is not that of their locale. */
export const LOCALE_CODE_ALIASES: Partial<Record<string, string>> = {
  ary: 'ar-MA',
  by: 'be',
  zhtw: 'zh-Hant',
};

/** The locale for dates and numbers of an interface language. */
export function toIntlLocale(language: string | null | undefined): string {
  const code = (language ?? '').trim();
  return code === '' ? 'en' : (LOCALE_CODE_ALIASES[code.toLowerCase()] ?? code);
}

const RIGHT_TO_LEFT = ['ar', 'ary'];

export function textDirection(language: string): 'ltr' | 'rtl' {
  return RIGHT_TO_LEFT.includes(language) ? 'rtl' : 'ltr';
}

const toData = (module: { default: unknown }): LocaleData => module.default as LocaleData;

/** Date and number formats by locale, each loaded when its language is chosen. */
export const DATE_LOCALE_LOADERS: LocaleLoaders = {
  ar: () => import('@angular/common/locales/ar').then(toData),
  'ar-MA': () => import('@angular/common/locales/ar-MA').then(toData),
  be: () => import('@angular/common/locales/be').then(toData),
  de: () => import('@angular/common/locales/de').then(toData),
  el: () => import('@angular/common/locales/el').then(toData),
  es: () => import('@angular/common/locales/es').then(toData),
  fr: () => import('@angular/common/locales/fr').then(toData),
  hu: () => import('@angular/common/locales/hu').then(toData),
  it: () => import('@angular/common/locales/it').then(toData),
  ja: () => import('@angular/common/locales/ja').then(toData),
  ko: () => import('@angular/common/locales/ko').then(toData),
  nl: () => import('@angular/common/locales/nl').then(toData),
  pl: () => import('@angular/common/locales/pl').then(toData),
  pt: () => import('@angular/common/locales/pt').then(toData),
  ru: () => import('@angular/common/locales/ru').then(toData),
  tr: () => import('@angular/common/locales/tr').then(toData),
  zh: () => import('@angular/common/locales/zh').then(toData),
  'zh-Hant': () => import('@angular/common/locales/zh-Hant').then(toData),
};

/** Stands in for data that could not be loaded. */
export const ENGLISH_LOCALE_DATA = englishLocaleData as LocaleData;

/** Locales whose own data the framework has. */
export const REGISTERED_DATE_LOCALES = new Set(['en']);

export const pendingDateLocaleLoads = new Map<string, Promise<void>>();
