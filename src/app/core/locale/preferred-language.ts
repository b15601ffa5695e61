import { AppLanguage } from '~common/settings/app-settings';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';

const PREFERRED_LANGUAGE_KEY = 'tivox:preferred-language';

const SUPPORTED_LANGUAGES = Object.values(AppLanguage);

/** The language to load first; the settings are read only later. */
export function readPreferredLanguage(): AppLanguage {
  const stored = readLocalText(PREFERRED_LANGUAGE_KEY);
  return SUPPORTED_LANGUAGES.find((language) => language === stored) ?? 'en';
}

/** For the next start. */
export function savePreferredLanguage(language: string): void {
  writeLocalText(PREFERRED_LANGUAGE_KEY, language);
}
