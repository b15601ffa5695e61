import { readFlag, readName } from '../portals/fields.ts';
import type { M3uChannel } from './playlist.ts';

const ATTRIBUTES = [
  'tvg-id',
  'tvg-name',
  'tvg-logo',
  'tvg-url',
  'tvg-rec',
  'group-title',
  'catchup',
  'catchup-type',
  'catchup-days',
  'catchup-source',
  'timeshift',
  'radio',
  'user-agent',
  'http-user-agent',
  'http-referrer',
  'http-referer',
  'http-origin',
] as const;
type AttributeName = (typeof ATTRIBUTES)[number];

const ATTRIBUTES_BY_LENGTH: AttributeName[][] = Array.from({ length: 16 }, (_, length) =>
  ATTRIBUTES.filter((name) => name.length === length),
);
const ATTRIBUTE_LATER = new RegExp(`[\\s"',](?:${ATTRIBUTES.join('|')})\\s*=\\s*["']`, 'i');

const COMMA = 44;
const EQUALS = 61;
const DOUBLE_QUOTE = 34;
const SINGLE_QUOTE = 39;

/** Most channels have neither; they share these. */
const NO_CATCHUP: M3uChannel['catchup'] = Object.freeze({ type: '', days: '', source: '' });
const NO_HTTP_OPTIONS: M3uChannel['http'] = Object.freeze({
  'user-agent': '',
  referrer: '',
  origin: '',
});

const HTTP_FIELDS = {
  'user-agent': 'user-agent',
  'http-user-agent': 'user-agent',
  referrer: 'referrer',
  referer: 'referrer',
  'http-referrer': 'referrer',
  'http-referer': 'referrer',
  origin: 'origin',
  'http-origin': 'origin',
} as const;

export function emptyChannel(): M3uChannel {
  return {
    id: '',
    name: '',
    url: '',
    raw: '',
    radio: '',
    timeshift: '',
    epgParams: '',
    group: { title: '' },
    tvg: { id: '', name: '', url: '', logo: '', rec: '' },
    catchup: NO_CATCHUP,
    http: NO_HTTP_OPTIONS,
  };
}

/**
 * Reads name and attributes from what follows the colon of an `#EXTINF` line: `text` between `at` and `end`.
 * Works on the text of the whole list, since a copy of each line would cost more than reading it.
 */
export function readExtinf(text: string, at: number, end: number): M3uChannel {
  const channel = emptyChannel();
  at = skipDuration(text, skipBlanks(text, at, end), end);
  let afterLast = at;
  while ((at = skipBlanks(text, at, end)) < end) {
    if (text.charCodeAt(at) === COMMA) {
      at = skipBlanks(text, at + 1, end);
      // Some lists put commas before and between attributes.
      if (startsAttribute(text, at, end)) continue;
      channel.name = readName(text.slice(at, end));
      return channel;
    }
    const wordEnd = endOfWord(text, at, end);
    const equals = skipBlanks(text, wordEnd, end);
    if (wordEnd === at || equals === end || text.charCodeAt(equals) !== EQUALS) {
      at = Math.max(wordEnd, at + 1);
      continue;
    }
    const name = attributeNamed(text, at, wordEnd);
    let valueStart = skipBlanks(text, equals + 1, end);
    let valueEnd: number;
    const quote = valueStart < end ? text.charCodeAt(valueStart) : 0;
    if (quote === DOUBLE_QUOTE || quote === SINGLE_QUOTE) {
      valueStart++;
      valueEnd = closingQuote(text, quote === DOUBLE_QUOTE ? '"' : "'", valueStart, end);
      at = valueEnd + 1;
      if (valueEnd === -1) at = valueEnd = endOfValue(text, valueStart, end, false);
    } else if (valueStart > equals + 1 && startsPair(text, valueStart, end)) {
      at = valueEnd = valueStart;
    } else {
      at = valueEnd = endOfValue(text, valueStart, end, true);
    }
    if (name && valueEnd > valueStart) setAttribute(channel, name, text.slice(valueStart, valueEnd));
    afterLast = at;
  }
  channel.name = readName(text.slice(afterLast, end));
  return channel;
}

/** Of an attribute that is given twice the first counts. */
function setAttribute(channel: M3uChannel, name: AttributeName, value: string): void {
  const { tvg } = channel;
  switch (name) {
    case 'tvg-id':
      tvg.id ||= value;
      break;
    case 'tvg-name':
      tvg.name ||= readName(value);
      break;
    case 'tvg-logo':
      tvg.logo ||= value;
      break;
    case 'tvg-url':
      tvg.url ||= value;
      break;
    case 'tvg-rec':
      tvg.rec ||= value;
      break;
    case 'group-title':
      channel.group.title ||= value;
      break;
    case 'timeshift':
      channel.timeshift ||= value;
      break;
    case 'radio':
      channel.radio ||= readFlag(value) ? 'true' : value;
      break;
    case 'catchup':
    case 'catchup-type':
      channel.catchup = { ...channel.catchup, type: channel.catchup.type || value };
      break;
    case 'catchup-days':
      channel.catchup = { ...channel.catchup, days: channel.catchup.days || value };
      break;
    case 'catchup-source':
      channel.catchup = { ...channel.catchup, source: channel.catchup.source || value };
      break;
    default:
      setHttpOption(channel, name, channel.http[HTTP_FIELDS[name]] || value);
  }
}

