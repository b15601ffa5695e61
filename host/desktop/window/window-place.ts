import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

interface Levels {
  [name: string]: Levels | undefined;
}

/**
 * Lets the window open where it was closed. Chromium notes that under the address, but takes the dots in it for levels
 * and doesn't find the note again.
 */
export function restoreWindowPlace(profile: string, address: string): void {
  const file = join(profile, 'Default', 'Preferences');
  try {
    const preferences = JSON.parse(readFileSync(file, 'utf8')) as { browser?: Levels };
    const places = preferences.browser?.['app_window_placement'] ?? {};
    const name = `${new URL(address).hostname}_/`;
    const levels = name.split('.');
    const place = levels.reduce<Levels | undefined>((level, part) => level?.[part], places);
    if (!place) return;
    places[name] = place;
    // A Chromium that finds its notes would get this one for ever.
    delete places[levels[0]];
    writeFileSync(`${file}.new`, JSON.stringify(preferences), { mode: 0o600 });
    renameSync(`${file}.new`, file);
  } catch {
    // There is no window yet that could have been closed.
  }
}
