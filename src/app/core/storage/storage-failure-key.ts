import { isMissingPart } from '~/core/missing-part';
import type { BrowserStorageError } from './browser-database';

const KEYS: Record<BrowserStorageError['code'], string> = {
  'storage-full': 'STORAGE.FULL',
  'storage-refused': 'STORAGE.REFUSED',
  'storage-damaged': 'STORAGE.DAMAGED',
  'storage-blocked': 'STORAGE.BLOCKED',
  'storage-outdated': 'STORAGE.OUTDATED',
};

/** The text that tells the user why the browser, or the desktop host, stored nothing. Undefined for other errors. */
export function storageFailureKey(error: unknown): string | undefined {
  if (isMissingPart(error)) return 'STARTUP.PART_MISSING';
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  if (code === 'ERR_SQLITE_ERROR') {
    return KEYS[/\bfull\b/.test(String(message)) ? 'storage-full' : 'storage-damaged'];
  }
  return typeof code === 'string' && Object.hasOwn(KEYS, code) ? KEYS[code as keyof typeof KEYS] : undefined;
}
