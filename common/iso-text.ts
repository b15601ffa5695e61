/** ISO 8601 text in UTC, as `Date.toISOString` gives it. */
export type IsoText = string;
