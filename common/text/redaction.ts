const MASK = '[Redacted]';

// One logged catalogue must not stop the page: what lies beyond these limits is left out unread.
const LONGEST_TEXT = 10_000;
const MOST_CHARACTERS = 100_000;
const MOST_MEMBERS = 5_000;
const MOST_ENTRIES = 100;
const DEEPEST_LEVEL = 6;

/** What a secret's name may end in: also `refreshToken`, `stalkerDeviceId1`, `X-Api-Key`. */
const NAME_ENDINGS =
  'user[-_]?name|pass[-_]?word|token|secret|api[-_]?key|mac[-_]?address|serial[-_]?number|' +
  'device[-_]?id[-_]?[12]?|signature[-_]?[12]?|authorization|cookies?|pin[-_]?hash|pre[-_]?hash|' +
  'session[-_]?identity';
/** Too short to be looked for within other words. */
const NAME_WORDS = 'user|usr|login|pass|pas|pwd|pin|auth|cfduid|mac|sn|serial';
const SECRET_NAME = new RegExp(`(?:${NAME_ENDINGS}|(?:^|[-_])(?:${NAME_WORDS}))$`, 'i');

// Addresses also come percent-encoded inside other addresses, and with the escaped slashes of JSON from PHP.
const WORD_START = '(?:(?<![a-z0-9])|(?<=%[0-9a-f]{2}))';
const NAME = `(?:${NAME_ENDINGS}|${WORD_START}(?:${NAME_WORDS}))`;
const SLASH = '(?:\\\\?/|%(?:25)*2F)';
const COLON = '(?::|%(?:25)*3A)';
const SEGMENT = '(?:(?!%(?:25)*(?:2F|3F|23))[^\\s/?#"<>\\\\])+';
const STREAM_KIND = '(?:live|movie|series|timeshift)';
const NOT_A_LOGIN = `(?!(?:live|movie|series|timeshift|tv)${SLASH})`;

const rule = (pattern: string, flags = 'gi') => new RegExp(pattern, flags);

/** In this order; each keeps its groups and masks the rest. */
const RULES: readonly [RegExp, string][] = [
  // https://user:password@host
  [rule(`(${COLON}${SLASH}${SLASH})${SEGMENT}(@|%(?:25)*40)`), `$1${MASK}$2`],
  // /live/user/password/1.ts
  [rule(`(${SLASH}${STREAM_KIND}${SLASH})${SEGMENT}(${SLASH})${SEGMENT}(?=${SLASH})`), `$1${MASK}$2${MASK}`],
  // http://host/user/password/1.ts
  [
    rule(
      `(https?${COLON}${SLASH}${SLASH}${SEGMENT}${SLASH})${NOT_A_LOGIN}${SEGMENT}(${SLASH})${NOT_A_LOGIN}${SEGMENT}` +
        `(?=${SLASH}\\d+(?:\\.\\w+)?(?!\\w|-|${SLASH}))`,
    ),
    `$1${MASK}$2${MASK}`,
  ],
  // "password":"…", password: '…', password="…", and the same within quoted JSON
  [rule(`(${NAME}\\\\*["']?\\s*[:=]\\s*(\\\\*["']))(?:(?!\\2)(?:\\\\.|.))+`, 'gis'), `$1${MASK}`],
  [rule(`(${NAME}\\\\*["']\\s*:\\s*)\\d+`), `$1"${MASK}"`],
  // Cookie: … and Authorization: … up to the end of the line
  [rule('((?:cookie|authorization)\\s*:[^\\S\\r\\n]*)[^\\r\\n]+'), `$1${MASK}`],
  [rule('(\\b(?:bearer|basic)\\s+)[^\\s"\',;<>]{16,}'), `$1${MASK}`],
  // password=… in queries and forms
  [rule(`(${NAME}=)[^\\s&;,"'<>#]+`), `$1${MASK}`],
  [rule(`(${NAME}%(?:25)*3D)(?:(?!%(?:25)*(?:26|23))[^\\s&;,"'<>#])+`), `$1${MASK}`],
  // JSON Web Tokens
  [rule('(?<![\\w-])eyJ[\\w-]{5,}\\.[\\w-]+\\.[\\w-]*', 'g'), MASK],
  // MAC addresses
  [rule(`${WORD_START}(?:[0-9a-f]{2}(?:-|${COLON})){5}[0-9a-f]{2}(?![0-9a-f])`), MASK],
];

interface Walk {
  /** The objects that hold the present one, outermost first. */
  readonly holders: object[];
  membersLeft: number;
  charactersLeft: number;
}

