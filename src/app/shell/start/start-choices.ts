import { AppLanguage } from '~common/settings/app-settings';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { APP_ENVIRONMENT } from '~/core/environment';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';

const PREFERRED_LANGUAGE_KEY = 'tivox:preferred-language';

export const SUPPORTED_LANGUAGES = Object.values(AppLanguage);

/** The language to load first; the settings are read only later. */
export function readPreferredLanguage(): AppLanguage {
  const stored = readLocalText(PREFERRED_LANGUAGE_KEY);
  return SUPPORTED_LANGUAGES.find((language) => language === stored) ?? 'en';
}

/** For the next start. */
export function savePreferredLanguage(language: string): void {
  writeLocalText(PREFERRED_LANGUAGE_KEY, language);
}

/** Whether the pages install themselves: only those of the web version, served by a web server. */
export function shouldEnableServiceWorker(
  production: boolean = APP_ENVIRONMENT.production,
  navigator: Partial<Navigator> | undefined = globalThis.navigator,
  runtime: { hasBridge: boolean; protocol: string | undefined } = {
    hasBridge: desktopBridge() !== undefined,
    protocol: globalThis.location?.protocol,
  },
): boolean {
  return (
    production &&
    navigator !== undefined &&
    'serviceWorker' in navigator &&
    !runtime.hasBridge &&
    runtime.protocol !== 'file:'
  );
}
