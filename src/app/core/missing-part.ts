/** As the browsers say it, and the framework for a deferred part of a page. */
const MISSING_PART = /dynamically imported module|importing a module script|NG0?750/i;

/**
 * Whether a part of the program could not be loaded, which only loading the page again can help. Throw such an error on,
 * and the program offers that, or show its text.
 */
export function isMissingPart(error: unknown): boolean {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  return code === 'part-missing' || (typeof message === 'string' && MISSING_PART.test(message));
}