/**
 * A copy of any value that may be logged and shown: without credentials, tokens and MAC addresses,
 * and cut where it is long or deep. Never throws and never changes the original.
 */
export function redactForLog(text: string): string;
export function redactForLog(value: unknown): unknown;
export function redactForLog(value: unknown): unknown {
  return redact(value, { holders: [], membersLeft: MOST_MEMBERS, charactersLeft: MOST_CHARACTERS });
}

function redact(value: unknown, walk: Walk): unknown {
  if (typeof value === 'string') return redactText(value, walk);
  if (typeof value === 'function') return '[Function]';
  if (typeof value !== 'object' || value === null) return value;
  if (walk.holders.includes(value)) return '[Circular]';
  if (walk.holders.length > DEEPEST_LEVEL) return '[…]';
  walk.holders.push(value);
  try {
    return redactObject(value, walk);
  } catch {
    return '[Unreadable]';
  } finally {
    walk.holders.pop();
  }
}

function redactText(text: string, walk: Walk): string {
  if (text.length < 50 && /^\w*$/.test(text)) return text;
  const room = Math.min(LONGEST_TEXT, walk.charactersLeft);
  const kept = text.length <= room ? text : wholeWords(text.slice(0, room));
  walk.charactersLeft -= kept.length;
  const masked = RULES.reduce((result, [pattern, replacement]) => result.replace(pattern, replacement), kept);
  return kept.length < text.length ? `${masked}… (${text.length} characters)` : masked;
}

/** Without the last word: half an address no longer looks like one that holds a login. */
function wholeWords(text: string): string {
  const end = Math.max(...[' ', '\n', '\t', '"', '<', '>'].map((mark) => text.lastIndexOf(mark)));
  return text.slice(0, end + 1);
}

function redactObject(value: object, walk: Walk): unknown {
  if (value instanceof Date) return value;
  if (value instanceof URL) return redactText(value.href, walk);
  if (value instanceof Error) return redactError(value, walk);
  if (Array.isArray(value)) return redactList(value, value.length, walk);
  if (value instanceof Set) return new Set(redactList(value, value.size, walk));
  if (value instanceof Map) {
    const entries = [...firstOf(value, MOST_ENTRIES)].map(([key, member]): [unknown, unknown] => [
      redact(key, walk),
      redactMember(key, () => member, walk),
    ]);
    return new Map(value.size > entries.length ? [...entries, ['…', moreOf(value.size)]] : entries);
  }
  if (ArrayBuffer.isView(value) || value instanceof ArrayBuffer) return `[${value.byteLength} bytes]`;
  return redactRecord(value as Record<string, unknown>, walk);
}

function redactList(values: Iterable<unknown>, size: number, walk: Walk): unknown[] {
  const entries = [...firstOf(values, MOST_ENTRIES)].map((entry) => redactMember('', () => entry, walk));
  return size > entries.length ? [...entries, moreOf(size)] : entries;
}

function* firstOf<T>(values: Iterable<T>, count: number): Generator<T> {
  let left = count;
  for (const value of values) {
    if (left-- === 0) return;
    yield value;
  }
}

const moreOf = (size: number) => `… ${size - MOST_ENTRIES} more`;

function redactRecord(record: Record<string, unknown>, walk: Walk): Record<string, unknown> {
  const entries: [string, unknown][] = [];
  const names = Object.keys(record);
  for (const name of names) {
    if (walk.membersLeft <= 0) {
      entries.push(['…', `${names.length - entries.length} more`]);
      break;
    }
    entries.push([redactText(name, walk), redactMember(name, () => record[name], walk)]);
  }
  return Object.fromEntries(entries);
}

/** A real error again, so that consoles show its stack as they always do. */
function redactError(error: Error, walk: Walk): Error {
  const copy = new Error();
  const members = error as unknown as Record<string, unknown>;
  const hidden = ['name', 'message', 'stack', 'cause', 'errors'];
  for (const name of new Set([...hidden, 'status', 'code', ...Object.keys(error)])) {
    const value = redactMember(name, () => members[name], walk);
    if (value === undefined) continue;
    const enumerable = !hidden.includes(name);
    Object.defineProperty(copy, name, { value, enumerable, configurable: true, writable: true });
  }
  return copy;
}

function redactMember(name: unknown, read: () => unknown, walk: Walk): unknown {
  if (walk.membersLeft-- <= 0) return '[…]';
  try {
    const value = read();
    const holdsNothing = value == null || value === '' || typeof value === 'boolean';
    return typeof name === 'string' && !holdsNothing && SECRET_NAME.test(name) ? MASK : redact(value, walk);
  } catch {
    return '[Unreadable]';
  }
}
