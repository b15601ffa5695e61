import { leadingIdPart, toTrimmedString } from '~common/text/loose-values';

/** Ids come as numbers or as text; as text they can be compared. */
export function stalkerIdString(value: unknown): string {
  return toTrimmedString(value);
}

/** The first that is a number or a text which isn't blank. */
export function firstStalkerIdValue(...values: unknown[]): string | number | undefined {
  for (const value of values) {
    if (typeof value === 'number') {
      if (Number.isFinite(value)) return value;
    } else {
      const text = toTrimmedString(value);
      if (text !== '') return text;
    }
  }
  return undefined;
}

export function stalkerItemId(...values: unknown[]): string {
  return stalkerIdString(firstStalkerIdValue(...values));
}

/** The number under which positions of a title are kept. Null for one without: nothing can be kept of it. */
export function stalkerNumericId(id: unknown): number | null {
  const number = Number(leadingIdPart(id));
  return Number.isSafeInteger(number) && number > 0 ? number : null;
}

/** Whether any of the ids that an item may have is this one. */
export function stalkerItemMatchesId(
  item: { id?: unknown; movie_id?: unknown; stream_id?: unknown; series_id?: unknown },
  id: unknown,
): boolean {
  const wanted = stalkerIdString(id);
  return (
    wanted !== '' &&
    [item.id, item.movie_id, item.stream_id, item.series_id].some((one) => stalkerIdString(one) === wanted)
  );
}
