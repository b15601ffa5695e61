import { constants, gunzipSync } from 'node:zlib';

/**
 * An account with 400,000 titles has less. Reading a value takes up to 100 bytes, and beyond the limit of the
 * memory `JSON.parse` ends the whole process, whatever thread it runs in.
 */
const MOST_VALUES = 12_000_000;
const DEEPEST_LEVEL = 1000;

const QUOTE = 34;
const COMMA = 44;
const MINUS = 45;
const POINT = 46;
const ZERO = 48;
const COLON = 58;
const BACKSLASH = 92;
const LIST = 91;
const OBJECT = 123;
const LETTER_U = 117;
const ESCAPES = [...Buffer.from('"\\/bfnrt')];
const WORDS = ['true', 'false', 'null'].map((word) => [...Buffer.from(word)]);

/**
 * Whether a text is JSON, told without making its values: a few packed bytes may hold any number of them. Throws a
 * `RangeError` when there are too many to read. One that passes can be given to `JSON.parse`.
 */
export function isJson(bytes: Uint8Array): boolean {
  const opened = new Uint8Array(DEEPEST_LEVEL);
  let depth = 0;
  // Behind what is no JSON it is -1, where nothing fits.
  let at = skipBlanks(bytes, 0);
  for (let values = 1; ; values++) {
    if (values > MOST_VALUES) throw new RangeError('The text holds too many values');
    const bracket = bytes[at];
    if (bracket === LIST || bracket === OBJECT) {
      at = skipBlanks(bytes, at + 1);
      if (bytes[at] !== closing(bracket)) {
        if (depth === DEEPEST_LEVEL) return false;
        opened[depth++] = bracket;
        if (bracket === OBJECT) at = skipName(bytes, at);
        continue;
      }
      at++;
    } else {
      at = skipScalar(bytes, at);
    }
    at = skipBlanks(bytes, at);
    while (depth > 0 && bytes[at] === closing(opened[depth - 1])) {
      at = skipBlanks(bytes, at + 1);
      depth--;
    }
    if (depth === 0) return at === bytes.length;
    if (bytes[at] !== COMMA) return false;
    at = skipBlanks(bytes, at + 1);
    if (opened[depth - 1] === OBJECT) at = skipName(bytes, at);
  }
}

const closing = (bracket: number) => bracket + 2;

function skipBlanks(bytes: Uint8Array, at: number): number {
  while (bytes[at] === 32 || bytes[at] === 10 || bytes[at] === 13 || bytes[at] === 9) at++;
  return at;
}

/** Of a member, with its colon. */
function skipName(bytes: Uint8Array, at: number): number {
  if (bytes[at] !== QUOTE) return -1;
  const colon = skipBlanks(bytes, skipText(bytes, at + 1));
  return bytes[colon] === COLON ? skipBlanks(bytes, colon + 1) : -1;
}

function skipScalar(bytes: Uint8Array, at: number): number {
  const first = bytes[at];
  if (first === QUOTE) return skipText(bytes, at + 1);
  if (first === MINUS || isDigit(first)) return skipNumber(bytes, at);
  const word = WORDS.find((each) => each[0] === first);
  if (!word) return -1;
  for (const letter of word) if (bytes[at++] !== letter) return -1;
  return at;
}

function skipText(bytes: Uint8Array, at: number): number {
  for (;;) {
    const byte = bytes[at++];
    if (byte === QUOTE) return at;
    if (byte === BACKSLASH) at = skipEscape(bytes, at);
    // Also where the text ends.
    else if (!(byte >= 32)) return -1;
  }
}

function skipEscape(bytes: Uint8Array, at: number): number {
  if (bytes[at] !== LETTER_U) return ESCAPES.includes(bytes[at]) ? at + 1 : -1;
  const end = at + 5;
  while (++at < end) if (!isDigit(bytes[at]) && !isHexLetter(bytes[at] | 32)) return -1;
  return end;
}

function skipNumber(bytes: Uint8Array, at: number): number {
  if (bytes[at] === MINUS) at++;
  at = bytes[at] === ZERO ? at + 1 : skipDigits(bytes, at);
  if (bytes[at] === POINT) at = skipDigits(bytes, at + 1);
  // An e.
  if ((bytes[at] | 32) !== 101) return at;
  const sign = bytes[at + 1];
  return skipDigits(bytes, sign === MINUS || sign === 43 ? at + 2 : at + 1);
}

function skipDigits(bytes: Uint8Array, at: number): number {
  const start = at;
  while (isDigit(bytes[at])) at++;
  return at === start ? -1 : at;
}

const isDigit = (byte: number) => byte >= 48 && byte <= 57;

const isHexLetter = (letter: number) => letter >= 97 && letter <= 102;

/**
 * An answer that is JSON, or the JSON in one that is more than that: packed, with notices around it, or with raw tabs in
 * its texts. One that is longer than `mostBytes` when it is unpacked has none.
 */
export function findJson(bytes: Uint8Array, mostBytes: number): Uint8Array | null {
  if (isJson(bytes)) return bytes;
  const plain = new Uint8Array(unpack(bytes, mostBytes));
  for (let at = 0; at < plain.length; at++) if (plain[at] < 32) plain[at] = 32;
  const end = Math.max(plain.lastIndexOf(closing(OBJECT)), plain.lastIndexOf(closing(LIST))) + 1;
  const beginning = Buffer.from(plain.subarray(0, LONGEST_NOTICE)).toString('latin1');
  // What follows a comma or another bracket is a part of something that was cut.
  for (const { index } of beginning.matchAll(/(?<![[{,:] *)[[{]/g)) {
    const json = plain.subarray(index, end);
    if (isJson(json)) return json;
  }
  return null;
}

const LONGEST_NOTICE = 10_000;
const MOST_LAYERS = 2;

/** Some servers pack their answers without saying so, or twice. A file can also be made to hold itself, for ever. */
function unpack(bytes: Uint8Array, mostBytes: number): Uint8Array {
  try {
    let unpacked = bytes;
    for (let layer = 0; layer < MOST_LAYERS && isPacked(unpacked); layer++) {
      unpacked = gunzipSync(unpacked, { finishFlush: constants.Z_SYNC_FLUSH, maxOutputLength: mostBytes });
    }
    return unpacked;
  } catch {
    return bytes;
  }
}

export function isPacked(beginning: Uint8Array): boolean {
  return beginning[0] === 0x1f && beginning[1] === 0x8b;
}