/** Sets a header of the stream's requests; names other than those of `HTTP_FIELDS` are ignored. */
export function setHttpOption(channel: M3uChannel, name: string, value: string): void {
  if (value && Object.hasOwn(HTTP_FIELDS, name)) {
    channel.http = { ...channel.http, [HTTP_FIELDS[name as keyof typeof HTTP_FIELDS]]: value };
  }
}

/**
 * Values hold quotes and commas of their own, as in `tvg-name="The "Office", US" tvg-logo=""`:
 * the closing quote is the one before the next attribute, the comma of the name or the end of the line.
 */
function closingQuote(text: string, quote: string, from: number, end: number): number {
  let at = text.indexOf(quote, from);
  if (at >= end) return -1;
  while (at !== -1) {
    const next = skipBlanks(text, at + 1, end);
    if (next === end || startsPair(text, next, end)) return at;
    if (text.charCodeAt(next) === COMMA && !isCommaInValue(text, next, end)) return at;
    const following = text.indexOf(quote, at + 1);
    if (following === -1 || following >= end || text.charCodeAt(following - 1) === EQUALS) return at;
    at = following;
  }
  return -1;
}

/** Whether attributes follow after the comma; looks no further than any value is long. */
function isCommaInValue(text: string, comma: number, end: number): boolean {
  const reach = Math.min(end, comma + 2000);
  return (
    text.lastIndexOf('=', reach - 1) > comma &&
    !startsAttribute(text, skipBlanks(text, comma + 1, end), end) &&
    ATTRIBUTE_LATER.test(text.slice(comma, reach))
  );
}

/** Whether `name=` stands here. */
function startsPair(text: string, at: number, end: number): boolean {
  const wordEnd = endOfWord(text, at, end);
  if (wordEnd === at) return false;
  const equals = skipBlanks(text, wordEnd, end);
  return equals < end && text.charCodeAt(equals) === EQUALS;
}

/** Stricter than `startsPair`, since a channel may be called `E=mc2`: a known name, or a value in quotes. */
function startsAttribute(text: string, at: number, end: number): boolean {
  if (!startsPair(text, at, end)) return false;
  const wordEnd = endOfWord(text, at, end);
  if (attributeNamed(text, at, wordEnd)) return true;
  const value = skipBlanks(text, text.indexOf('=', wordEnd) + 1, end);
  return value < end && text.charCodeAt(value) === DOUBLE_QUOTE;
}

function attributeNamed(text: string, start: number, end: number): AttributeName | undefined {
  return ATTRIBUTES_BY_LENGTH[end - start]?.find((name) => startsWithName(text, start, name));
}

/** `name` is in lower case; letters of the text match in either case. */
export function startsWithName(text: string, at: number, name: string): boolean {
  for (let index = 0; index < name.length; index++) {
    if ((text.charCodeAt(at + index) | 32) !== name.charCodeAt(index)) return false;
  }
  return true;
}

export function isBlank(code: number): boolean {
  return code <= 32 || code === 0xa0 || code === 0xfeff;
}

function skipBlanks(text: string, at: number, end: number): number {
  while (at < end && isBlank(text.charCodeAt(at))) at++;
  return at;
}

function skipDuration(text: string, at: number, end: number): number {
  while (at < end) {
    const code = text.charCodeAt(at);
    const isNumber = (code >= 48 && code <= 57) || code === 43 || code === 45 || code === 46;
    if (!isNumber) break;
    at++;
  }
  return at;
}

/** Blanks and quotes come before the comma, the characters of names after it. */
function endOfWord(text: string, at: number, end: number): number {
  while (at < end) {
    const code = text.charCodeAt(at);
    if (code <= COMMA || code === EQUALS) break;
    at++;
  }
  return at;
}

function endOfValue(text: string, at: number, end: number, endsAtBlank: boolean): number {
  while (at < end) {
    const code = text.charCodeAt(at);
    if (code === COMMA || (endsAtBlank && isBlank(code))) break;
    at++;
  }
  return at;
}

/**
 * Makes a reader for one attribute of a single line, wherever in the line it stands, also as the end of
 * a longer name: `tvg-url` finds `x-tvg-url`. Without quotes the value ends at a blank or at `separator`.
 */
export function attributeReader(name: string, separator = ''): (line: string) => string {
  const value = `"([^"]+)"|'([^']+)'|["']?([^\\s"'${separator}]+)`;
  const pattern = new RegExp(`\\b${name}[^\\S\\r\\n]*=[^\\S\\r\\n]*(?:${value})`, 'i');
  return (line) => {
    const [, ...values] = pattern.exec(line) ?? [];
    return values.find(Boolean) ?? '';
  };
}
