/**
 * Decides from the fields of a keyboard event whether it asks for help or zoom, without touching
 * the event.
 */
type PressedKeys = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

export type ZoomDirection = 'in' | 'out' | 'reset';

/**
 * Holds values of key and of code side by side, as matchZoomShortcut looks up both.
 */
const ZOOM_KEYS: Partial<Record<string, ZoomDirection>> = {
  '+': 'in',
  '=': 'in',
  '-': 'out',
  _: 'out',
  '0': 'reset',
  NumpadAdd: 'in',
  NumpadSubtract: 'out',
  Numpad0: 'reset',
};

/** Whether the keyboard has a Command key. */
export function isApplePlatform(): boolean {
  return /mac|iphone|ipad|ipod/i.test(navigator.platform || navigator.userAgent);
}

export function isShortcutHelpKey({ key, ctrlKey, metaKey, altKey, shiftKey }: PressedKeys): boolean {
  // The second sign is the Arabic question mark.
  return !ctrlKey && !metaKey && !altKey && (/^[?؟]$/.test(key) || (key === '/' && shiftKey));
}

/** With Shift or without, as the plus sign needs it on some keyboards. */
export function matchZoomShortcut(
  { key, code, ctrlKey, metaKey, altKey }: PressedKeys,
  { isMac }: { isMac: boolean },
): ZoomDirection | null {
  // Exactly one of Ctrl and Command, never with Alt.
  const isModifierAlone = (isMac ? metaKey && !ctrlKey : ctrlKey && !metaKey) && !altKey;
  return isModifierAlone ? (ZOOM_KEYS[key] ?? ZOOM_KEYS[code] ?? null) : null;
}
