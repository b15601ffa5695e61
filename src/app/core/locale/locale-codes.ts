/** Languages of the interface whose code is not that of their locale. */
const LOCALE_CODE_ALIASES: Partial<Record<string, string>> = {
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
