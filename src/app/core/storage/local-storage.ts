// Local storage for what may get lost, such as the width of a panel. It may be blocked or full: reading then
// finds nothing, and writing answers false.

export function readLocalText(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function writeLocalText(key: string, text: string): boolean {
  try {
    localStorage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}

/** The stored JSON value; null when there is none or it cannot be read. */
export function readLocalJson(key: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null');
  } catch {
    return null;
  }
}

export function writeLocalJson(key: string, value: unknown): boolean {
  return writeLocalText(key, JSON.stringify(value));
}

export function removeLocal(key: string): void {
  try {
    localStorage.removeItem(key);
  } catch {
    // Blocked storage holds nothing that could be removed.
  }
}
