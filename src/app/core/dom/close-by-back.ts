import { hasOpenSurface } from './page-state';

/** Presses Escape there, which dialogs, players and pages know. Answers whether somebody acted on it. */
export function sendEscape(target: EventTarget | null): boolean {
  const escape = { key: 'Escape', code: 'Escape', keyCode: 27, bubbles: true, cancelable: true };
  return target?.dispatchEvent(new KeyboardEvent('keydown', escape)) === false;
}

/**
 * The browser's Back closes an open dialog, menu or drawer and stays on the page, as people know it from their phones.
 * Browsers without this interface leave the page.
 */
export function closeSurfacesByBack(document: Document): void {
  const navigation = document.defaultView?.navigation as Navigation | undefined;
  navigation?.addEventListener('navigate', (event) => {
    const isBack =
      event.navigationType === 'traverse' &&
      event.userInitiated &&
      event.destination.index < (navigation.currentEntry?.index ?? 0);
    if (!isBack || !event.cancelable || !hasOpenSurface()) return;
    if (sendEscape(document.activeElement ?? document.body)) event.preventDefault();
  });
}
