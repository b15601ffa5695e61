/**
 * The form in which names and search terms are compared: lower case, accents composed, apostrophes as keyboards have them.
 * Runs over whole catalogues, so plain ASCII takes the short way. Results are stored: another form needs them made anew.
 */
export function normalizeSearchText(text: string | null | undefined): string {
  const lower = (text ?? '').toLowerCase();
  if (!/[^ -~]/.test(lower)) return lower;
  return lower
    .normalize('NFC')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[‘’ʼ]/g, "'");
}

/** Whether a text is long enough to be searched for. In Chinese, Japanese and Korean many words have only two signs. */
export function isSearchable(term: string, letters: number): boolean {
  const hasWordSigns = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u.test(term);
  return term.length >= (hasWordSigns ? 2 : letters);
}

/** A trimmed text to show; nothing for an address, which some providers put where a name belongs. */
export function textUnlessUrl(value: unknown): string | undefined {
  const text = typeof value === 'string' ? value.trim() : '';
  return text === '' || /^(?:https?:)?\/\//i.test(text) ? undefined : text;
}

const LONGEST_TITLE = 42;

/** The name of a source as it is shown: people paste whole addresses with their login as its title. */
export function sanitizePlaylistTitle(title: string | null | undefined, fallback = ''): string {
  const text = (title ?? '').trim();
  if (text === '') return fallback;
  const address = /https?:\/\/[^\s"'<>]*/i.exec(text)?.[0];
  const name = address === undefined ? withoutLogin(text) : hostOf(address);
  return shorten(name || fallback || 'Playlist');
}

function hostOf(address: string): string {
  try {
    return new URL(address).hostname;
  } catch {
    return '';
  }
}

function withoutLogin(text: string): string {
  return text
    .replace(/\b(?:usr|user|username|pas|pass|password|login|token)\s*[:=]+\s*[^\s&;,|]+[&;,|]?/gi, ' ')
    .replace(/\s+/g, ' ')
    .trim();
}

function shorten(name: string): string {
  return name.length > LONGEST_TITLE ? `${cutText(name, LONGEST_TITLE - 1).trimEnd()}…` : name;
}

/** Cuts without leaving half of a character that takes two code units. */
function cutText(text: string, length: number): string {
  return text.slice(0, length).replace(/[\ud800-\udbff]$/, '');
}

/** Names that Windows reserves for devices, with any extension. */
const DEVICE_NAME = /^(?:con|prn|aux|nul|com\d|lpt\d)(?=\.|$)/i;
const LONGEST_FILE_NAME_BYTES = 200;

/**
 * A name that every file system takes, for a file or folder called like `name`. Empty when nothing
 * usable is left. There is room for an ending and a number behind it.
 */
export function safeFileName(name: string): string {
  const cleaned = name
    .normalize('NFC')
    .replace(/[\\/:*?"<>|\u0000-\u001f\u007f]/g, '_')
    .trim()
    .replace(DEVICE_NAME, '$&_');
  return cutToBytes(cleaned, LONGEST_FILE_NAME_BYTES).replace(/[. ]+$/, '');
}

function cutToBytes(text: string, limit: number): string {
  const bytes = new TextEncoder().encode(text);
  if (bytes.length <= limit) return text;
  return new TextDecoder().decode(bytes.subarray(0, limit)).replace(/\ufffd$/, '');
}
