import type { Signal } from '@angular/core';
import { nameCollator } from '~common/text/name-order';
import { textDirection, toIntlLocale } from './locale-codes';

// Outside of the injector: what writes a time or a size is often a plain function. Whoever calls one in a computed
// value or a template follows the language.
let language: Signal<string | null> | undefined;

/** Formats are those of this language from now on, and English without one. */
export function followLanguage(source?: Signal<string | null>): void {
  language = source;
}

/** English stands for all its countries: the day before the month, and 24 hours. */
export function formatLocale(): string {
  const locale = toIntlLocale(language?.());
  return locale === 'en' ? 'en-GB' : locale;
}

const isRightToLeft = (): boolean => textDirection(language?.() ?? '') === 'rtl';
export const isInEnglish = (): boolean => formatLocale() === 'en-GB';

type Formatter = Intl.DateTimeFormat | Intl.NumberFormat | Intl.Collator;
const formatters = new Map<string, Formatter>();

// Making a formatter takes a thousand times as long as using it.
function kept<Kind extends Formatter>(name: string, make: (locale: string) => Kind): Kind {
  const locale = formatLocale();
  const key = `${locale} ${name}`;
  const formatter = (formatters.get(key) as Kind | undefined) ?? make(locale);
  formatters.set(key, formatter);
  return formatter;
}

const DAY = { day: 'numeric', month: 'short' } as const;
// TV guides count 24 hours, also where people say "8 in the evening"; times stand in narrow columns.
const CLOCK = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const;

/** In English "09:05", "5 Jan", "5 Jan, 09:05", "Mon", "Mon 5 Jan", "Mon 5 Jan, 09:05", "5 Jan 2026", "5 January 2026". */
const MOMENTS = {
  clock: CLOCK,
  day: DAY,
  dayAndClock: { ...DAY, ...CLOCK },
  weekday: { weekday: 'short' },
  weekdayAndDay: { weekday: 'short', ...DAY },
  weekdayDayAndClock: { weekday: 'short', ...DAY, ...CLOCK },
  date: { ...DAY, year: 'numeric' },
  dateAndClock: { ...DAY, ...CLOCK, year: 'numeric' },
  longDate: { ...DAY, month: 'long', year: 'numeric' },
} satisfies Record<string, Intl.DateTimeFormatOptions>;
export type MomentForm = keyof typeof MOMENTS;

/** Empty when the time is not known. */
export function formatMoment(time: Date | number | string, form: MomentForm): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return '';
  const formatter = kept(
    form,
    (locale) => new Intl.DateTimeFormat(locale, { ...MOMENTS[form], timeZone: 'UTC' }),
  );
  // A formatter keeps the time zone of its making, and a window may travel. Old days begin at odd seconds, so the time
  // is put together of its parts.
  const day = Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  const text = formatter.format(day + (date.getHours() * 60 + date.getMinutes()) * 60_000);
  // In a line that runs the other way, day and time would mix.
  return isRightToLeft() ? `\u2068${text}\u2069` : text;
}

/** When something begins and ends, such as "20:05 – 21:00", as far as it is known. Time runs to the right everywhere. */
export function formatTimes(...times: (Date | number | string)[]): string {
  const known = times.map((time) => formatMoment(time, 'clock')).filter((time) => time !== '');
  const text = known.join(' – ');
  return isRightToLeft() && text ? `\u2066${text}\u2069` : text;
}

/** Without `decimals` as many as the number has, at most three. */
export function formatNumber(value: number, decimals?: number): string {
  const digits = { minimumFractionDigits: decimals, maximumFractionDigits: decimals };
  return kept(`number ${decimals}`, (locale) => new Intl.NumberFormat(locale, digits)).format(value);
}

/** The units of the program; English writes them all as symbols. */
const SYMBOLS = {
  minute: 'min',
  hour: 'h',
  byte: 'B',
  kilobyte: 'KB',
  megabyte: 'MB',
  gigabyte: 'GB',
  terabyte: 'TB',
};
export type Unit = keyof typeof SYMBOLS;

export function formatUnit(value: number, unit: Unit, decimals?: number): string {
  if (isInEnglish()) return `${formatNumber(value, decimals)} ${SYMBOLS[unit]}`;
  const digits = { minimumFractionDigits: decimals, maximumFractionDigits: decimals };
  const make = (locale: string): Intl.NumberFormat =>
    new Intl.NumberFormat(locale, { style: 'unit', unit, unitDisplay: 'short', ...digits });
  const text = kept(`${unit} ${decimals}`, make).format(value);
  // The locale's data has a space before words that Japanese writes without one.
  return formatLocale() === 'ja' ? text.replace(/ (?=\p{Script=Han})/u, '') : text;
}

/** The name of a language or region by its code, as it stands alone. English has a name of its own for it. */
export function displayName(code: string, type: 'language' | 'region', english: string): string {
  if (isInEnglish()) return english;
  const locale = formatLocale();
  // The short name of a country may be letters that mean another one elsewhere.
  const style = type === 'region' ? 'long' : 'short';
  const name = new Intl.DisplayNames(locale, { type, style }).of(code) ?? english;
  return name.charAt(0).toLocaleUpperCase(locale) + name.slice(1);
}

/** Compares names as lists in the chosen language have them. */
export function nameOrder(): (one: string, other: string) => number {
  return kept('names', nameCollator).compare;
}
