import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

interface Levels {
  [name: string]: Levels | undefined;
}

interface Preferences {
  credentials_enable_service?: boolean;
  translate?: { enabled?: boolean };
  download?: { prompt_for_download?: boolean };
  download_bubble?: { partial_view_enabled?: boolean };
  browser?: Levels;
}

/** Sets what only Chromium's own settings can tell it, before it reads them. */
export function prepareBrowserPreferences(profile: string, address: string): void {
  const folder = join(profile, 'Default');
  const file = join(folder, 'Preferences');
  try {
    const stored = existsSync(file) ? readFileSync(file, 'utf8') : '{}';
    const preferences = JSON.parse(stored) as Preferences;
    // It would lay an offer to save the password over the page whenever an account is added.
    preferences.credentials_enable_service = false;
    // And one to translate the page, wherever the user has chosen another language than that of the system.
    preferences.translate = { ...preferences.translate, enabled: false };
    // A list that is saved would go somewhere without a word.
    preferences.download = { ...preferences.download, prompt_for_download: true };
    preferences.download_bubble = { ...preferences.download_bubble, partial_view_enabled: false };
    restoreWindowPlace(preferences, address);
    const changed = JSON.stringify(preferences);
    if (changed === stored) return;
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeFileSync(`${file}.new`, changed, { mode: 0o600 });
    renameSync(`${file}.new`, file);
  } catch {
    // The window opens with what Chromium makes of them.
  }
}

/**
 * Lets the window open where it was closed. Chromium notes that under the address, but takes the dots in it for levels
 * and doesn't find the note again.
 */
function restoreWindowPlace({ browser }: Preferences, address: string): void {
  const places = browser?.['app_window_placement'] ?? {};
  const name = `${new URL(address).hostname}_/`;
  const levels = name.split('.');
  const place = levels.reduce<Levels | undefined>((level, part) => level?.[part], places);
  if (!place) return;
  places[name] = place;
  // A Chromium that finds its notes would get this one for ever.
  delete places[levels[0]];
}
