import type { ChannelDrm } from './playlist.ts';

type ClearKeys = NonNullable<ChannelDrm['clearKeys']>;

const CLEAR_KEY_TYPES = ['clearkey', 'org.w3.clearkey'];

/** Reads how a channel is encrypted from the `#KODIPROP` lines of its entry; nothing when they do not say. */
export function parseKodiDrm(raw: string | null | undefined): ChannelDrm | undefined {
  // Most of the many channels of a list end here.
  if (!raw || !/#kodiprop:/i.test(raw)) return undefined;
  const properties = kodiProperties(raw);
  let type = properties.get('inputstream.adaptive.license_type') ?? '';
  let key = properties.get('inputstream.adaptive.license_key') ?? '';
  const [legacyType = '', ...legacyKey] = properties.get('inputstream.adaptive.drm_legacy')?.split('|') ?? [];
  type = (type || legacyType.trim()).toLowerCase();
  key ||= legacyKey.join('|').trim();
  if (!type && !key) return undefined;

  const clearKeys = !type || CLEAR_KEY_TYPES.includes(type) ? parseClearKeys(key) : undefined;
  return clearKeys
    ? { licenseType: type || 'clearkey', supported: true, clearKeys }
    : { licenseType: type, supported: false };
}

function kodiProperties(raw: string): Map<string, string> {
  const properties = new Map<string, string>();
  for (const line of raw.split(/\r\n|\n|\r/)) {
    const [, name, value] = /^\s*#kodiprop:([^=]+)=(.*)$/i.exec(line) ?? [];
    if (name) properties.set(name.trim().toLowerCase(), value.trim());
  }
  return properties;
}

/** A thousand keys have less. Much longer JSON would end the whole process. */
const LONGEST_KEYS = 100_000;

/** Keys come as `id:key,id:key`, as a JSON map or as a JSON key set. One bad key spoils them all. */
function parseClearKeys(text: string): ClearKeys | undefined {
  if (text.length > LONGEST_KEYS) return undefined;
  const pairs = text.startsWith('{') ? pairsOfJson(text) : text.split(',').map((pair) => pair.split(':'));
  if (!pairs?.length) return undefined;
  const clearKeys: ClearKeys = {};
  for (const pair of pairs) {
    const [id, key] = pair.map(toHexKey);
    if (pair.length !== 2 || !id || !key) return undefined;
    clearKeys[id] = key;
  }
  return clearKeys;
}

function pairsOfJson(text: string): unknown[][] | undefined {
  let json: unknown;
  try {
    json = JSON.parse(text);
  } catch {
    return undefined;
  }
  const { keys } = json as { keys?: unknown };
  if (!Array.isArray(keys)) return Object.entries(json as object);
  return keys.map((key: { kid?: unknown; k?: unknown } | null) => [key?.kid, key?.k]);
}

/** 32 hexadecimal digits, from those digits with or without dashes or from base64url. */
function toHexKey(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined;
  const text = value.trim();
  const digits = text.replaceAll('-', '').toLowerCase();
  if (/^[\da-f]{32}$/.test(digits)) return digits;
  if (!/^[\w+/-]{22}(?:==?)?$/.test(text)) return undefined;
  const bytes = atob(text.slice(0, 22).replaceAll('-', '+').replaceAll('_', '/'));
  return Array.from(bytes, (byte) => byte.charCodeAt(0).toString(16).padStart(2, '0')).join('');
}
