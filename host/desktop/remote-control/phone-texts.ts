import { readdirSync, readFileSync } from 'node:fs';

type Texts = Readonly<Record<string, string>>;

const TABLES = new URL('../../../public/assets/i18n/', import.meta.url);
const languages = readdirSync(TABLES).map((file) => file.replace('.json', ''));
const tables = new Map<string, Texts>();

/** Fills in the texts in the language that suits an `Accept-Language`. */
export function inLanguageOf(acceptLanguage: string, template: string): string {
  const language = chooseLanguage(acceptLanguage, languages);
  const texts = tables.get(language) ?? readTexts(language);
  tables.set(language, texts);
  return template.replace(/{{ (\w+) }}/g, (_, name: string) => escapeHtml(texts[name] ?? ''));
}

/** The first that the browser accepts and the program speaks, else English. */
export function chooseLanguage(acceptLanguage: string, spoken: readonly string[]): string {
  // Browsers begin with the one that their user likes best.
  const accepted = acceptLanguage.split(',', 10).map((entry) => languageOf(entry.split(';')[0].trim()));
  return accepted.find((language) => spoken.includes(language)) ?? 'en';
}

/** The program has codes of its own for some languages. */
function languageOf(tag: string): string {
  try {
    const { language, script, region } = new Intl.Locale(tag).maximize();
    if (script === 'Hant') return 'zhtw';
    if (language === 'be') return 'by';
    return language === 'ar' && region === 'MA' ? 'ary' : language;
  } catch {
    return '';
  }
}

function readTexts(language: string): Texts {
  const { PHONE_REMOTE } = JSON.parse(readFileSync(new URL(`${language}.json`, TABLES), 'utf8')) as {
    PHONE_REMOTE: Texts;
  };
  return {
    ...PHONE_REMOTE,
    LANGUAGE: { by: 'be', zhtw: 'zh-Hant' }[language] ?? language,
    DIRECTION: language.startsWith('ar') ? 'rtl' : 'ltr',
  };
}

function escapeHtml(text: string): string {
  return text.replace(/[&<>"]/g, (character) => `&#${character.codePointAt(0)};`);
}
