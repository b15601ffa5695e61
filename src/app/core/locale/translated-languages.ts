import type { AppLanguage } from '~common/settings/app-settings';

/** The languages that have a table of texts in `assets/i18n/`. */
export const TRANSLATED_LANGUAGES: readonly AppLanguage[] = ['en'];
