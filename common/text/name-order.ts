/** Compares names as lists in this language have them, and numbers in them by their value. */
export function nameCollator(language: string): Intl.Collator {
  return new Intl.Collator(language, { numeric: true });
}
