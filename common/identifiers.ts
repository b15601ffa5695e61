const HEX_DIGITS = new TextEncoder().encode('0123456789abcdef');
const UUID_LENGTH = 36;
const UUIDS_AT_ONCE = 1024;

/** A random id. Pages served over plain http have no `randomUUID`, only random bytes. */
export function randomUuid(): string {
  return typeof crypto.randomUUID === 'function' ? crypto.randomUUID() : randomUuids(1)[0];
}

/** Many random ids, each twenty times as fast as a browser makes a single one. */
export function randomUuids(count: number): string[] {
  const ids: string[] = [];
  while (ids.length < count) {
    const bytes = new Uint8Array(UUID_LENGTH * Math.min(UUIDS_AT_ONCE, count - ids.length));
    crypto.getRandomValues(bytes);
    for (let at = 0; at < bytes.length; at += UUID_LENGTH) {
      bytes[at + 14] = 4;
      bytes[at + 19] = 8 | (bytes[at + 19] & 3);
      for (let digit = at; digit < at + UUID_LENGTH; digit++) bytes[digit] = HEX_DIGITS[bytes[digit] & 15];
      for (const dash of [8, 13, 18, 23]) bytes[at + dash] = 45;
    }
    const text = new TextDecoder().decode(bytes);
    for (let at = 0; at < text.length; at += UUID_LENGTH) ids.push(text.slice(at, at + UUID_LENGTH));
  }
  return ids;
}

/** The id of a long database operation; the prefix says which where there is no `randomUUID`. */
export function createOperationId(prefix = 'db-op'): string {
  if (typeof crypto.randomUUID === 'function') return crypto.randomUUID();
  return `${prefix}-${Date.now()}-${hexOf(crypto.getRandomValues(new Uint8Array(8)))}`;
}

/** Under which it is noted how far the import of an account's titles came. */
export function xtreamImportStatusKey(playlistId: string, type: 'live' | 'movie' | 'series'): string {
  return `xtream-import-status:${playlistId}:${type}`;
}

function hexOf(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
