// What player libraries report is theirs: it may lack anything, or be of another kind.

/** The fields of a record; everything else has none. */
export function fieldsOf(value: unknown): Partial<Record<string, unknown>> {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
}

export function integerWithin(value: unknown, lowest: number, highest: number): number | undefined {
  return Number.isInteger(value) && Number(value) >= lowest && Number(value) <= highest
    ? Number(value)
    : undefined;
}
