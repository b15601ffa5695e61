import { HTML_ENTITIES } from '../text/html-entities.ts';
import { toTrimmedString } from '../text/loose-values.ts';
import { toIsoDate } from '../timestamps.ts';

// How the fields of providers' answers are read, whatever form they have there. All that reads an answer goes through
// these, so that lists and details, accounts and portals show the same.

type Members = Partial<Record<string, unknown>>;

/** The members of an object; nothing else has any. */
export function membersOf(value: unknown): Members {
  return typeof value === 'object' && value !== null ? (value as Members) : {};
}

const ENTITIES = new Map(
  Object.entries({ ...HTML_ENTITIES, amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }),
);
const TAGS = /<\/?(?:[abipsu]|br|em|strong|span|div|font|small|center|[uo]l|li|h[1-6])(?:\s[^<>]*)?\/?>/gi;

/** A name as it is meant. Providers send it as it stands in a web page: `Tom &amp; Jerry&#039;s`. */
export function readName(value: unknown): string {
  let plain = toTrimmedString(value);
  // Some encode what is encoded already.
  for (let times = 0; times < 3 && plain.includes('&'); times++) plain = decodeEntities(plain);
  return plain;
}

/** The same for what may also have the tags of such a page: `<p>Once upon a time</p>`. */
export function readText(value: unknown): string {
  const plain = readName(value);
  const bare = plain.includes('<') ? plain.replace(TAGS, ' ') : plain;
  return bare === plain ? plain : bare.replace(/\s+/g, ' ').trim();
}

function decodeEntities(text: string): string {
  return text.replace(/&(?:#(\d{1,7})|#x([\da-f]{1,6})|([a-z\d]+));/gi, (entity, decimal, hex, name) => {
    if (name) return ENTITIES.get(name) ?? ENTITIES.get(name.toLowerCase()) ?? entity;
    const code = decimal ? Number(decimal) : Number.parseInt(hex, 16);
    return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : entity;
  });
}

/**
 * The same for all texts of an answer but commands, which go back to the provider as they came. Changes the answer
 * itself, since copies of a long list take seconds.
 */
export function readTexts<Answer>(answer: Answer): Answer {
  const members = membersOf(answer);
  for (const name of Object.keys(members)) {
    const value = members[name];
    if (typeof value === 'object') readTexts(value);
    else if (typeof value === 'string' && name !== 'cmd') {
      const text = readText(value);
      // Most are as they should be, and writing takes longer than reading.
      if (text !== value) members[name] = text;
    }
  }
  return answer;
}

/** Whether a detail says anything. Providers also write 0, 0000-00-00, N/A or null where they know nothing. */
export function isTold(value: unknown): boolean {
  if (Array.isArray(value)) return value.some(isTold);
  if (typeof value === 'object') return value !== null;
  return !/^(?:[0\s:.,/-]*|n\/?a|null|none|undefined|false)$/i.test(toTrimmedString(value));
}

/** The first that says anything, as text; empty when none does. */
export function firstTold(...values: unknown[]): string {
  return toTrimmedString(values.find((value) => typeof value !== 'object' && isTold(value)));
}

/** Providers write "yes" as true, 1, "1" or "true". */
export function readFlag(value: unknown): boolean {
  return /^(?:1|true|yes|on)$/i.test(toTrimmedString(value));
}

/** Numbers come as such or as text. */
export function readNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

/** Of ten, also from "8.25/10" and "7,5"; null for a title that nobody has rated. */
export function readRating(value: unknown): number | null {
  const rating = Number.parseFloat(toTrimmedString(value).replace(',', '.'));
  return rating > 0 && rating < Infinity ? rating : null;
}

/** The year of a date in any form: "2019-05-01", "01.05.2019", epoch seconds. */
export function readYear(date: unknown): number | null {
  const text = toTrimmedString(date);
  const year = Number(/\d{4}/.exec(/^\d{9,}$/.test(text) ? toIsoDate(text) : text)?.[0]);
  return year >= 1000 ? year : null;
}

/** Seconds from a length in seconds, "1h 30min", "01:30:15" or "42:10". 0 when it can't be read. */
export function readSeconds(length: unknown): number {
  const text = toTrimmedString(length);
  const words = /(?:(\d+)\s*h[a-z]*)?\s*(\d+)\s*m/i.exec(text);
  if (words) return Number(words[1] ?? 0) * 3600 + Number(words[2]) * 60;
  const parts = text.split(':').map(Number);
  return parts.length > 3 ? 0 : parts.reduce((seconds, part) => seconds * 60 + part, 0) || 0;
}

/** The episodes that an entry stands for: a list, an object, or "1,2,3". */
export function readEpisodeNumbers(series: unknown): number[] {
  const given = typeof series === 'string' ? series.split(',') : Object.values(series ?? {});
  return given.map((number) => Number(toTrimmedString(number))).filter((number) => number > 0);
}
