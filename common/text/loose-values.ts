/** The text of a text or number, without surrounding blanks; everything else has none. */
export function toTrimmedString(value: unknown): string {
  if (typeof value === 'string') return value.trim();
  return typeof value === 'number' || typeof value === 'bigint' || typeof value === 'boolean'
    ? String(value)
    : '';
}

/** The first of the values that is a text or number and not blank; empty when none is. */
export function firstText(...values: unknown[]): string {
  return toTrimmedString(values.find((value) => toTrimmedString(value) !== ''));
}

/** Provider ids come as "007", 7 or " 7 "; all of them are "7". */
export function toPositiveIdString(value: unknown): string | null {
  const id = Number(toTrimmedString(value));
  return Number.isSafeInteger(id) && id > 0 ? String(id) : null;
}

/** Some portals write the file behind the item: "42:7" is the item 42. */
export function leadingIdPart(id: unknown): string {
  return toTrimmedString(id).split(':', 1)[0].trim();
}

/** Tells stored records from the bare ids that may stand among them. */
export function isNotString<T>(value: T): value is Exclude<T, string> {
  return typeof value !== 'string';
}

export function safeDecodeUriComponent(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** The epoch seconds where there are any, else the date text, as epoch milliseconds. */
export function resolveTimestampMs(seconds: unknown, dateText?: string | null): number | null {
  const fromSeconds = Number(toTrimmedString(seconds)) * 1000;
  if (Number.isFinite(fromSeconds) && fromSeconds > 0) return fromSeconds;
  const fromText = Date.parse(dateText ?? '');
  return Number.isNaN(fromText) ? null : fromText;
}
