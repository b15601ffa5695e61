/**
 * Declares two lookups, either of which may end without a browser.
 */
export function findBrowser(): string | undefined;
export function findOrInstallBrowser(): Promise<string | undefined>;
